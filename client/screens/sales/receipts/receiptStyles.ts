import type { DocumentHeader } from '../../../../common/actions/sales/inventSalesOrder.ts'
import type { ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'

/** How the receipt of one kind of document differs from those of others. */
export interface ReceiptStyle {
  title: (header: DocumentHeader) => string
  /** Lines say how much of them is delivered. */
  hasDeliveries: boolean
  /** Spaces behind the quantity of a line, and before the colon of the rounding. */
  quantityGap: number
  roundingGap: number
  /** Where the tax stands, on Bluetooth printers and on built-in ones. */
  taxAlign: ReceiptLine['align']
  plainTaxAlign: ReceiptLine['align']
  /** What built-in printers feed behind "Thank you." and behind "Received By". */
  thanksFeed: number
  receivedFeed: number
}

export const salesOrderReceipt: ReceiptStyle = {
  title: () => 'SALES ORDER',
  hasDeliveries: true,
  quantityGap: 2,
  roundingGap: 5,
  taxAlign: 'setAlignLeft',
  plainTaxAlign: 'setAlignRight',
  thanksFeed: 1,
  receivedFeed: 4,
}

export const taxInvoiceReceipt: ReceiptStyle = {
  title: ({ hd_vat_amt }) => (hd_vat_amt > 0 ? 'TAX INVOICE' : 'INVOICE'),
  hasDeliveries: false,
  quantityGap: 5,
  roundingGap: 6,
  taxAlign: 'setAlignRight',
  plainTaxAlign: 'setAlignLeft',
  thanksFeed: 0,
  receivedFeed: 3,
}
