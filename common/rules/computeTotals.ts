import type Big from 'big.js'
import { type Amount, exact, toCents, toPlaces, zero } from './decimal.ts'
import type { DocumentSettings } from './documentSettings.ts'
import { round_5cents } from './round_5cents.ts'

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
  settings: Pick<DocumentSettings, 'billTax' | 'isTaxableOnly' | 'isExact'>,
  discountPercent: Amount = 0,
): DocumentTotals {
  let amounts = zero
  let discountable = zero
  let taxable = zero
  const taxed = new Map<string, TaxedAmount>()
  for (const { price, vat_rate, vat_type, prdt_discountable, prdt_taxable } of lines) {
    const amount = toCents(exact(price))
    amounts = amounts.plus(amount)
    if ((prdt_discountable ?? 1) === 1) discountable = discountable.plus(amount)
    if (!settings.isTaxableOnly || prdt_taxable === 1) taxable = taxable.plus(amount)
    if (Number(vat_rate) > 0) {
      const kind = `${vat_type} ${vat_rate}`
      taxed.set(kind, { amount: amount.plus(taxed.get(kind)?.amount ?? 0), vat_rate, vat_type })
    }
  }
  let included = zero
  let added = zero
  for (const kind of taxed.values()) {
    if (kind.vat_type === 'Include') included = included.plus(taxOfAmount(kind))
    else added = added.plus(taxOfAmount(kind))
  }
  const vatTotal = toCents(included.plus(added))
  // Where the lines' taxes are paid, the sub total takes the odd cent, so that the two add up to what the lines cost.
  const subTotal =
    settings.billTax === null ? toCents(amounts.plus(added)).minus(vatTotal) : toCents(amounts.minus(included))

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
  const rounding = settings.isExact ? 0 : round_5cents(due.toFixed(2))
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

interface TaxedAmount extends Pick<TaxedLine, 'vat_rate' | 'vat_type'> {
  amount: Big
}

/** Tax in an amount or on it, unrounded. */
export function taxOfAmount({ amount, vat_rate, vat_type }: TaxedAmount): Big {
  const rate = exact(vat_rate)
  return rate.lte(0) ? zero : amount.times(rate).div(vat_type === 'Include' ? rate.plus(100) : 100)
}
