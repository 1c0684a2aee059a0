import { type Sql, sql } from '../../database/sql.ts'

/** A debtor's credits that name no goods, from either screen that enters them. */
export const selectCredits = (debtor: number): Sql => sql`
  select hd_refno1 as reference, cm_date as day, cm_amount as amount, cm_remark as remark, cm_sys_add_user as clerk
  from middle_claim_memo join ledger_header on hd_transno = cm_posting
  where cm_debtor = ${debtor} and cm_product_no is null
  union all
  select posted.hd_refno1, keyed.hd_transdate, keyed.hd_amount, coalesce(nullif(keyed.hd_desc1, ''), '-'), keyed.hd_sys_add_user
  from middle_ledger_header keyed join ledger_header posted on posted.hd_transno = keyed.hd_posting
  where keyed.hd_vat_dbcr = ${debtor} and keyed.hd_type1 = 'AR' and keyed.hd_type2 = 'CDN'`
