/*
 * Lists the documents behind a report's figure, and reads a single document with its lines. The
 * list starts from the shared selection of documents, narrows it to an hour for reports of today
 * and cuts a page from it. The key columns in its rows are what the second function asks by. Both
 * take tables and class from the `kind` passed in, so orders and bills share the queries.
 */
import type {
  DocumentsReply,
  OrderReply,
  ReportedDocument,
  ReportSubject,
} from '../../../common/actions/periodreports/periodReports.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { name, raw, sql } from '../../database/sql.ts'
import { nameApart } from '../../entities/namesakes.ts'
import type { DocumentKind } from '../sales/documentKinds.ts'
import { documentAmounts, selectDocuments } from './documents.ts'
import type { ReportInput } from './reportInput.ts'
import { spanOf } from './reportSpan.ts'

/** The documents behind a figure, the newest first, and how many there are. */
export async function listDocuments(
  call: Call,
  subject: ReportSubject,
  kind: DocumentKind,
  input: ReportInput,
): Promise<DocumentsReply> {
  const { db, session } = call
  const today = todayIn(session.company.timeZone)
  const documents = selectDocuments(kind, input, spanOf(subject, input, today))
  // The hour is compared in UTC, not in the company's time: what was saved at 08:55 in Kuala
  // Lumpur belongs to hour 0.
  const isOfHour =
    subject.period === 'Today'
      ? sql`extract(hour from hd_sys_add_date at time zone 'UTC') = ${input.hour}`
      : raw('true')
  const offset = input.offset ?? 0
  // The page is cut before the joins, so names are looked up for its rows alone. Joins promise no
  // order, hence the second sorting. The condition on 'AR' keeps purchases from showing a debtor,
  // since their hd_customer numbers a creditor.
  const data = await db.rows<ReportedDocument>(sql`
    select hd_refno as document, hd_trandate, dbtr_name1, ${nameApart('Debtor')} as customer,
      ${nameApart('Debtor', 'hd_name1')} as hd_name1, gross as hd_amount, nett as nett_sales,
      st_name1, srce_name1, slmn_name1,
      hd_transno as inv_link_transno, hd_type1 as inv_link_type1, hd_type2 as inv_link_type2,
      dbtr_code, hd_refno as lg_refno1, slmn_code || ' : ' || slmn_name1 as slmn_display
    from (
      select * from (${documents}) documents where ${isOfHour}
      order by hd_trandate desc, hd_doc desc, hd_transno desc limit ${input.limit ?? null} offset ${offset}) page
    left join debtormst on dbtr_no = hd_customer and hd_type1 = 'AR'
    left join salemanmst on slmn_no = hd_salesman
    left join storemst on st_no = hd_store
    left join sourcemst on srce_no = hd_source
    order by hd_trandate desc, hd_transno desc`)
  // A first page that isn't full tells the count by itself.
  if (!offset && data.length < (input.limit ?? Infinity)) return { today, data, count: data.length }
  // Needed for a page further on, even an empty one, and for a full first page: of 3 documents,
  // limit 2 and offset 1 give 2 rows and a count of 3.
  const total = await db.row<{ count: number }>(
    sql`select count(*) as count from (${documents}) documents where ${isOfHour}`,
  )
  return { today, data, count: total!.count }
}

/** Key of a document, and the page of its lines. */
export interface AskedDocument {
  inv_link_transno: number
  inv_link_type1: string
  inv_link_type2: string
  limit?: number | null
  offset?: number | null
}

/** Lines of an order or a bill with their sums, and the amounts of its header. */
export async function readDocument({ db }: Call, kind: DocumentKind, input: AskedDocument): Promise<OrderReply> {
  const { inv_link_transno: number, inv_link_type1: side, inv_link_type2: type } = input
  const isLine = sql`dt_transno = ${number} and dt_type1 = ${side} and dt_type2 = ${type}`
  // Limit and offset bind the lines alone. Count and quantity are taken over the whole document
  // and don't change from page to page.
  const [header, lines, sums] = await Promise.all([
    db.row<Omit<OrderReply, 'data'> & { nett_sales: number }>(sql`
      select hd_vat_amt, hd_xtax, hd_round, hd_amount, ${documentAmounts.nett} as nett_sales
      from ${name(kind.header.table)}
      where hd_doc = ${kind.doc} and hd_transno = ${number} and hd_type1 = ${side} and hd_type2 = ${type}`),
    db.rows<OrderReply['data']['rows'][number]>(sql`
      select dt_desc, dt_qty, dt_price from ${name(kind.lines.table)} where ${isLine}
      order by dt_transeqno limit ${input.limit ?? null} offset ${input.offset ?? 0}`),
    db.row<{ count: number; total_qty: number }>(sql`
      select count(*) as count, coalesce(sum(dt_qty), 0) as total_qty
      from ${name(kind.lines.table)} where ${isLine}`),
  ])
  // The sums need no such check: an aggregate without grouping returns a row even where there are
  // no lines.
  if (!header) throw notFound()
  const { nett_sales, ...amounts } = header
  return { ...amounts, data: { rows: lines, count: sums!.count, aggr: { total_qty: sums!.total_qty, nett_sales } } }
}
