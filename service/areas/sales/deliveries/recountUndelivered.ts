import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { lockBooks } from '../../ledger/lockBooks.ts'

/**
 * Older versions counted what is left of an order by its share of the whole: where empties that come back were worth nearly
 * as much as the full kegs, one keg took up many times its price of the customer's limit, or nothing. As `followDeliveries`
 * counts it.
 */
export async function recountUndelivered(db: Db): Promise<void> {
  await lockBooks(db)
  await db.run(sql`
    with left_over as (
      select dt_transno, dt_type1, dt_type2, sum(dt_amount) as amount, sum(abs(dt_amount)) as worth,
        sum(dt_amount * dt_backorder / dt_qty) as rest, sum(abs(dt_amount * dt_backorder / dt_qty)) as worth_left
      from ord_detail where dt_qty <> 0 group by dt_transno, dt_type1, dt_type2 having min(dt_amount) < 0)
    update ord_header set hd_undelivered = round(rest + (hd_amount - amount) * worth_left / worth, 2)
    from left_over
    where (hd_transno, hd_type1, hd_type2) = (dt_transno, dt_type1, dt_type2) and hd_order_done = 0 and hd_active = 1
      and hd_undelivered <> round(rest + (hd_amount - amount) * worth_left / worth, 2)`)
}
