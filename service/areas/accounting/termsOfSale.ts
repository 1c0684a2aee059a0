import type Big from 'big.js'
import { addCosts, addTaxes, type Cost, type ReturnTerms } from '../../../common/rules/creditReturn.ts'
import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { type Bill, taxesOf } from '../ledger/postBills.ts'

/** A stored invoice, without the lines that only continue a text. */
export interface Sale extends Bill {
  header: Bill['header'] & { hd_percent_tax: number | null; hd_active: number }
  lines: readonly (Bill['lines'][number] & { dt_discountable: number | null; dt_taxable: number | null })[]
  /** Pieces that came back already, by product. */
  returned: Readonly<Record<number, number>>
}

/**
 * By what returns of one of an invoice's products are credited: what it cost there, with its discounts and taxes. Nothing
 * once a correction has taken the product off the invoice.
 */
export function termsOfSale(sale: Sale, productNo: number): ReturnTerms | undefined {
  const { header, returned } = sale
  const sold = sumProducts(sale)
  const own = sold.get(productNo)
  if (!own) return undefined
  const { whole, ...terms } = own
  const odd = addCosts(whole, addTaxes(terms.cost, terms), -1)
  // Who brings back the last of an invoice also gets what was rounded on the whole of it.
  const isLast = [...sold].every(([no, { pieces }]) => no === productNo || pieces <= (returned[no] ?? 0))
  const all = { amount: header.hd_amount, lineTax: header.hd_vat_amt, billTax: header.hd_xtax }
  const rest = [...sold.values()].reduce((left, one) => addCosts(left, one.whole, -1), all)
  return { ...terms, returned: returned[productNo] ?? 0, odd: isLast ? addCosts(odd, rest) : odd }
}

/** A line with what it cost after its share of the bill's discount, and its tax. */
interface Priced {
  line: Sale['lines'][number]
  cost: Big
  tax: Big
}

/** The products of an invoice, each with what all its pieces cost. */
function sumProducts(sale: Sale) {
  const { header, lines } = sale
  const isDiscountable = ({ dt_discountable }: Priced['line']) => dt_discountable !== 0
  const discountable = sumOf(lines, (line) => (isDiscountable(line) ? exact(line.dt_amount) : zero))
  const kept = discountable.eq(0) ? 1 : discountable.minus(exact(header.hd_discount)).div(discountable)
  const taxes = taxesOf(sale)
  const priced = lines.map((line, at) => {
    const amount = exact(line.dt_amount)
    return { line, cost: isDiscountable(line) ? amount.times(kept) : amount, tax: taxes[at]! }
  })
  const billTaxOf = findBillTax(sale, priced)
  const products = new Map<number, Priced[]>()
  for (const one of priced) {
    // What the invoice itself took back, such as empties, lowers no price: it stands apart, below 0.
    const no = one.line.dt_prdcode! * (one.line.dt_amount < 0 ? -1 : 1)
    products.set(no, products.get(no) ?? [])
    products.get(no)!.push(one)
  }
  return new Map([...products].map(([no, own]) => [no, sumUp(own, billTaxOf(own[0]!.line))]))
}

function sumUp(
  own: readonly Priced[],
  billTax: number | null,
): Omit<ReturnTerms, 'returned' | 'odd'> & { whole: Cost } {
  const { dt_vat_no: vat_no, dt_pvat_type: vat_type, dt_pvat_percent: vat_rate } = own[0]!.line
  const count = (isFree: boolean) =>
    toPlaces(
      sumOf(own, ({ line }) => ((line.dt_amount === 0) === isFree ? exact(line.dt_qty) : zero)),
      6,
    )
  const cost = toPlaces(
    sumOf(own, (one) => one.cost),
    10,
  )
  const terms = { vat_no, vat_type, vat_rate, billTax, cost, pieces: count(false), free: count(true) }
  const whole = addTaxes(cost, terms)
  if (billTax !== null) return { ...terms, whole }
  // The invoice has shared its taxes out to the cent, the odd one to another product perhaps.
  const lineTax = toPlaces(sumOf(own, ({ tax }) => tax).minus(whole.lineTax), 2)
  return { ...terms, whole: addCosts(whole, { amount: vat_type === 'Include' ? 0 : lineTax, lineTax, billTax: 0 }) }
}

/** Finds the percentage of the tax on the whole bill that a line bore; null where lines bore their own. */
function findBillTax({ header }: Sale, priced: readonly Priced[]) {
  const percent = header.hd_percent_tax ?? 0
  // The setting that left out what isn't taxable may have changed since; the tax itself tells.
  const taxable = sumOf(priced, ({ line, cost }) => (line.dt_taxable === 1 ? cost : zero))
  const isTaxableOnly = taxable.times(percent).div(100).minus(exact(header.hd_xtax)).abs().lt(0.01)
  return ({ dt_taxable }: Priced['line']): number | null => {
    if (!percent) return header.hd_vat_amt ? null : 0
    return isTaxableOnly && dt_taxable !== 1 ? 0 : percent
  }
}

const sumOf = <One>(all: readonly One[], value: (one: One) => Big): Big =>
  all.reduce((sum, one) => sum.plus(value(one)), zero)
