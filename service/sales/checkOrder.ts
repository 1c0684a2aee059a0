import { isBelowMinimum } from '../../common/rules/isBelowMinimum.ts'
import { AppError } from '../core/appError.ts'
import type { Db } from '../database/database.ts'
import { sql } from '../database/sql.ts'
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
    wanted.set(dt_prdcode, (wanted.get(dt_prdcode) ?? 0) + dt_qty)
    const isFree = dt_amount === 0 && dt_price === 0
    if (settings.hasMinimumPrice && !isFree && isBelowMinimum(dt_price, 1, products.get(dt_prdcode)!.prdt_min_price)) refuse(belowMinimum, dt_prdcode)
  }
  for (const [product, quantity] of wanted)
    if (quantity > (products.get(product)!.SummaryPrdtMovementByStore?.summst_prdt_stock ?? 0)) refuse(outOfStock, product)
}

/** Whether a debtor would owe more than his limit: what he owes, what is ordered but not billed, and this amount. The document itself is left out. */
export async function isOverLimit(
  db: Db,
  debtor: { dbtr_no: number; dbtr_limit: number | null },
  amount: number,
  transno: number,
  type: string,
): Promise<boolean> {
  if (!debtor.dbtr_limit) return false
  const { owed } = (await db.row<{ owed: number }>(sql`select
    coalesce((select sum(apar_balance) from debtor_detail where apar_dbcr_no = ${debtor.dbtr_no} and apar_active = 1
      and (inv_link_transno, inv_link_type2) is distinct from (${transno}::integer, ${type})), 0)
    + coalesce((select sum(hd_amount) from ord_header where hd_customer = ${debtor.dbtr_no} and hd_order_done = 0 and hd_active = 1 and hd_idocstat_code <> 'New'
      and (hd_transno, hd_type2) <> (${transno}, ${type})), 0) as owed`))!
  return owed + amount > debtor.dbtr_limit
}
