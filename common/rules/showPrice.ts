import { type Amount, exact } from './decimal.ts'

/**
 * A price as people read it: with two decimals, or up to four where it has them. A flyer costs 0.0345; what costs less than
 * ten cents has up to six, for a gram at 0.04235 is no 0.0424 once somebody buys ten kilos.
 */
export function showPrice(price: Amount): string {
  const places = exact(price).abs().lt(0.1) ? 6 : 4
  return exact(price)
    .toFixed(places)
    .replace(/(\.\d\d\d*?)0+$/, '$1')
}
