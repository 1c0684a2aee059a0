import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { type Bill, postBills } from './postBills.ts'

const lotSize = 1000

/** Posts the bills from before there were books, oldest first. Stock that they moved then is not moved again. */
export async function postUnposted(db: Db): Promise<void> {
  // The till's bills of that time named their debtor's account, but their money was taken at once.
  await db.run(sql`update bill_header set hd_acc_no = (select min(mv_target_key2) from mapping_value
      where mv_source_key1 = hd_store and mv_sys_delete_flag = 0)
    where hd_bilctrl_type = 'P' and hd_acc_no in (select acct_no from accountmst where acct_type not in (2, 3))`)
  const keys = await db.rows(sql`
    select hd_transno, hd_type1, hd_type2, exists (select from merc_movement
      where (move_transno, move_type1, move_type2) = (hd_transno, hd_type1, hd_type2)) as has_moved
    from bill_header bill where hd_active = 1 and not exists (select from ledger_header where hd_active = 1
      and (inv_link_transno, inv_link_type1, inv_link_type2) = (bill.hd_transno, bill.hd_type1, bill.hd_type2))
    order by hd_trandate, hd_transno`)
  for (let first = 0; first < keys.length; first += lotSize) {
    const bills = await db.rows<Bill>(sql`
      select to_jsonb(bill) || jsonb_build_object('hd_store', case when not has_moved then hd_store end) as header,
        (select coalesce(json_agg(line), '[]') from bill_detail line
          where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)) as lines
      from json_to_recordset(${JSON.stringify(keys.slice(first, first + lotSize))}::json)
        as lot (hd_transno integer, hd_type1 text, hd_type2 text, has_moved boolean)
      join bill_header bill using (hd_transno, hd_type1, hd_type2) order by hd_trandate, hd_transno`)
    await postBills(db, bills)
  }
  // A change of the bill takes back the moves of its posting.
  await db.run(sql`update merc_movement set move_posting = hd_transno from ledger_header
    where move_posting is null and hd_active = 1
      and (move_transno, move_type1, move_type2) = (inv_link_transno, inv_link_type1, inv_link_type2)`)
}
