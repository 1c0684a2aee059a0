import { badRequest } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { selectStock } from './readProducts.ts'

/**
 * Stock and prices count a product's own unit, so none of its larger selling units can take that place. It may stand
 * among them too: there it follows the product's unit and price.
 */
export const productRule: SavingRule = {
  async prepare({ db }, { prdt_unit }, before) {
    if (!before || !prdt_unit || prdt_unit === before.prdt_unit) return
    if (await db.row(findLarger(before.prdt_no, prdt_unit)))
      throw badRequest('This is a larger selling unit of the product.', ['prdt_unit'])
  },
  async follow({ db, session }, after, before) {
    if (!after || !before) return
    if (after.prdt_unit !== before.prdt_unit)
      await db.run(sql`update repackmst own set repk_unit = ${after.prdt_unit}, repk_sys_last_mod_date = now(),
          repk_sys_last_mod_user = ${session.userNo}
        where repk_product_no = ${after.prdt_no} and repk_unit = ${before.prdt_unit} and repk_qty = 1
          and repk_sys_delete_flag = 0 and not exists (select from repackmst other
            where other.repk_product_no = own.repk_product_no and lower(other.repk_unit) = lower(${after.prdt_unit})
              and other.repk_no <> own.repk_no and other.repk_sys_delete_flag = 0)`)
    if (Number(after.prdt_price) !== Number(before.prdt_price))
      await db.run(sql`${priceOwnUnit(session.userNo)} and prdt_no = ${after.prdt_no}`)
  },
}

/** What a product's stock would say in another own unit: nothing new where it is called alike, or the save refuses it. */
export async function readRecounted(db: Db, product: number, unit: string): Promise<number> {
  const found = await db.row<{ stock: number | null }>(sql`select (${selectStock(product)}) as stock from productmst
    where prdt_no = ${product} and lower(prdt_unit) <> lower(trim(${unit})) and not exists (${findLarger(product, unit)})`)
  return found?.stock ?? 0
}

const findLarger = (product: unknown, unit: unknown): Sql => sql`
  select from repackmst where repk_product_no = ${product} and lower(repk_unit) = lower(trim(${unit}))
    and repk_qty <> 1 and repk_sys_delete_flag = 0`

/** The prices that were changed before that rule was there, as the log tells. */
export const mendOlderPrices = (db: Db): Promise<unknown> =>
  db.run(sql`${priceOwnUnit(null)} and repk_price <> prdt_price * repk_qty and exists (
    select from audit_header where module = 'Product' and business = 'Modify' and id_no = prdt_no::text
      and remark ~ '\\mprdt_price\\M' and ah_time > coalesce(repk_sys_last_mod_date, '-infinity'))`)

const priceOwnUnit = (userNo: number | null): Sql => sql`
  update repackmst set repk_price = prdt_price * repk_qty, repk_sys_last_mod_date = now(),
    repk_sys_last_mod_user = coalesce(${userNo}, repk_sys_last_mod_user)
  from productmst where prdt_no = repk_product_no and repk_unit = prdt_unit and repk_sys_delete_flag = 0`
