import type { ComposedHeader } from './composeDocument.ts'
import type { Delivered, OrderState } from './followDeliveries.ts'

/** So much of a product has left an order with an invoice; below 0 it came back. */
export interface Delivery {
  invoice: Invoice
  order: OpenOrder
  product: number
  quantity: number
}

/** What deliveries read of a tax invoice. */
export interface Invoice {
  header: Pick<ComposedHeader, 'hd_transno' | 'hd_type2' | 'hd_customer' | 'hd_trandate'>
  lines: readonly { dt_prdcode: number | null; dt_qty: number }[]
  /** Base units by product that it has sold to this debtor so far. Absent on one that has never counted. */
  before?: Delivered
  /** Its user's last save, where that is past: what was ordered since is not its to deliver. */
  savedAt?: string
}

/** An order that invoices may deliver. */
export interface OpenOrder extends OrderState {
  header: OrderState['header'] & Invoice['header'] & Pick<ComposedHeader, 'hd_sys_add_date'> & { hd_active?: number }
  lines: (OrderState['lines'][number] & { dt_transeqno: number })[]
}
