/*
 * Checks the composed lines of an order against the products and settings already read, throwing
 * at the first breach, and compares a debtor's debt plus a new amount with his limit.
 */
import { isBelowMinimum } from '../../../common/rules/isBelowMinimum.ts'
import { AppError } from '../../core/appError.ts'
import type { Composed } from './composeDocument.ts'
import type { Basis } from './readBasis.ts'

export const outOfStock = 'Product is out of stock.'
export const belowMinimum = 'Price is lower than the minimum price.'
export const overLimit = 'Debtor is over the credit limit. The document needs an approval.'

/** Refuses an order for more than is in stock, or below a lowest price. */
export function checkLines({ settings, products }: Basis, lines: Composed['lines']): void {
  const refuse = (text: string, product: number) => {
    throw new AppError(409, 'refused', `{{fields}}: ${text}`, [products.get(product)!.prdt_code])
  }
  const wanted = new Map<number, number>()
  for (const { dt_prdcode, dt_qty, dt_price, dt_amount } of lines) {
    if (!dt_prdcode) continue
    // One product may stand on several lines, so its quantities are summed before stock is looked
    // at: with 6 in stock, lines of 4 and 3 make 7 and are refused, though each alone would pass.
    wanted.set(dt_prdcode, (wanted.get(dt_prdcode) ?? 0) + dt_qty)
    const isFree = dt_amount === 0 && dt_price === 0
    if (settings.hasMinimumPrice && !isFree && isBelowMinimum(dt_price, 1, products.get(dt_prdcode)!.prdt_min_price))
      refuse(belowMinimum, dt_prdcode)
  }
  // A product without a stock row counts as having 0, so a positive quantity of it is refused.
  for (const [product, quantity] of wanted)
    if (quantity > (products.get(product)!.SummaryPrdtMovementByStore?.summst_prdt_stock ?? 0))
      refuse(outOfStock, product)
}

/** Whether this amount brings a debtor over his limit; 0 or none is no limit. */
export const isOverLimit = (debtor: { dbtr_limit: number | null }, owed: number, amount: number): boolean =>
  Boolean(debtor.dbtr_limit) && owed + amount > debtor.dbtr_limit!
