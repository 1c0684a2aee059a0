import { exact, toPlaces } from './decimal.ts'

/** Base units of each product. */
export function sumQuantities(lines: readonly { dt_prdcode: number | null; dt_qty: number }[]): Map<number, number> {
  const sums = new Map<number, number>()
  for (const { dt_prdcode, dt_qty } of lines)
    if (dt_prdcode) sums.set(dt_prdcode, toPlaces(exact(sums.get(dt_prdcode)).plus(dt_qty), 6))
  return sums
}
