import type { Told } from '../../../common/actions/replies.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { lockBooks } from '../ledger/lockBooks.ts'

/** A company may sell before it keeps any stock. */
export const storeRule: SavingRule = {
  lock: ({ db }) => lockBooks(db),
  async follow({ db }, after, before) {
    if (after?.st_flag) await storeOpenOrders(db)
    if (after && before && after.st_flag !== before.st_flag) return tellFirst(db, after)
  },
}

/**
 * Documents whose type names no store take their goods from the first that is open, so they move when a shop closes, and
 * back when it opens again.
 */
async function tellFirst(db: Db, { st_no: changed, st_flag }: Row): Promise<readonly Told[]> {
  const stores = await db.rows<{ no: number; store: string }>(sql`
    select st_no as no, st_code || ' : ' || st_name1 as store from storemst
    where st_sys_delete_flag = 0 and (st_flag = 1 or st_no = ${changed}) order by st_no limit 2`)
  const first = stores[st_flag ? 0 : 1]
  const types = await db.row(sql`select from bill_control where bilctrl_doc in ('AR-ORD', 'AR-BIL')
    and bilctrl_name <> 'POS' and bilctrl_store is null and bilctrl_sys_delete_flag = 0 limit 1`)
  return stores.length > 1 && stores[0]!.no === changed && types
    ? [{ text: isFirst, values: { store: first!.store } }]
    : []
}

const isFirst = 'New orders and tax invoices take their goods from {{store}}.'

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
