import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { sumNeeded } from '../../../common/rules/sumQuantities.ts'
import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { fixed, listSlot, Slot, sql } from '../../database/sql.ts'
import { outOfStock } from './checkSale.ts'
import type { Sale } from './prepareSale.ts'
import { selectWaiting } from './selectWaiting.ts'

interface Free {
  store: number | null
  product: number
  /** None when the product doesn't exist. */
  code: string | null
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
  const before = sumNeeded(stored)
  const needsOf = ({ needsStock, header, lines }: Sale) =>
    [...(needsStock ? sumNeeded(lines) : [])].flatMap(([product, quantity]) => {
      const added = toPlaces(exact(quantity).minus(before.get(product) ?? 0), 6)
      return added > 0 ? { store: header.hd_store, product, added } : []
    })
  const found = await readFreeStock(db, sales.flatMap(needsOf))
  return (sale) => {
    const taken = needsOf(sale).flatMap(({ store, product, added }) => {
      const stock = found.find((one) => one.store === store && one.product === product)
      // One that has been deleted meanwhile is refused by whoever stores it.
      return stock?.code ? { stock, added } : []
    })
    const short = taken.find(({ stock, added }) => added > stock.quantity)
    if (short)
      return new AppError(409, 'refused', outOfStock, ['dt_prdcode'], { labels: { dt_prdcode: short.stock.code } })
    for (const { stock, added } of taken) stock.quantity = toPlaces(exact(stock.quantity).minus(added), 6)
    return undefined
  }
}

/** What stores have of products beyond what orders have still to get, once for each time that it is asked. */
export const readFreeStock = (db: Db, wanted: readonly Pick<Free, 'store' | 'product'>[]): Promise<Free[]> =>
  wanted.length
    ? db.rows<Free>(
        selectFree(
          wanted.map(({ store }) => store),
          wanted.map(({ product }) => product),
        ),
      )
    : Promise.resolve([])

const isWanted = sql`dt_prdcode = any(${listSlot(1, 'integer')})`

// What waits for an approval counts too. What suppliers have still to bring doesn't. All other sales wait for this: one
// lookup for each product takes half as long as a join.
const selectFree = fixed(
  'select free stock',
  sql`select store, product, (select prdt_code from productmst where prdt_no = product) as code,
      coalesce((select move_qty from present_stock where move_product_no = product and move_store_no = store), 0)
      - coalesce((select dt_backorder from ordered_products
          where dt_prdcode = product and dt_store = store and dt_type1 = 'AR' and dt_active = 1), 0)
      - coalesce(waiting.quantity, 0) - coalesce(held.quantity, 0) as quantity
    from unnest(${new Slot(0)}::integer[], ${new Slot(1)}::integer[]) as wanted (store, product)
    left join (
      select hd_store, dt_prdcode, sum(dt_backorder) as quantity from ord_header join ord_detail
        on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
      where hd_doc = 'AR-ORD' and hd_active = 0 and ${isWanted} group by 1, 2) waiting
      on waiting.hd_store = store and waiting.dt_prdcode = product
    left join (${selectWaiting(isWanted)}) held using (store, product)`,
)
