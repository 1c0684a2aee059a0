import { type Amount, exact } from './decimal.ts'

/** A price as people read it: with two decimals, or up to four where it has them. A flyer costs 0.0345. */
export const showPrice = (price: Amount): string =>
  exact(price)
    .toFixed(4)
    .replace(/0{1,2}$/, '')
