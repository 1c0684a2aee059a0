import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { userSetup } from '../../routes/userSetup.ts'
import { purchase } from './billHeader.ts'
import type { DocumentHeader } from './inventSalesOrder.ts'

export interface Backorder {
  hd_transno: number
  hd_type1: string
  hd_type2: string
  hd_customer: number
  hd_trandate: string
  hd_refno: string
  /** The debtor, and in brackets for whom it is where several share his record. */
  dbtr_name1: string
  /** Base units ordered, and those not yet delivered. */
  dt_qty: number
  dt_backorder: number
  hd_amount: number
}

/** Orders to suppliers have no screen: other systems send them. */
export const OrderHeader = {
  /** Stores the orders, all or none, and answers their headers. */
  bulkCreate: action({
    method: 'PUT',
    path: '/api/BulkCreate/OrderHeader',
    writes: ['OrderHeader', 'OrderDetail'],
    listBody: 'orders',
    list: true,
    right: { routes: [userSetup.grants], write: true },
    input: { orders: [purchase] },
    reply: type<DocumentHeader[]>(),
  }),
}

export const ExtendedOrderHeader = {
  /** Orders of which something is still to be delivered, the newest first. */
  salesOrderBackorderList: action({
    method: 'POST',
    path: '/api/SO/Backorder/List',
    right: { routes: ['/Inventory/Transaction/SalesOrderBackorderList'] },
    input: { hd_trandate: 'date?', hd_customer: 'integer?', hd_refno: 'text?' },
    reply: type<DataReply<Backorder>>(),
  }),
}
