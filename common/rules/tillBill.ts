import type Big from 'big.js'
import { type Amount, exact, toCents, toPlaces, zero } from './decimal.ts'
import { shareCents, taxOfAmount } from './computeTotals.ts'
import type { LineTax, PricedProduct } from './makeLine.ts'
import { round_5cents } from './round_5cents.ts'
import { rateOf } from './taxRate.ts'

/** How a bill of the till is paid. */
export const natures = { cash: 1, card: 3 } as const

export interface TillTotals {
  /** Sum of the lines. */
  subTotal: number
  discount: number
  tax: number
  rounding: number
  /** What is to be paid. */
  total: number
}

/** What a line costs, and how that differs from quantity times price: below 0 for a discount on a sale. */
export function priceTillLine(quantity: Amount, price: Amount, percent: Amount): { amount: number; net: number } {
  const gross = toCents(exact(quantity).times(exact(price)))
  const amount = toCents(gross.times(exact(100).minus(exact(percent))).div(100))
  return { amount: cents(amount), net: cents(amount.minus(gross)) }
}

/**
 * The tax of a line: its product's, else its group's, else the debtor's where the product is taxable. The debtor's type
 * says whether the prices of a till hold their taxes; a price that holds its own does so at every till, and only an
 * exempt debtor bears none of it.
 */
export function tillTaxOf(
  product: Pick<PricedProduct, 'TaxGroup' | 'InventoryGroup' | 'prdt_taxable'>,
  ofDebtor: LineTax | null,
): LineTax {
  const own = product.TaxGroup ?? product.InventoryGroup?.TaxGroup ?? (product.prdt_taxable === 0 ? null : ofDebtor)
  if (!own) return { vat_no: null, vat_type: null, vat_rate: 0 }
  const method = ofDebtor?.vat_type ?? null
  const isHeld = own.vat_type === 'Include' && method !== 'Exemption'
  const vat_rate = rateOf(own)
  return { vat_no: own.vat_no, vat_type: !vat_rate ? own.vat_type : isHeld ? 'Include' : method, vat_rate }
}

/** The tax in or on one line, before the bill's discount. One that comes on top is rounded line by line. */
function taxOfTillLine({ amount, vat_rate, vat_type }: TaxedTillLine): Big {
  const tax = taxOfAmount({ amount: exact(amount), vat_rate, vat_type })
  return vat_type === 'Exclude' ? toCents(tax) : vat_type === 'Include' ? tax : zero
}

type TaxedTillLine = LineTax & { amount: number }

/**
 * The totals of a bill, alike on the screen and in the service, and the tax of each line. What is sold shares the
 * bill's discount by its amounts. What comes back beside it has none: it would count at a fraction of its price.
 */
export function totalTillBill(
  lines: readonly TaxedTillLine[],
  billDiscount: Amount = 0,
): { totals: TillTotals; lineTaxes: number[] } {
  const discount = exact(billDiscount)
  const sumOfAmounts = (some: readonly TaxedTillLine[]) => some.reduce((sum, { amount }) => sum.plus(amount), zero)
  const subTotal = sumOfAmounts(lines)
  const sold = sumOfAmounts(lines.filter(isSold))
  const left = subTotal.minus(discount)
  const taxes = shareCents(
    lines.map((line) => {
      const tax = taxOfTillLine(line)
      return { ...line, tax: discount.eq(0) || !isSold(line) ? tax : tax.times(sold.minus(discount)).div(sold) }
    }),
  )
  const sumOf = (isCounted: (line: TaxedTillLine) => boolean) =>
    taxes.reduce((sum, tax, at) => (isCounted(lines[at]!) ? sum.plus(tax) : sum), zero)
  const due = toCents(left.plus(sumOf(({ vat_type }) => vat_type === 'Exclude')))
  const rounding = exact(round_5cents(due.toFixed(2))).times(due.lt(0) ? -1 : 1)
  const totals = {
    subTotal: cents(subTotal),
    discount: cents(discount),
    tax: cents(sumOf(() => true)),
    rounding: cents(rounding),
    total: cents(due.plus(rounding)),
  }
  return { totals, lineTaxes: taxes.map(cents) }
}

/** The tax that comes on top of the lines, without which the figures would not add up. */
export const taxOnTop = ({ subTotal, discount, rounding, total }: Omit<TillTotals, 'tax'>): number =>
  cents(exact(total).minus(rounding).minus(subTotal).plus(discount))

/** Whether a line is one that a bill's discount is for. */
export const isSold = ({ amount }: { amount: number }): boolean => amount > 0

/** A bill may always go without a discount, a return too. */
export const isDiscountAllowed = ({ discount, subTotal }: TillTotals): boolean =>
  discount === 0 || (discount > 0 && discount <= subTotal)

/** All that is ever kept of a card's number; empty when the text holds none. */
export function maskCardNumber(typed: string): string {
  const digits = typed.replace(/\D/g, '')
  return digits && typed.trim() !== '0' ? `xxxxxx${digits.slice(-4)}` : ''
}

/** Never the negative zero. */
const cents = (value: Big) => toPlaces(value, 2) || 0
