import { periodreportsResources } from '../../../common/actions/periodreports/periodreportsResources.ts'
import { defineArea } from '../defineArea.ts'
import { debtorLookUp, productLookUp, storeLookUp } from './codeLookUps.ts'
import { reportOrderHandlers, reportSalesHandlers } from './periodReportHandlers.ts'

/** Orders, sales and purchases by period. */
export const periodreportsArea = defineArea({
  resources: periodreportsResources,
  handlers: {
    ReportDebtor: debtorLookUp,
    ReportOrder: reportOrderHandlers,
    ReportProduct: productLookUp,
    ReportSales: reportSalesHandlers,
    ReportStore: storeLookUp,
  },
})
