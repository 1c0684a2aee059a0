import type Big from 'big.js'
import { type Amount, exact, toCents, toPlaces, zero } from './decimal.ts'
import type { LineTax, PricedProduct } from './makeLine.ts'
import { round_5cents } from './round_5cents.ts'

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

/** The tax group of a line: its product's, else its group's, else the debtor's. */
export const tillTaxOf = (
  product: Pick<PricedProduct, 'TaxGroup' | 'InventoryGroup'>,
  ofDebtor: LineTax | null,
): LineTax =>
  product.TaxGroup ?? product.InventoryGroup?.TaxGroup ?? ofDebtor ?? { vat_no: null, vat_type: null, vat_rate: 0 }

/** The tax in or on one line, before the bill's discount. `method` is the debtor's tax type. */
export function taxOfTillLine(amount: Amount, rate: Amount, method: string | null | undefined): Big {
  const share = exact(amount).times(exact(rate))
  if (method === 'Exclude') return toCents(share.div(100))
  return method === 'Include' ? share.div(exact(rate).plus(100)) : zero
}

/** The totals of a bill, alike on the screen and in the service. */
export function totalTillBill(
  lines: readonly { amount: number; rate: Amount }[],
  method: string | null | undefined,
  billDiscount: Amount = 0,
): TillTotals {
  const discount = exact(billDiscount)
  const subTotal = lines.reduce((sum, { amount }) => sum.plus(amount), zero)
  const taxes = lines.reduce((sum, { amount, rate }) => sum.plus(taxOfTillLine(amount, rate, method)), zero)
  // Endless fractions that add up to half a cent must not fall just short of it.
  const whole = toCents(taxes.round(14))
  const left = subTotal.minus(discount)
  const tax = subTotal.eq(0) ? whole : toCents(whole.times(left).div(subTotal))
  const due = toCents(method === 'Exclude' ? left.plus(tax) : left)
  const rounding = exact(round_5cents(due.toFixed(2))).times(due.lt(0) ? -1 : 1)
  return {
    subTotal: cents(subTotal),
    discount: cents(discount),
    tax: cents(tax),
    rounding: cents(rounding),
    total: cents(due.plus(rounding)),
  }
}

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
