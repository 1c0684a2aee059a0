import { computeTotals, taxOfAmount } from './computeTotals.ts'
import { type Amount, exact, toPlaces, zero } from './decimal.ts'
import type { LineTax } from './makeLine.ts'

/** What goods cost, or what is given back for them. */
export interface Cost {
  /** With all taxes. */
  amount: number
  /** The tax of their line, and that on the whole bill. */
  lineTax: number
  billTax: number
}

/** The taxes that goods bear. */
export interface GoodsTax extends LineTax {
  /** Percent of the tax on the whole bill; null where lines bear their own. */
  billTax: number | null
}

/** By what a product's returns are credited: what its customer paid last, or would pay today. */
export interface ReturnTerms extends GoodsTax {
  /** What so many pieces cost after all discounts; a tax that comes on top is not in it. None when all were free. */
  cost: number
  pieces: number
  /** So many came along for free. */
  free: number
  /** Pieces that were credited by these terms before. */
  returned: number
  /** What all of the pieces cost beside that: cents that rounding had left over. */
  odd: Cost
  /** What those pieces were credited with, where a claim for them is taken back. */
  credited?: Cost
}

/** What returned pieces are credited with. Whoever brings all of them back gets what he paid, however many times it took. */
export function creditReturn(terms: ReturnTerms, quantity: Amount): Cost {
  const { returned } = terms
  const credited = findCredited(terms)
  if (credited) {
    const share = (field: keyof Cost) => toPlaces(exact(credited[field]).times(exact(quantity)).div(returned), 2) || 0
    return { amount: share('amount'), lineTax: share('lineTax'), billTax: share('billTax') }
  }
  const after = toPlaces(exact(returned).plus(exact(quantity)), 6)
  return addCosts(costOf(terms, after), costOf(terms, returned), -1)
}

/**
 * A claim is taken back as it was credited. Answers that where the terms no longer tell it: its invoice has been corrected
 * since, or the price has changed.
 */
function findCredited({ credited, ...terms }: ReturnTerms): Cost | undefined {
  const difference = credited && addCosts(costOf(terms, terms.returned), credited, -1)
  return difference && Object.values(difference).some(Boolean) ? credited : undefined
}

/** What one piece is credited with, to a fraction of a cent. */
export function creditOfPiece(terms: ReturnTerms): number {
  const { cost, pieces, billTax, ...tax } = terms
  const credited = findCredited(terms)
  if (credited) return toPlaces(exact(credited.amount).div(terms.returned), 4)
  const amount = pieces ? exact(cost).div(pieces) : zero
  const lineTax = taxOfAmount({ amount, ...tax })
  const net = tax.vat_type === 'Include' ? amount.minus(lineTax) : amount
  return toPlaces(net.plus(billTax === null ? lineTax : amount.times(billTax).div(100)), 4)
}

/** Charged pieces come back first, then the free ones. More than all of them were bought at other times, on like terms. */
function costOf(terms: ReturnTerms, returned: number): Cost {
  const { cost, pieces, free } = terms
  const times = Math.floor(returned / (pieces + free))
  const charged = free ? times * pieces + Math.min(returned - times * (pieces + free), pieces) : returned
  const price = pieces ? toPlaces(exact(cost).times(exact(charged)).div(pieces), 10) : 0
  return returned < pieces ? addTaxes(price, terms) : addCosts(addTaxes(price, terms), terms.odd)
}

/** What goods cost with their taxes. */
export function addTaxes(price: number, { vat_no, vat_type, vat_rate, billTax }: GoodsTax): Cost {
  const line = { price, vat_no, vat_type, vat_rate }
  const totals = computeTotals([line], { billTax, isTaxableOnly: false, isExact: true })
  return { amount: totals.netTotal, lineTax: totals.vatTotal, billTax: totals.total_SST_amt }
}

/** Adds one cost to another, or takes it off. */
export function addCosts(one: Cost, other: Cost, sign: 1 | -1 = 1): Cost {
  const add = (field: keyof Cost) => toPlaces(exact(one[field]).plus(exact(other[field]).times(sign)), 2) || 0
  return { amount: add('amount'), lineTax: add('lineTax'), billTax: add('billTax') }
}
