import { ApprovalList } from './approvalList.ts'
import { BillHeader } from './billHeader.ts'
import { InventSalesOrder } from './inventSalesOrder.ts'
import { InventTaxInvoice } from './inventTaxInvoice.ts'
import { InvPrdtGroupList } from './invPrdtGroupList.ts'
import { KestrovaAPIChecking } from './kestrovaAPIChecking.ts'
import { ExtendedOrderHeader, OrderHeader } from './orderHeader.ts'
import { ExtendedProduct } from './product.ts'
import { ExtendedRepack } from './repack.ts'
import { ReportSalesMan } from './reportSalesMan.ts'
import { ExtendedTaxGroup } from './taxGroup.ts'

export const salesResources = {
  ApprovalList,
  BillHeader,
  ExtendedOrderHeader,
  ExtendedProduct,
  ExtendedRepack,
  ExtendedTaxGroup,
  InventSalesOrder,
  InventTaxInvoice,
  InvPrdtGroupList,
  KestrovaAPIChecking,
  OrderHeader,
  ReportSalesMan,
}
