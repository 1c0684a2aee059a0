import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** A product's own unit may stand among its selling units too. A new price of the product is then its price there. */
export const productRule: SavingRule = {
  async follow({ db, session }, after, before) {
    if (!after || !before || Number(after.prdt_price) === Number(before.prdt_price)) return
    await db.run(sql`${priceOwnUnit(session.userNo)} and prdt_no = ${after.prdt_no}`)
  },
}

/** The prices that were changed before that rule was there, as the log tells. */
export const mendOlderPrices = (db: Db): Promise<unknown> =>
  db.run(sql`${priceOwnUnit(null)} and repk_price <> prdt_price * repk_qty and exists (
    select from audit_header where module = 'Product' and business = 'Modify' and id_no = prdt_no::text
      and remark ~ '\\mprdt_price\\M' and ah_time > coalesce(repk_sys_last_mod_date, '-infinity'))`)

const priceOwnUnit = (userNo: number | null): Sql => sql`
  update repackmst set repk_price = prdt_price * repk_qty, repk_sys_last_mod_date = now(),
    repk_sys_last_mod_user = coalesce(${userNo}, repk_sys_last_mod_user)
  from productmst where prdt_no = repk_product_no and repk_unit = prdt_unit and repk_sys_delete_flag = 0`
