/*
 * Answers calls on tax invoices by passing each on with `invoiceSale`, the kind that tells the
 * shared sale functions which documents to work on.
 */
import type { InventTaxInvoice } from '../../../common/actions/sales/inventTaxInvoice.ts'
import type { Handlers } from '../../core/call.ts'
import { createSale } from './createSale.ts'
import { readStoredHeader, readStoredLines } from './readStored.ts'
import { invoiceSale } from './saleKinds.ts'
import { salesOrderHandlers } from './salesOrderHandlers.ts'
import { updateSale } from './updateSale.ts'

/** The look-ups are those of orders. */
export const taxInvoiceHandlers: Handlers<typeof InventTaxInvoice> = {
  ...salesOrderHandlers,
  // These entries stand after the spread, so they replace any of the same name from orders; above
  // it, they would lose to them.
  create: (call, { billHeader, billDetail }) => createSale(call, invoiceSale, billHeader, billDetail),
  update: (call, { billHeader, billDetail }) => updateSale(call, invoiceSale, billHeader, billDetail),
  getBillHeader: (call, key) => readStoredHeader(call, invoiceSale, key),
  getBillDetail: (call, key) => readStoredLines(call, invoiceSale, key),
}
