import { periodreportsResources } from '../../../common/actions/periodreports/periodreportsResources.ts'
import { defineArea } from '../defineArea.ts'
import { debtorLookUp, lookUp, storeLookUp } from './codeLookUps.ts'
import { reportOrderHandlers, reportSalesHandlers, tellWeek } from './periodReportHandlers.ts'

/** Orders, sales and purchases by period. */
export const periodreportsArea = defineArea({
  resources: periodreportsResources,
  handlers: {
    ReportDebtor: debtorLookUp,
    ReportOrder: reportOrderHandlers,
    ReportProduct: { getList: lookUp('Product', 'prdt_code'), getTopSellingWeeklyByPeriod: tellWeek },
    ReportSales: reportSalesHandlers,
    ReportStore: storeLookUp,
  },
})
