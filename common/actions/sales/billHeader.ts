import { userSetup } from '../../routes/userSetup.ts'
import { action, type } from '../action.ts'
import type { DocumentHeader } from './inventSalesOrder.ts'

/** A supplier's bill with its lines, as his paper has it, or an order to him. */
export const purchase = {
  hd_doc: 'text',
  hd_type1: 'text',
  /** Name of the purchase type's bill control. */
  hd_type2: 'text',
  /** The creditor. */
  hd_customer: 'integer',
  /** Takes the goods in. */
  hd_store: 'integer',
  hd_trandate: 'date',
  /** The supplier's own number; he has each bill's only once. */
  hd_yourno: 'text?',
  /**
   * Quantities and prices count base units. One below 0 gives goods back, and in an order takes back what will never
   * come.
   */
  details: [{ dt_prdcode: 'integer', dt_qty: 'number', dt_price: 'number', dt_vat_no: 'integer?' }],
} as const

/** Purchases have no screen: other systems send them. */
export const BillHeader = {
  /** Stores the bills, all or none, and answers their headers. */
  bulkCreate: action({
    method: 'PUT',
    path: '/api/BulkCreate/BillHeader',
    writes: ['BillHeader', 'BillDetail'],
    listBody: 'bills',
    list: true,
    right: { routes: [userSetup.grants], write: true },
    input: { bills: [purchase] },
    reply: type<DocumentHeader[]>(),
  }),
}
