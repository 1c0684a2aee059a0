/*
 * Builds the queries for three searches: the journals of a ledger, claims for goods and claims for
 * an amount. Optional search fields become conditions through `whereGiven` and `holding`, and
 * `wholeList` runs the finished statement. Both claim searches go through `listClaims`, to which
 * they hand their column aliases and the name of a list. That name does two jobs: it picks the
 * texts for the claim types, and it decides whether claims with or without a product are read.
 */
import type { AccCashBook, StoredJournal } from '../../../common/actions/accounting/accCashBook.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { journalNames } from '../../../common/rules/journalDocumentTypes.ts'
import type { Db } from '../../database/database.ts'
import { name, type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import { captionOf, moneyText } from './shownTexts.ts'
import { holding, whereGiven, wholeList } from './wholeList.ts'

/** A ledger's journals, the newest first, cancelled ones too. A number is looked for on every day. */
export function listJournals(db: Db, ledger: PartyLedger, asked: ActionInput<typeof AccCashBook.searchDebtorJournal>) {
  // The party's table and columns depend on the ledger. The left join below keeps a journal in the
  // list even when its party has no row.
  const { parties, column } = partyLedgers[ledger]
  // Either reference is enough to lift the condition on the day; a given hd_transno or hd_desc1
  // doesn't lift it.
  const isNumbered = asked.hd_refno1 || asked.hd_refno2
  // Each pair holds a value and the condition that applies when the value is given. The three
  // fields in the first map must match exactly, the last three go through `holding`.
  const where = whereGiven(
    ...(['hd_transno', 'hd_type2', 'hd_vat_dbcr'] as const).map(
      (field) => [asked[field], sql`${name(field)} = ${asked[field]}`] as const,
    ),
    [isNumbered ? null : asked.hd_transdate, sql`hd_transdate = ${asked.hd_transdate}`],
    ...(['hd_refno1', 'hd_refno2', 'hd_desc1'] as const).map((field) => holding(name(field), asked[field])),
  )
  // The names of the journals travel as one JSON parameter and are looked up by hd_type2, so a
  // type without a name gets null. The picture is read only when a single journal is asked for by
  // its hd_transno.
  return wholeList<StoredJournal>(
    db,
    sql`select hd_transno, hd_type1, hd_type2, ${JSON.stringify(journalNames)}::json ->> hd_type2 as hd_document,
        hd_transdate, to_char(hd_transdate, 'DD/MM/YYYY') as transdate, hd_refno1, hd_refno2, hd_amount, hd_desc1,
        hd_vat_dbcr, hd_has_sst, hd_active, hd_sys_last_mod_date, ${asked.hd_transno ? sql`hd_picture,` : sql``}
        ${captionOf(ledger)} as ${name(ledger === 'AR' ? 'hd_debtor' : 'hd_creditor')}
      from middle_ledger_header left join ${parties} on ${column('no')} = hd_vat_dbcr
      where hd_type1 = ${ledger} and ${where} order by hd_transdate desc, hd_transno desc`,
  )
}

/**
 * One input type for both claim searches, so that `listClaims` can apply the same conditions to
 * either.
 */
type ClaimSearch = ActionInput<typeof AccCashBook.searchClaimMemo>

/** Claims for goods, under the names of a sales document's columns. */
export const listClaimMemos = (db: Db, asked: ClaimSearch) =>
  listClaims(
    db,
    asked,
    'claim_memo_inv',
    sql`cm_posting as hd_transno, 'AR' as hd_type1, 'CDN' as hd_type2, cm_date as hd_trandate, cm_amount as hd_amount,
      cm_reason as hd_reason_no, cm_remark as hd_remark, cm_product_no as dt_prdcode, cm_qty as dt_qty,
      cm_price as dt_price, prdt_unit as dt_unit, prdt_name1 as dt_desc,
      cm_qty || ' / ' || ${moneyText(sql`cm_amount`)} as qty_amt`,
  )

/** Claims for an amount, under the names of an item's columns. */
export const listDirectRefunds = (db: Db, asked: ClaimSearch) =>
  listClaims(
    db,
    asked,
    'claim_memo_acc',
    sql`cm_posting as apar_transno, 'AR' as apar_type1, 'CDN' as apar_type2, cm_date as apar_transdate,
      cm_amount as apar_amount, cm_reason as apar_reason_no, cm_remark as apar_desc1,
      (select reason_name1 from reasonmst where reason_no = cm_reason) as reason_name1`,
  )

/** A number is looked for on every day. */
const listClaims = (db: Db, { dbtr_no, date, reference }: ClaimSearch, list: string, columns: Sql) =>
  wholeList(
    db,
    sql`select ${columns}, hd_refno1 as reference, dbtr_no, ${captionOf('AR')} as dbtr_display, coalesce((
        select list_name1 from listofvaluemst where list_type = ${list} and list_code = cm_type
        order by list_sys_delete_flag limit 1), cm_type) as list_name1
      from middle_claim_memo join debtormst on dbtr_no = cm_debtor join ledger_header on hd_transno = cm_posting left join productmst on prdt_no = cm_product_no
      where (cm_product_no is not null) = ${list === 'claim_memo_inv'}
        and ${whereGiven([dbtr_no, sql`cm_debtor = ${dbtr_no}`], [reference ? null : date, sql`cm_date = ${date}`], holding(sql`hd_refno1`, reference))}
      order by cm_date desc, cm_no desc`,
  )
