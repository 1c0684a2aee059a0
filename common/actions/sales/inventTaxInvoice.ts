import { action } from '../action.ts'
import type { Noticed } from '../replies.ts'
import {
  changedHeader,
  InventSalesOrder as orders,
  readHeaderAt,
  readLinesAt,
  savedOn,
  sentHeader,
  sentLine,
} from './inventSalesOrder.ts'

const invoice = '/Inventory/Transaction/TaxInvoice'
const readers = [invoice, `${invoice}Listing`]

/** What the save of an invoice tells besides its header. */
export interface Delivering extends Noticed {
  /** Its orders, by their numbers and what their customers call them; none where it leaves what others wait for. */
  delivered?: readonly string[]
  /** What it sells beyond these orders, such as "2 × Chair": the last of several loads is often smaller. */
  beyond?: readonly string[]
}

/** Tax invoices. Saving a confirmed one takes its goods out of the store and charges the debtor. */
export const InventTaxInvoice = {
  create: action({
    ...savedOn(invoice, ['BillHeader', 'BillDetail']),
    path: '/api/BillHeader/TaxInvoice/Create',
    input: { billHeader: sentHeader, billDetail: [sentLine] },
  }),
  update: action({
    ...savedOn(invoice, ['BillHeader', 'BillDetail']),
    path: '/api/BillHeader/TaxInvoice/Update',
    input: { billHeader: changedHeader, billDetail: [sentLine] },
  }),
  getBillHeader: readHeaderAt('/api/BillHeader', readers),
  getBillDetail: readLinesAt('/api/BillDetailInfo', readers),
  getProduct: orders.getProduct,
  getProductByBarcode: orders.getProductByBarcode,
  getDebtor: orders.getDebtor,
  getSelectOptions: orders.getSelectOptions,
  getProductOptions: orders.getProductOptions,
  getBillCtrlDocList: orders.getBillCtrlDocList,
  getCurrentRunningNo: orders.getCurrentRunningNo,
  getDocStatusCode: orders.getDocStatusCode,
  generateAuditLog: orders.generateAuditLog,
}
