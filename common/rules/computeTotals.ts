import type Big from 'big.js'
import { type Amount, exact, toCents, toPlaces, zero } from './decimal.ts'
import type { DocumentSettings } from './documentSettings.ts'
import { round5cents } from './round5cents.ts'

/** What the totals need to know of a line. */
export interface TaxedLine {
  /** Amount after the line's own discount. */
  price: Amount
  vat_rate: Amount
  /** "Include": the amount holds the tax already; anything else adds it. */
  vat_type?: string | null
  /** The bill's discount counts the line in unless this is 0. */
  prdt_discountable?: number | null
  /** The tax on the whole bill counts the line in when this is 1. */
  prdt_taxable?: number | null
}

/** All amounts in whole cents; sub total, discount, taxes and rounding add up to the net total. */
export interface DocumentTotals {
  /** Lines without their taxes. */
  subTotal: number
  bill_discount_by_percent: number
  total_bill_discount_amt: number
  /** Taxes of the lines, part of the net total while the bill bears no tax of its own. */
  vatTotal: number
  /** Tax on the whole bill. */
  total_SST_amt: number
  roundTotal: number
  netTotal: number
  /** The discount asked for left nothing to pay, so none was given. */
  isDiscountRefused: boolean
}

/** Totals of any sales or purchase document, the same while somebody types and when the service saves. */
export function computeTotals(
  lines: readonly TaxedLine[],
  settings: Pick<DocumentSettings, 'billTax' | 'isTaxableOnly'>,
  discountPercent: Amount = 0,
): DocumentTotals {
  let amounts = zero
  let discountable = zero
  let taxable = zero
  let included = zero
  let added = zero
  for (const line of lines) {
    const amount = toCents(exact(line.price))
    const tax = taxOfLine(line)
    amounts = amounts.plus(amount)
    if ((line.prdt_discountable ?? 1) === 1) discountable = discountable.plus(amount)
    if (!settings.isTaxableOnly || line.prdt_taxable === 1) taxable = taxable.plus(amount)
    if (line.vat_type === 'Include') included = included.plus(tax)
    else added = added.plus(tax)
  }
  const vatTotal = toCents(included.plus(added))
  const subTotal = toCents(amounts.plus(added)).minus(vatTotal)

  const percent = exact(discountPercent)
  const discount = percent.gt(0) ? discountable.times(percent).div(100) : zero
  const isDiscountRefused = percent.gt(0) && !discountable.eq(0) && discount.gte(discountable)
  // What is left to pay is rounded, and the discount is what that leaves: so the figures shown always add up.
  const discounted = isDiscountRefused ? subTotal : toCents(subTotal.minus(discount))
  const given = subTotal.minus(discounted)

  const billTax = toCents(
    taxable
      .minus(given)
      .times(settings.billTax ?? 0)
      .div(100),
  )
  const due = discounted.plus(settings.billTax === null ? vatTotal : billTax)
  const rounding = round5cents(due.toFixed(2))
  return {
    subTotal: toPlaces(subTotal, 2),
    bill_discount_by_percent: isDiscountRefused || percent.lt(0) ? 0 : Number(percent),
    total_bill_discount_amt: toPlaces(given, 2),
    vatTotal: toPlaces(vatTotal, 2),
    total_SST_amt: toPlaces(billTax, 2),
    roundTotal: rounding,
    netTotal: toPlaces(due.plus(rounding), 2),
    isDiscountRefused,
  }
}

/** Tax that a line bears, unrounded. */
export function taxOfLine({ price, vat_rate, vat_type }: Pick<TaxedLine, 'price' | 'vat_rate' | 'vat_type'>): Big {
  const rate = exact(vat_rate)
  if (rate.lte(0)) return zero
  const amount = toCents(exact(price)).times(rate)
  return amount.div(vat_type === 'Include' ? rate.plus(100) : 100)
}
