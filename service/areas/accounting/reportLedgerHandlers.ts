/*
 * Serves the aging chart of a debtor or creditor and the documents behind it. `summarise` adds a
 * party's open items up into monthly buckets and labels them; `listMonth` takes a month as such a
 * label names it and finds the same bucket again, so both must count months with `monthOf`.
 * `listToKnockOff` offers what a receipt can settle. The last two differ only in the items they
 * select and in paging; `listDocuments` turns either selection into the reply.
 */
import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import type { AgingMonthReply, ReportLedger } from '../../../common/actions/accounting/reportLedger.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { keyFieldOf } from '../../../common/rules/knockOff.ts'
import { badRequest, notFound } from '../../core/appError.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { columnTypes } from '../../database/columnTypes.ts'
import { join, name, raw, type Sql, sql } from '../../database/sql.ts'
import { wholeNumber } from '../../entities/read.ts'
import { demand, demandFields } from '../../entities/rights.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import { referenceOf } from '../ledger/referenceOf.ts'
import { lastBucket, monthOf, selectOpenOn, selectToKnockOff } from './openItems.ts'
import { descriptionOf, salesmanOf, termOf } from './shownTexts.ts'

/**
 * Without the party's field, whose name differs between the ledgers, both searches have the same
 * input.
 */
type Summary = Omit<ActionInput<typeof ReportLedger.search>, 'debtor'>
/**
 * Taken from the creditor's action, since the debtor's also carries the fields for knocking off.
 */
type Month = Omit<ActionInput<typeof ReportLedger.getRowCreditor>, 'creditor'>

export const reportLedgerHandlers: Handlers<typeof ReportLedger> = {
  search: (call, asked) => summarise(call, 'AR', asked.debtor, asked),
  searchCreditor: (call, asked) => summarise(call, 'AP', asked.creditor, asked),
  getRow(call, asked) {
    // One action serves two screens, so the right that it needs depends on which of them asks:
    // entering receipts or reading the aging.
    demand(call.session.rights.has(asked.knockOff ? accountingRoutes.receipt : accountingRoutes.Debtor.aging))
    return asked.knockOff ? listToKnockOff(call, asked.debtor, asked.ra_no) : listMonth(call, 'AR', asked.debtor, asked)
  },
  getRowCreditor: (call, asked) => listMonth(call, 'AP', asked.creditor, asked),
}

/**
 * The company's day, not the server's: near midnight the two can differ.
 */
const todayOf = ({ session }: Call) => todayIn(session.company.timeZone)

/**
 * One query yields the party's own data, the sum of each bucket and the total. The labels are
 * worked out afterwards from the same `day`, so that bar n and label n mean the same month.
 */
async function summarise(call: Call, ledger: PartyLedger, party: number, asked: Summary) {
  const { parties, column } = partyLedgers[ledger]
  const day = asked.to_date
  const modes = { byDocumentDate: Boolean(asked.use_document_date), byDueDate: Boolean(asked.target_due) }
  const open = selectOpenOn({ ledger, party, day, today: todayOf(call), ...modes })
  // 0 is the month of `day` itself, up to `lastBucket`, thus seven bars.
  const buckets = Array.from({ length: lastBucket + 1 }, (_, bucket) => bucket)
  // A column's alias can't be a parameter, so `raw` writes the loop's number into the text.
  const sums = buckets.map((bucket) =>
    raw(`coalesce(sum(total) filter (where bucket = ${bucket}), 0) as month${bucket}`),
  )
  // Empty lines become null, which concat_ws skips; otherwise they would leave commas with nothing
  // between them.
  const address = join([1, 2, 3, 4].map((line) => sql`nullif(${column(`address${line}`)}, '')`))
  // The sums have no group by, so they are one row of zeros even for a party with nothing open.
  // The join with that row therefore doesn't lose such a party.
  const found = await call.db.row(sql`
    select sums.*, ${join(['code', 'name1', 'off_tel'].map(column))},
      concat_ws(', ', ${address}) as ${column('address')},
      coalesce(${column('limit')}, 0) as ${column('limit')}, ${termOf(column('term'))} as term_code,
      ${salesmanOf(column('salesman_no'))} as slmn_display,
      (select coalesce(sum(hd_amount), 0) from bill_header where hd_customer = ${party} and hd_type1 = ${ledger}
        and hd_active = 0 and hd_idocstat_code = 'New') as unpost_amount
    from ${parties}, (select ${join(sums)}, coalesce(sum(total), 0) as total from (${open}) open) sums
    where ${column('no')} = ${party}`)
  // For the same reason no row can only mean that the party doesn't exist, not that it owes
  // nothing.
  if (!found) throw notFound()

  // The unposted amount goes into a second element of the reply, apart from the summary.
  const { unpost_amount, ...summary } = found
  // The calendar is fixed because some languages, such as Thai, would otherwise count years by
  // another one. UTC has to match `Date.UTC` below: in a zone west of it the first of a month
  // would still show the month before.
  const names = new Intl.DateTimeFormat(`${call.language}-u-ca-gregory`, {
    month: 'short',
    year: 'numeric',
    timeZone: 'UTC',
  })
  for (const bucket of buckets) {
    // For 2027-03-15 and bucket 2, `monthOf` gives 24326; less 2 that is 24324, which is year 2027
    // and month 0, January.
    const [year, month] = [Math.floor((monthOf(day) - bucket) / 12), (monthOf(day) - bucket) % 12]
    summary[`lable_m${bucket}`] = names.format(Date.UTC(year, month))
    // Here months count from 1, as `readDay` expects them when the chart's month comes back.
    summary[`req_m${bucket}`] = `${year}/${month + 1}`
  }
  // The cast turns type checks off for this reply, so its shape has to be kept in step with the
  // action by hand.
  return { data: [{ ...summary, to_date: day.replaceAll('-', '/') }, { unpost_amount }] } as never
}

/** The documents behind one bar; without dates all that is open today. */
function listMonth(call: Call, ledger: PartyLedger, party: number, asked: Month) {
  const today = todayOf(call)
  const day = readDay(asked.year, asked.month, asked.day) ?? today
  // Only the month matters, so the first stands for its day.
  const month = readDay(asked.chart_year, asked.chart_month, '1')
  // Flags come as text, in which 'false' and 'undefined' would be truthy.
  const isOn = (flag: string) => flag === '1' || flag === 'true'
  const modes = { byDocumentDate: isOn(asked.use_document_date), byDueDate: isOn(asked.target_due) }
  const open = selectOpenOn({ ledger, party, day, today, ...modes })
  // A bar for 2027-01 in an aging of 2027-03-15 is 24326 - 24324 = bucket 2. The oldest bar also
  // brings what is older than its month.
  const isInBar = month ? sql`bucket = ${monthOf(day) - monthOf(month)}` : sql`true`
  const order = asked.orderColumn ?? (modes.byDocumentDate ? 'lg_transdate' : 'lg_sysdate')
  // The column goes into the statement as a name, not as a parameter, so it must be one of the
  // reply's columns listed here.
  demandFields([order], ['lg_refno1', 'lg_transdate', 'lg_sysdate', 'slmn_display', 'total', 'pdc_amount', 'duedate'])
  // Whatever isn't DESC sorts ascending, also when no direction is given.
  const way = raw(asked.orderDirection?.toUpperCase() === 'DESC' ? 'desc' : 'asc')
  // `no` makes the order unambiguous, so that a document can't appear on two pages. Documents
  // without the sorted value, such as a due date, come last either way.
  const page = sql`order by ${name(order)} ${way} nulls last, no ${way}
    limit ${wholeNumber(asked.limit, 'limit') ?? 10} offset ${wholeNumber(asked.offset, 'offset') ?? 0}`
  // `listDocuments` reads is_held, which only the selection for knocking off provides by itself.
  return listDocuments(call, ledger, sql`select *, false as is_held from (${open}) open where ${isInBar}`, page)
}

/**
 * Without a receipt 0 is looked for; as long as none has that number, nothing is held and just the
 * open items are listed. They come unpaged.
 */
async function listToKnockOff(call: Call, debtor: number, receipt?: number | null) {
  const reply = await listDocuments(call, 'AR', selectToKnockOff(debtor, receipt ?? 0), sql`order by lg_transdate, no`)
  // Credits have totals below 0 but are shown without their sign. This has to follow
  // `listDocuments`, which builds keyField from the signed total; `aggr` and `charts` keep the
  // sign.
  for (const row of reply.data.rows) row.total = Math.abs(row.total)
  return reply
}

/**
 * Count, sums and chart cover all documents of `open`, while `rows` holds just the page. `page`
 * may name only output columns of the inner select, such as lg_transdate or no.
 */
async function listDocuments(call: Call, ledger: PartyLedger, open: Sql, page: Sql): Promise<AgingMonthReply> {
  const { parties, column } = partyLedgers[ledger]
  // An aggregate without group by gives one row even for no documents, and the coalesces turn its
  // nulls into 0 and empty arrays.
  const data = (await call.db.row<AgingMonthReply['data']>(sql`with documents as materialized (${open})
    select count(*) as count,
      json_build_object('total', coalesce(sum(total), 0), 'pdc_amount', coalesce(sum(pdc_amount), 0)) as aggr,
      coalesce(json_agg(json_build_object('lg_refno1', ${referenceOf(ledger)}, 'total', total)
        order by apar_transdate, "APAR_TRANSNO"), '[]') as charts,
      (select coalesce(json_agg(page), '[]') from (
        select "APAR_TRANSNO" as no, ${referenceOf(ledger)} as lg_refno1, apar_transdate as lg_transdate,
          ${descriptionOf(ledger)} as apar_desc1, apar_sysdate as lg_sysdate, apar_duedate as duedate,
          apar_duedate - ${todayOf(call)}::date as days_left, total, pdc_amount,
          ${termOf(sql`apar_term`)} as term_code, ${salesmanOf(sql`apar_salesman`)} as slmn_display,
          is_held::integer::text as lg_userdefine7, 1 as lg_active, inv_link_transno, inv_link_type1, inv_link_type2,
          ${column('code')}, ${column('name1')}
        from documents join ${parties} on ${column('no')} = apar_dbcr_no ${page}) page) as rows
    from documents`))!
  // Must see the total as the database gave it, before a caller changes its sign.
  for (const row of data.rows) row.keyField = keyFieldOf((row as Row & typeof row).no as number, row.total)
  return { data }
}

/** A day of an address; nothing when it isn't given, 400 when there is no such day. */
function readDay(year: string, month: string, day: string): string | undefined {
  // A value left out of an address arrives as the text 'undefined'. If just one of the two is
  // missing, the parse below refuses it.
  if (year === 'undefined' && month === 'undefined') return undefined
  // Pads '2027', '3', '1' to 2027-03-01.
  const read = columnTypes.date.parse([year, month.padStart(2, '0'), day.padStart(2, '0')].join('-'), { type: 'date' })
  if (!read) throw badRequest('{{fields}} has a value that can not be stored.', ['year', 'month', 'day'])
  return read as string
}
