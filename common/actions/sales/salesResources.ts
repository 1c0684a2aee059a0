import { ApprovalList } from './approvalList.ts'
import { InventSalesOrder } from './inventSalesOrder.ts'
import { KestrovaAPIChecking } from './kestrovaAPIChecking.ts'
import { ExtendedOrderHeader } from './orderHeader.ts'
import { ExtendedRepack } from './repack.ts'
import { ReportSalesMan } from './reportSalesMan.ts'
import { ExtendedTaxGroup } from './taxGroup.ts'

export const salesResources = {
  ApprovalList,
  ExtendedOrderHeader,
  ExtendedRepack,
  ExtendedTaxGroup,
  InventSalesOrder,
  KestrovaAPIChecking,
  ReportSalesMan,
}
