import { type Amount, exact } from './decimal.ts'

interface Priced {
  dt_prdcode: number | null
  /** Of one base unit, before any discount. */
  dt_price: number | null
}

/**
 * Tells of each line of a changed document whether it costs no less than before, so that a lowest price which has been
 * raised since leaves it alone. Each `stored` line lets one of its product pass; what was given away had no price.
 */
export function arePricesKept(lines: readonly Priced[], stored: readonly Priced[]): boolean[] {
  const left = stored.filter(({ dt_price }) => dt_price !== 0).toSorted(byPrice)
  const kept = new Set<Priced>()
  for (const line of lines.toSorted(byPrice)) {
    const cheapest = left.findIndex(({ dt_prdcode }) => dt_prdcode === line.dt_prdcode)
    if (cheapest < 0 || isLess(line.dt_price, left[cheapest]!.dt_price)) continue
    left.splice(cheapest, 1)
    kept.add(line)
  }
  return lines.map((line) => kept.has(line))
}

const byPrice = (one: Priced, other: Priced) => exact(one.dt_price).cmp(exact(other.dt_price))

/** The price of a piece out of a carton may have no end, and comes back rounded. */
const isLess = (price: Amount, before: Amount) => exact(price).plus(0.000001).lt(exact(before))
