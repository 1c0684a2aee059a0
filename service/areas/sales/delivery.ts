import type { ComposedHeader } from './composeDocument.ts'
import type { OrderState } from './followDeliveries.ts'

/** So much of a product has left an order with an invoice. */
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
}

/** An order that invoices may deliver. */
export interface OpenOrder extends OrderState {
  header: OrderState['header'] & Invoice['header'] & Pick<ComposedHeader, 'hd_sys_add_date'>
  lines: (OrderState['lines'][number] & { dt_transeqno: number })[]
}
