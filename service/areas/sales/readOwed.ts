import type { Db } from '../../database/database.ts'
import { fixed, Slot, sql } from '../../database/sql.ts'
import type { DocumentKey } from './documentKey.ts'

/**
 * What each of these debtors owes, with what he has ordered that is not yet billed; `but` is left out of it. A post-dated
 * cheque pays nothing before its day. A changed document counts while it waits: it has a number of its own, and its
 * goods are with the debtor already.
 */
export async function readOwed(
  db: Db,
  debtors: readonly number[],
  but?: Omit<DocumentKey, 'hd_type1'>,
): Promise<Map<number, number>> {
  if (!debtors.length) return new Map()
  const rows = await db.rows<{ dbtr_no: number; owed: number }>(
    selectOwed(debtors, but?.hd_doc ?? '', but?.hd_transno ?? 0, but?.hd_type2 ?? ''),
  )
  return new Map(rows.map(({ dbtr_no, owed }) => [dbtr_no, owed]))
}

const [debtors, doc, transno, type] = [0, 1, 2, 3].map((place) => new Slot(place))

const selectOwed = fixed(
  'select owed',
  sql`select dbtr_no, coalesce(dbtr_balance, 0)
    - coalesce((select sum(hd_amount) from ledger_header
      where ${doc}::text = 'AR-BIL' and inv_link_transno = ${transno} and inv_link_type1 = 'AR'
        and inv_link_type2 = ${type}
        and hd_vat_dbcr = dbtr_no and hd_active = 1), 0)
    - coalesce((select sum(apar_amount) from debtor_detail
      where apar_dbcr_no = dbtr_no and apar_transdate > (select (now() at time zone time_zone)::date
          from kestrova.companies where schema = current_schema())
        and apar_received is not null and apar_active = 1), 0)
    + coalesce((select sum(greatest(hd_amount, 0)) from ord_header
      where hd_customer = dbtr_no and hd_doc = 'AR-ORD' and hd_order_done = 0 and hd_active = 1
        and (hd_doc, hd_transno, hd_type2) <> (${doc}, ${transno}, ${type})), 0)
    + coalesce((select sum(req_amount) from bill_request_approval
      where req_status = 'REQ' and (req_doc, req_transno, req_type2) <> (${doc}, ${transno}, ${type})
        and exists (select from bill_control
          where bilctrl_doc = req_doc and bilctrl_name = req_type2 and req_transno <= bilctrl_cur_no)
        and dbtr_no = (
          select hd_customer from ord_header where hd_doc = req_doc and hd_transno = req_transno
            and hd_type1 = req_type1 and hd_type2 = req_type2
          union all select hd_customer from bill_header where hd_doc = req_doc and hd_transno = req_transno
            and hd_type1 = req_type1 and hd_type2 = req_type2)), 0) as owed
  from debtormst where dbtr_no = any(${debtors}::integer[])`,
)
