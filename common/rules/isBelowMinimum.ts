import { type Amount, exact } from './decimal.ts'

/**
 * Whether a product is sold for less than its lowest price. `size` is the number of base units for which the price is
 * paid; discounts don't count. One without a lowest price may also be taken off, such as a deposit.
 */
export const isBelowMinimum = (price: Amount, size: Amount, lowest: Amount): boolean =>
  lowest !== null && lowest !== undefined && exact(price).lt(exact(lowest).times(exact(size)))
