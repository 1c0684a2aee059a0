import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { lockBooks } from '../ledger/lockBooks.ts'

/** A company may sell before it keeps any stock. */
export const storeRule: SavingRule = {
  lock: ({ db }) => lockBooks(db),
  async follow({ db }, after) {
    if (after?.st_flag) await storeOpenOrders(db)
  },
}

/**
 * Lets what was ordered before there was a store come from the first one: its stock would be promised once more. Invoices
 * keep none, for their goods had left before it was counted.
 */
export async function storeOpenOrders(db: Db): Promise<void> {
  await lockBooks(db)
  await db.run(sql`with stored as (
      update ord_header set hd_store = first
      from (select min(st_no) as first from storemst where st_flag = 1 and st_sys_delete_flag = 0) stores
      where hd_doc = 'AR-ORD' and hd_store is null and hd_order_done = 0 and hd_active in (0, 1) and first is not null
      returning hd_transno, hd_type1, hd_type2, hd_store)
    update ord_detail set dt_store = hd_store from stored
    where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)`)
}
