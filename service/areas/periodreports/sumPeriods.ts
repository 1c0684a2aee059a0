import type { FiguresReply, ReportSubject } from '../../../common/actions/periodreports/periodReports.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call } from '../../core/call.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import type { DocumentKind } from '../sales/documentKinds.ts'
import { type Amounts, documentAmounts, lineAmounts, selectDocuments } from './documents.ts'
import { describeMembers } from './describeMembers.ts'
import { describePeriods } from './describePeriod.ts'
import { conditionsOf, membersOf, type ReportInput, type Span } from './reportInput.ts'
import { spanOf } from './reportSpan.ts'

interface Found {
  start: string
  hour?: string
  nett_sales: number
  gross_sales: number
  qty: number | null
  /** Of all periods found, not only those of the page. */
  count: number
  all_nett: number
  all_gross: number
  all_qty: number | null
}

/**
 * The figures of a report: a row for each hour of today, day of a week, week, month or year in which there are
 * documents.
 */
export async function sumPeriods(
  call: Call,
  subject: ReportSubject,
  kind: DocumentKind,
  input: ReportInput,
): Promise<FiguresReply> {
  const { timeZone } = call.session.company
  const today = todayIn(timeZone)
  const span = spanOf(subject, input, today)
  const periods =
    subject.period === 'Today' ? sumHours(kind, input, span, timeZone) : sumDays(subject, kind, input, span)
  // The latest weeks and years stand first: a screen or page holds only some of them.
  const isLongList = subject.level === 'figures' && ['Weekly', 'Yearly'].includes(subject.period)
  const direction = input.orderDirection ?? (isLongList ? 'DESC' : 'ASC')
  const way = raw(direction.toUpperCase() === 'DESC' ? 'desc' : 'asc')
  // Hours, weeks and months are sorted by time, whatever their names are.
  const order = ['nett_sales', 'gross_sales', 'qty'].includes(input.orderColumn ?? '')
    ? name(input.orderColumn!)
    : raw('start')
  const [rows, keys] = await Promise.all([
    call.db.rows<Found>(sql`
      select *, count(*) over () as count, sum(nett_sales) over () as all_nett,
        sum(gross_sales) over () as all_gross, sum(qty) over () as all_qty
      from (${periods}) periods
      order by ${order} ${way}, start limit ${input.limit ?? null} offset ${input.offset ?? 0}`),
    describeMembers(call, input),
  ])
  const [first] = rows
  const describe = describePeriods(subject, call.language)
  return {
    today,
    data: {
      rows: rows.map(({ start, hour, nett_sales, gross_sales, qty }) => ({
        ...describe(start, hour),
        ...keys,
        nett_sales,
        gross_sales,
        ...(qty !== null && { qty }),
      })),
      count: first?.count ?? 0,
      aggr: {
        nett_sales: first?.all_nett ?? 0,
        gross_sales: first?.all_gross ?? 0,
        ...(input.prdt_no && { qty: first?.all_qty ?? 0 }),
      },
    },
  }
}

/** By the hour in which a document was saved. The row's start is that hour at the company's place. */
const sumHours = (kind: DocumentKind, input: ReportInput, span: Span, timeZone: string): Sql => sql`
  select to_char(hd_sys_add_date at time zone 'UTC', 'HH24') as hour,
    min(to_char(date_trunc('hour', hd_sys_add_date, 'UTC') at time zone ${timeZone}, 'HH24')) as start,
    sum(gross) as gross_sales, sum(nett) as nett_sales, sum(qty) as qty
  from (${selectDocuments(kind, input, span)}) documents group by 1`

const steps = { weekdays: 'day', Weekly: 'week', Monthly: 'month', Yearly: 'year' } as const

/**
 * Sums whole days: from lines with a product, from documents with a customer, else from what the database keeps of each
 * day.
 */
function sumDays({ level, period }: ReportSubject, kind: DocumentKind, input: ReportInput, span: Span): Sql {
  const step = raw(steps[level === 'weekdays' ? level : (period as keyof typeof steps)])
  const sum = (table: string, prefix: 'hd_' | 'dt_', isThese: Sql, { gross, nett, quantity }: Amounts) => sql`
    select date_trunc('${step}', ${name(`${prefix}trandate`)}::timestamp)::date as start, null as hour,
      sum(${gross}) as gross_sales, sum(${nett}) as nett_sales, sum(${quantity}) as qty
    from ${name(table)} where ${allOf([isThese, ...conditionsOf(prefix, input, span)])} group by 1`
  if (input.prdt_no !== undefined)
    return sum(kind.lines.table, 'dt_', sql`dt_prdcode = ${input.prdt_no} and dt_type1 = ${kind.side}`, lineAmounts)
  const hasCustomer = membersOf(input).some(([column]) => column === 'customer')
  if (hasCustomer) return sum(kind.header.table, 'hd_', sql`hd_doc = ${kind.doc}`, documentAmounts)
  // A day keeps its row when its last document moves away.
  return sum('document_days', 'hd_', sql`hd_doc = ${kind.doc} and documents > 0`, documentAmounts)
}
