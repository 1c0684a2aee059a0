import { type Amount, exact } from './decimal.ts'

/**
 * Whether a product is sold for less than its lowest price. `size` is the number of base units for which the price is
 * paid; discounts don't count.
 */
export const isBelowMinimum = (price: Amount, size: Amount, lowest: Amount): boolean =>
  exact(price).lt(exact(lowest).times(exact(size)))
