import { type Sql, sql } from '../../database/sql.ts'

/** What a debtor owes and what he has ordered that is not yet billed, but for one document. */
export const selectOwed = (debtorNo: unknown, transno: unknown, type: unknown): Sql => sql`select
  coalesce((select dbtr_balance from debtormst where dbtr_no = ${debtorNo}), 0)
  - coalesce((select sum(hd_amount) from ledger_header where inv_link_transno = ${transno}::integer
    and inv_link_type1 = 'AR' and inv_link_type2 = ${type}::text and hd_vat_dbcr = ${debtorNo} and hd_active = 1), 0)
  + coalesce((select sum(hd_amount) from ord_header where hd_customer = ${debtorNo} and hd_order_done = 0
    and hd_type1 = 'AR' and hd_active = 1 and hd_idocstat_code <> 'New'
    and (hd_transno, hd_type2) <> (${transno}::integer, ${type}::text)), 0) as owed`
