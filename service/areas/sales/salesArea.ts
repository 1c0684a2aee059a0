import { salesResources } from '../../../common/actions/sales/salesResources.ts'
import { defineArea } from '../defineArea.ts'
import { approvalHandlers } from './approvalHandlers.ts'
import { billControlRule } from './billControlRule.ts'
import { checkHandlers } from './checkHandlers.ts'
import { orderHeaderHandlers, repackHandlers, taxGroupHandlers } from './orderLookUps.ts'
import { salesManHandlers } from './salesManHandlers.ts'
import { salesOrderHandlers } from './salesOrderHandlers.ts'

/** Sales documents, their prices and their approval. */
export const salesArea = defineArea({
  resources: salesResources,
  handlers: {
    ApprovalList: approvalHandlers,
    ExtendedOrderHeader: orderHeaderHandlers,
    ExtendedRepack: repackHandlers,
    ExtendedTaxGroup: taxGroupHandlers,
    InventSalesOrder: salesOrderHandlers,
    KestrovaAPIChecking: checkHandlers,
    ReportSalesMan: salesManHandlers,
  },
  rules: {
    BillControl: billControlRule,
  },
})
