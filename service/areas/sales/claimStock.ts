import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { fixed, Slot, sql } from '../../database/sql.ts'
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
  const found = await readFreeStock(db, sales.flatMap(needsOf))
  return (sale) => {
    const taken = needsOf(sale).flatMap(({ store, product, added }) => {
      const stock = found.find((one) => one.store === store && one.product === product)
      // One that has been deleted meanwhile is refused by whoever stores it.
      return stock ? { stock, added } : []
    })
    const short = taken.find(({ stock, added }) => added > stock.quantity)
    if (short)
      return new AppError(409, 'refused', outOfStock, ['dt_prdcode'], { labels: { dt_prdcode: short.stock.code } })
    for (const { stock, added } of taken) stock.quantity = toPlaces(exact(stock.quantity).minus(added), 6)
    return undefined
  }
}

/** What stores have of products beyond what orders have still to get; a product that doesn't exist is left out. */
export const readFreeStock = (db: Db, wanted: readonly Pick<Free, 'store' | 'product'>[]): Promise<Free[]> =>
  wanted.length ? db.rows<Free>(selectFree(JSON.stringify(wanted))) : Promise.resolve([])

// Orders that wait for an approval count too. What suppliers have still to bring doesn't.
const selectFree = fixed(
  'select free stock',
  sql`select store, product, prdt_code as code,
      coalesce(move_qty, 0) - coalesce(ordered.dt_backorder, 0) - coalesce(waiting.quantity, 0) as quantity
    from (select distinct store, product
      from json_to_recordset(${new Slot(0)}::json) as given (store integer, product integer)) wanted
    join productmst on prdt_no = product
    left join present_stock on move_product_no = product and move_store_no = store
    left join ordered_products ordered
      on ordered.dt_prdcode = product and dt_store = store and dt_type1 = 'AR' and dt_active = 1
    left join (
      select hd_store, dt_prdcode, sum(dt_backorder) as quantity from ord_header join ord_detail
        on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
      where hd_doc = 'AR-ORD' and hd_active = 0 group by 1, 2) waiting
      on waiting.hd_store = store and waiting.dt_prdcode = product`,
)
