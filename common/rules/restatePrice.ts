import { type Amount, exact, toCents, toPlaces } from './decimal.ts'
import type { LineTax } from './makeLine.ts'
import { rateOf } from './taxRate.ts'

type PriceTax = Pick<LineTax, 'vat_type' | 'vat_rate'>

/**
 * A price as it is said under another tax, so that its customer pays the same: one price holds its tax, to another it is
 * added. In whole cents, unless it had fractions of them.
 */
export function restatePrice(price: Amount, from: PriceTax, to: PriceTax): number {
  const given = exact(price)
  const [held] = [from, to].filter(({ vat_type }) => vat_type === 'Include')
  const isOtherwise = held && [from, to].some(({ vat_type }) => vat_type === 'Exclude')
  if (!isOtherwise) return Number(given)
  const whole = exact(rateOf(held)).plus(100).div(100)
  return toPlaces(held === to ? given.times(whole) : given.div(whole), toCents(given).eq(given) ? 2 : 6)
}
