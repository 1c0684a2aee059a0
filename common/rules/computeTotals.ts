import type Big from 'big.js'
import { type Amount, exact, toCents, toPlaces, zero } from './decimal.ts'
import type { DocumentSettings } from './documentSettings.ts'
import { round_5cents } from './round_5cents.ts'
import { rateOf } from './taxRate.ts'

/** What the totals need to know of a line. */
export interface TaxedLine {
  /** Amount after the line's own discount. */
  price: Amount
  vat_rate: Amount
  /** "Include": the amount holds the tax already; anything else adds it. */
  vat_type?: string | null
  /** Number of the tax group. */
  vat_no?: number | null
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
  /** Taxes of the lines; 0 where the whole bill bears one instead. */
  vatTotal: number
  /** The tax of each line. Together they are `vatTotal`. */
  lineTaxes: number[]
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
  { billTax, isTaxableOnly, isExact }: Pick<DocumentSettings, 'billTax' | 'isTaxableOnly' | 'isExact'>,
  discountPercent: Amount = 0,
): DocumentTotals {
  const costs = lines.map(({ price }) => toCents(exact(price)))
  const sumOf = (isCounted: (line: TaxedLine) => boolean, amounts = costs) =>
    amounts.reduce((sum, amount, at) => (isCounted(lines[at]!) ? sum.plus(amount) : sum), zero)
  const discountable = sumOf(isDiscountable)

  const percent = exact(discountPercent)
  const wanted = percent.gt(0) ? discountable.times(percent).div(100) : zero
  const isDiscountRefused = percent.gt(0) && !discountable.eq(0) && wanted.gte(discountable)
  // What is left to pay is rounded, and the discount is what that leaves: so the figures shown always add up.
  const left = isDiscountRefused ? discountable : toCents(discountable.minus(wanted))
  const discount = discountable.minus(left)

  // Every tax is one on what a line costs after its own share of that discount.
  const amounts = lines.map((line, at) =>
    discount.eq(0) || !isDiscountable(line) ? costs[at]! : costs[at]!.times(left).div(discountable),
  )
  const taxes = shareTaxes(
    lines.map((line, at) => ({
      ...line,
      amount: amounts[at]!,
      // A tax on the whole bill comes in place of the lines' own, but for those that their prices hold.
      vat_rate: billTax === null || isIncluded(line) ? line.vat_rate : 0,
    })),
  )
  const subTotal = sumOf(() => true).minus(sumOf(isIncluded, taxes))
  const lineTaxes = billTax === null ? taxes : taxes.map(() => zero)
  const vatTotal = sumOf(() => true, lineTaxes)
  const taxable = sumOf(({ prdt_taxable }) => !isTaxableOnly || prdt_taxable === 1, amounts)
  const ofBill = wholeCents(taxable.times(billTax ?? 0).div(100))

  const due = subTotal.minus(discount).plus(vatTotal).plus(ofBill)
  const rounding = isExact ? 0 : round_5cents(due.toFixed(2))
  return {
    subTotal: toPlaces(subTotal, 2),
    bill_discount_by_percent: isDiscountRefused || percent.lt(0) ? 0 : Number(percent),
    total_bill_discount_amt: toPlaces(discount, 2),
    vatTotal: toPlaces(vatTotal, 2),
    lineTaxes: lineTaxes.map((tax) => toPlaces(tax, 2)),
    total_SST_amt: toPlaces(ofBill, 2),
    roundTotal: rounding,
    netTotal: toPlaces(due.plus(rounding), 2),
    isDiscountRefused,
  }
}

const isDiscountable = ({ prdt_discountable }: TaxedLine) => (prdt_discountable ?? 1) === 1
const isIncluded = ({ vat_type }: Pick<TaxedLine, 'vat_type'>) => vat_type === 'Include'

interface TaxedAmount extends Pick<TaxedLine, 'vat_rate' | 'vat_type'> {
  amount: Big
}

/** The tax of each line in whole cents. */
const shareTaxes = (lines: readonly (TaxedAmount & Pick<TaxedLine, 'vat_no'>)[]): Big[] =>
  shareCents(lines.map((line) => ({ ...line, tax: taxOfAmount(line) })))

/** The unrounded tax of a line, and what tells it from other taxes. */
type Tax = Pick<TaxedLine, 'vat_no' | 'vat_rate' | 'vat_type'> & { tax: Big }

/**
 * Shares taxes out in whole cents. All are rounded once, and each gets what their sum has grown by. Added ones come
 * first, for they alone raise the price; the largest group comes last and takes the odd cent.
 */
export function shareCents(taxes: readonly Tax[]): Big[] {
  const groups = new Map<string, { sum: Big; isHeld: boolean; places: number[] }>()
  taxes.forEach(({ tax, vat_no, vat_type, vat_rate }, at) => {
    if (tax.eq(0)) return
    const name = [vat_no, vat_type, vat_rate].join()
    const group = groups.get(name) ?? { sum: zero, isHeld: isIncluded({ vat_type }), places: [] }
    groups.set(name, group)
    group.sum = group.sum.plus(tax)
    group.places.push(at)
  })
  const inOrder = [...groups.values()].sort(
    (one, other) => Number(one.isHeld) - Number(other.isHeld) || one.sum.abs().cmp(other.sum.abs()),
  )

  const shares = taxes.map(() => zero)
  let shared = zero
  let sum = zero
  for (const at of inOrder.flatMap(({ places }) => places)) {
    sum = sum.plus(taxes[at]!.tax)
    const grown = wholeCents(sum)
    shares[at] = grown.minus(shared)
    shared = grown
  }
  return shares
}

/** Tax in an amount or on it, unrounded. */
export function taxOfAmount({ amount, vat_rate, vat_type }: TaxedAmount): Big {
  const rate = exact(rateOf({ vat_type, vat_rate }))
  return rate.eq(0) ? zero : amount.times(rate).div(vat_type === 'Include' ? rate.plus(100) : 100)
}

/** Rounds a sum to cents. Endless fractions that add up to half a cent must not fall just short of it. */
export const wholeCents = (sum: Big): Big => toCents(sum.round(14))
