/*
 * Answers three reports on debtors or creditors: the largest balances, a page of their documents,
 * and the lines of one party's bills. The ledger picks tables and columns through `partyLedgers`,
 * so each query is written once for both sides. The first two put back what is booked for a later
 * day, each in its own way: `listAging` sums the later items per party, while `listTransactions`
 * asks `selectTakenBack` for the amount per document. Today is the day in the company's time zone.
 */
import type { ReportDebtor } from '../../../common/actions/accounting/partyReports.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { name, sql } from '../../database/sql.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { wholeNumber } from '../../entities/read.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import { referenceOf } from '../ledger/referenceOf.ts'
import { suppliersNumber } from '../periodreports/listPurchases.ts'
import { selectTakenBack } from './openItems.ts'
import { captionOf, descriptionOf, moneyText, salesmanOf, termOf } from './shownTexts.ts'
import { holding, whereGiven, wholeList } from './wholeList.ts'

/** The fifty largest totals of today. A balance holds post-dated cheques already, which count only from their day. */
export async function listAging({ db, session }: Call, ledger: PartyLedger) {
  // Column names are made from the ledger's prefix, which is why the reply's fields differ between
  // debtors and creditors.
  const { parties, items, column } = partyLedgers[ledger]
  // Takes out of the balance what is booked for a later day. With a balance of 700 that holds a
  // cheque of -300 for next week, `ahead` is -300, so the total is 1000 and pdc_total is 300. The
  // expression is repeated in the where clause, as SQL doesn't know the alias `total` there.
  const total = sql`${column('balance')} - coalesce(ahead, 0)`
  const data = await db.rows(sql`
    select ${column('no')}, ${captionOf(ledger)} as ${column('info')}, ${total} as total, coalesce(pdc, 0) as pdc_total
    from ${parties} left join (
      select apar_dbcr_no, sum(apar_amount) as ahead, -sum(apar_amount) filter (where apar_received is not null) as pdc
      from ${items} where apar_sysdate > ${todayIn(session.company.timeZone)} and apar_active = 1
      group by apar_dbcr_no) later on apar_dbcr_no = ${column('no')}
    where ${total} <> 0 order by total desc, ${column('no')} limit 50`)
  return { data }
}

/** The items' types by the number under which the list asks for them. No document is a debit note. */
const typesAsked: Readonly<Record<number, readonly string[]>> = { 1: ['INV'], 2: ['REC', 'PYM'], 3: [], 4: ['CDN'] }

/**
 * A page of the documents on the parties' accounts, by document date. One is also found by what its party calls it, such as
 * a policy's number on the invoice, on its cheque or in the text of its payments. Their balances are those of today's aging: what a
 * post-dated cheque will pay is open until its day.
 */
export async function listTransactions(
  { db, session }: Call,
  ledger: PartyLedger,
  asked: ActionInput<typeof ReportDebtor.searchDebtorTransactionListing>,
) {
  // `found` serves both the page and the count, so a condition added to it changes both alike.
  const { parties, items, column } = partyLedgers[ledger]
  // Without a number the documents of all parties are listed.
  const party = ledger === 'AR' ? asked.dbtr_no : asked.crdt_no
  // A missing doc_type becomes 5, which has no entry in `typesAsked`; the result is undefined and
  // the type isn't restricted. Type 3 differs: its list is empty, and `= any` of an empty array
  // matches no row.
  const types = typesAsked[asked.doc_type ?? 5]
  const found = sql`${items} where apar_active = 1 and apar_transdate between ${asked.date_from} and ${asked.date_to}
    and ${whereGiven(
      [party, sql`apar_dbcr_no = ${party}`],
      [types, sql`"APAR_TYPE2" = any(${types})`],
      holding(sql`concat_ws(' ', apar_refno1, apar_refno2, apar_desc1)`, asked.APAR_REFNO1),
    )}`
  // Needed twice: inside `page` it decides which rows belong to the page, and outside it restores
  // their order after the joins. The document's number breaks ties of a day, so that pages neither
  // overlap nor skip.
  const order = sql`order by apar_transdate, "APAR_TRANSNO"`
  const [limit, offset] = [wholeNumber(asked.limit, 'limit') ?? 10, wholeNumber(asked.offset, 'offset') ?? 0]
  const today = todayIn(session.company.timeZone)
  // `listed` is a column of the lateral join below, so settlements are taken back once per party
  // on the page, not once per row.
  const later = selectTakenBack({ ledger, party: sql`listed`, day: today, today, byDocumentDate: false })
  // An invoice of 500, of which a cheque for next week pays 200, has an apar_balance of 300 and an
  // `amount` of 200, so it shows 500. A document that itself counts only from a later day shows 0.
  const balance = sql`case when apar_sysdate <= ${today}::date then apar_balance + coalesce(amount, 0) else 0 end`
  // The count ignores limit and offset. It yields one row even when nothing is found, hence the
  // `!` below.
  const [rows, counted] = await Promise.all([
    db.rows(sql`
      with page as materialized (select * from ${found} ${order} limit ${limit} offset ${offset}),
      later as materialized (
        select no, amount from (select distinct apar_dbcr_no as listed from page) parties, lateral (${later}) one)
      select apar_transdate, ${referenceOf(ledger)} as apar_refno1, ${referenceOf(ledger)} as lg_refno1, "APAR_TYPE2" as apar_type2,
        ${descriptionOf(ledger)} as apar_desc1,
        ${moneyText(sql`apar_amount`)} || ' / ' || ${moneyText(balance)} as "InitialAndBalance",
        ${termOf(sql`apar_term`)} as term_code, ${salesmanOf(sql`apar_salesman`)} as slmn_display,
        inv_link_transno, inv_link_type1, inv_link_type2, ${column('code')}, ${column('name1')},
        ${nameApart(ledger === 'AR' ? 'Debtor' : 'Creditor')} as ${name(`_display_${ledger === 'AR' ? 'dbtr' : 'crdt'}_name1`)}
      from page join ${parties} on ${column('no')} = apar_dbcr_no left join later on no = "APAR_TRANSNO" ${order}`),
    db.row<{ count: number }>(sql`select count(*) as count from ${found}`),
  ])
  return { data: { rows, count: counted!.count } }
}

/** The lines of a party's posted bills. */
export function listProducts(
  { db }: Call,
  ledger: PartyLedger,
  asked: ActionInput<typeof ReportDebtor.searchDebtorProductPurchased>,
) {
  // The two ledgers' bills share one table, told apart by hd_doc: 'AR-BIL' or 'AP-BIL'.
  const { parties, column } = partyLedgers[ledger]
  const { prdt_no, st_no, date_from, date_to, prdt_category } = asked
  const field = ledger === 'AR' ? 'dbtr_no' : 'crdt_no'
  // The party is the one condition that can't be left out, so a missing number is refused before
  // any query runs.
  if (!asked[field]) throw badRequest('Data can not be blank.', [field])
  // On creditors' bills the search text is matched against both hd_refno and this number. For
  // debtors both are the same column.
  const reference = ledger === 'AR' ? sql`hd_refno` : suppliersNumber
  const where = whereGiven(
    [prdt_no, sql`dt_prdcode = ${prdt_no}`],
    [st_no, sql`hd_store = ${st_no}`],
    [date_from, sql`hd_trandate >= ${date_from}`],
    [date_to, sql`hd_trandate <= ${date_to}`],
    [prdt_category, sql`prdt_category = ${prdt_category}`],
    holding(sql`concat_ws(' ', hd_refno, ${reference})`, asked.hd_refno),
  )
  // The price shows at least two and at most four decimals: 12.5 becomes 12.50 and 4.4171 stays.
  // In the order, hd_refno means the output column of that name, thus `reference`, because
  // PostgreSQL prefers output names there.
  return wholeList(
    db,
    sql`select ${column('no')}, ${column('code')}, ${column('name1')}, hd_trandate as hd_date, ${reference} as hd_refno,
        (select concat_ws(' : ', st_code, st_name1) from storemst where st_no = hd_store) as store,
        concat_ws(' : ', prdt_code, prdt_name1) as product, ${termOf(sql`hd_terms`)} as term_code,
        dt_qty as quantity, to_char(dt_price, 'FM999999999990.0099') as dt_price
      from bill_header join ${parties} on ${column('no')} = hd_customer
      join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      join productmst on prdt_no = dt_prdcode
      where hd_customer = ${asked[field]} and hd_doc = ${`${ledger}-BIL`} and hd_active = 1 and ${where}
      order by hd_trandate, hd_refno, dt_transeqno`,
  )
}
