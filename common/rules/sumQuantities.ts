import { exact, toPlaces } from './decimal.ts'

interface Counted {
  dt_prdcode: number | null
  dt_qty: number
}

/** Base units of each product. */
export function sumQuantities(lines: readonly Counted[]): Map<number, number> {
  const sums = new Map<number, number>()
  for (const { dt_prdcode, dt_qty } of lines)
    if (dt_prdcode) sums.set(dt_prdcode, toPlaces(exact(sums.get(dt_prdcode)).plus(dt_qty), 6))
  return sums
}

/** What must be in the stock for them. Whoever is paid for a line brings its goods along, such as an old chain. */
export const sumNeeded = (lines: readonly (Counted & { dt_amount: number })[]): Map<number, number> =>
  sumQuantities(lines.filter(({ dt_amount }) => dt_amount >= 0))
