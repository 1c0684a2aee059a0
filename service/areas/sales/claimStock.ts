import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { fixed, raw, type Sql, Slot, sql } from '../../database/sql.ts'
import { outOfStock } from './checkSale.ts'
import type { Sale } from './prepareSale.ts'

interface Free {
  store: number | null
  product: number
  code: string
  quantity: number
}

/**
 * Asks how much these orders' stores have of their products beyond what orders have still to get; the caller holds the
 * lock of the books. The answer is a function that lets one order after the other take its part, or refuses it. A change
 * only needs what it adds to its `stored` lines.
 */
export async function claimStock(
  db: Db,
  sales: readonly Sale[],
  stored: Sale['lines'] = [],
): Promise<(sale: Sale) => AppError | undefined> {
  const before = sumQuantities(stored)
  const needsOf = ({ needsStock, header, lines }: Sale) =>
    [...(needsStock ? sumQuantities(lines) : [])].flatMap(([product, quantity]) => {
      const added = toPlaces(exact(quantity).minus(before.get(product) ?? 0), 6)
      return added > 0 ? { store: header.hd_store, product, added } : []
    })
  const wanted = sales.flatMap(needsOf)
  const found = wanted.length ? await db.rows<Free>(selectFree(JSON.stringify(wanted))) : []
  return (sale) => {
    const taken = needsOf(sale).map(({ store, product, added }) => ({
      stock: found.find((one) => one.store === store && one.product === product)!,
      added,
    }))
    const short = taken.find(({ stock, added }) => added > stock.quantity)
    if (short)
      return new AppError(409, 'refused', outOfStock, ['dt_prdcode'], { labels: { dt_prdcode: short.stock.code } })
    for (const { stock, added } of taken) stock.quantity = toPlaces(exact(stock.quantity).minus(added), 6)
    return undefined
  }
}

/**
 * What a store has of a product beyond what orders have still to get, also those that wait for an approval. What
 * suppliers have still to bring doesn't count.
 */
export const freeStock = (store: Sql, product: Sql): Sql => sql`
  coalesce((select move_qty from present_stock where move_product_no = ${product} and move_store_no = ${store}), 0)
  - coalesce((select dt_backorder from ordered_products
      where dt_prdcode = ${product} and dt_store = ${store} and dt_type1 = 'AR' and dt_active = 1), 0)
  - coalesce((select sum(dt_backorder) from ord_header join ord_detail
        on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
      where hd_doc = 'AR-ORD' and hd_active = 0 and hd_store = ${store} and dt_prdcode = ${product}), 0)`

const selectFree = fixed(
  'select free stock',
  sql`select store, product, prdt_code as code, ${freeStock(raw('store'), raw('product'))} as quantity
    from (select distinct store, product
      from json_to_recordset(${new Slot(0)}::json) as given (store integer, product integer)) wanted
    join productmst on prdt_no = product`,
)
