import type { DocumentHeader } from '../actions/sales/inventSalesOrder.ts'
import type { DocumentTotals } from './computeTotals.ts'
import type { DocumentSettings } from './documentSettings.ts'
import type { StoredLine } from './storedLines.ts'

/**
 * The settings with the tax on the whole bill that a stored document bears, or its lines in place of it. One without any
 * tax had goods that bear none, unless its lines tell otherwise.
 */
export function withStoredBillTax(
  settings: DocumentSettings,
  { hd_percent_tax, hd_vat_amt }: Pick<DocumentHeader, 'hd_percent_tax' | 'hd_vat_amt'>,
  lines: readonly Pick<StoredLine, 'dt_pvat_percent'>[],
): DocumentSettings {
  const isUntaxed = !hd_vat_amt && (settings.billTax === 0 || lines.some(({ dt_pvat_percent }) => dt_pvat_percent))
  return { ...settings, billTax: hd_percent_tax || (settings.billTax !== null && isUntaxed ? 0 : null) }
}

type Sold = Pick<StoredLine, 'dt_prdcode' | 'dt_qty' | 'dt_amount'>

/** Whether lines sell just what the stored ones do. All amounts of their document then stay as they are. */
export function areSoldAlike(lines: readonly Sold[], stored: readonly Sold[]): boolean {
  const figuresOf = ({ dt_prdcode, dt_qty, dt_amount }: Sold) => [dt_prdcode || 0, dt_qty, dt_amount].join()
  return lines.map(figuresOf).join(';') === stored.map(figuresOf).join(';')
}

/** The totals as they were stored. */
export const readTotals = (header: DocumentHeader, lines: readonly StoredLine[]): DocumentTotals => ({
  subTotal: header.hd_gross,
  bill_discount_by_percent: header.hd_percent,
  total_bill_discount_amt: header.hd_discount,
  vatTotal: header.hd_vat_amt,
  lineTaxes: lines.map(({ dt_gross_vat_amount }) => dt_gross_vat_amount),
  total_SST_amt: header.hd_tax,
  roundTotal: header.hd_round,
  netTotal: header.hd_amount,
  isDiscountRefused: false,
})
