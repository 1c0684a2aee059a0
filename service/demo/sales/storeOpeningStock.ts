import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/** The day on which the books of the demo companies begin: documents lie between it and today. */
export const openingDay = (today: string): string => `${Number(today.slice(0, 4)) - 2}-01-01`

/** Stock of every product in every store, a few of them sold out. */
export async function storeOpeningStock(call: Call, today: string): Promise<void> {
  await call.db.run(sql`
    with opening as (
      select st_no, prdt_no, case when (prdt_no + st_no * 5) % 23 = 0 then 0
        else 20 + (prdt_no * 37 + st_no * 11) % 180 end as quantity from storemst, productmst),
    moved as (
      insert into merc_movement (move_date, move_store_no, move_product_no, move_qty)
        select ${openingDay(today)}::date, st_no, prdt_no, quantity from opening where quantity > 0)
    insert into summary_prdt_movement_by_store (summst_store_no, summst_prdt_no, summst_date, summst_prdt_stock)
    select st_no, prdt_no, ${openingDay(today)}::date, quantity from opening`)
}
