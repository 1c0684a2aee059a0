import { beginningOf, type PeriodReport } from '../../../common/routes/periodReports.ts'
import { firstOfMonth, todayIn } from '../../../common/rules/businessDays.ts'
import type { Company } from '../../core/call.ts'
import type { Language } from '../../core/mailTexts.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type Bar, drawBars } from './drawBars.ts'

interface Graph {
  /** The report whose figures it shows. */
  report: Pick<PeriodReport, 'kind' | 'group' | 'period'>
  title: Readonly<Record<Language, string>>
  /** Its bars on a day of the company; months are labelled by their first day. */
  query: (today: string) => Sql
}

/** What the reports count of each day. */
const days = (doc: string) => sql`document_days where hd_doc = ${doc} and hd_active = 1 and documents > 0`

const byMonth = (doc: string) => (today: string) => {
  const [first, last] = [firstOfMonth(today, -11), firstOfMonth(today)]
  return sql`
    select to_char(month, 'YYYY-MM-DD') as label, month = ${last}::timestamp as is_current, coalesce(value, 0) as value
    from generate_series(${first}::timestamp, ${last}::timestamp, interval '1 month') month
    left join (select date_trunc('month', hd_trandate::timestamp) as month, sum(hd_amount) as value
      from ${days(doc)} and hd_trandate >= ${first} group by 1) sums using (month)
    order by month`
}

/** The graphs that the service itself draws, for each company without a report server of its own. */
const graphs: Readonly<Record<number, Graph>> = {
  1: {
    report: { kind: 'Sales', group: 'Company', period: 'Monthly' },
    title: { en: 'Sales of 12 months', th: 'ยอดขาย 12 เดือน', zh: '近 12 个月销售额' },
    query: byMonth('AR-BIL'),
  },
  2: {
    report: { kind: 'Order', group: 'Company', period: 'Monthly' },
    title: { en: 'Orders of 12 months', th: 'ใบสั่งขาย 12 เดือน', zh: '近 12 个月订单额' },
    query: byMonth('AR-ORD'),
  },
  3: {
    report: { kind: 'Sales', group: 'Store', period: 'Yearly' },
    title: { en: 'Sales by store this year', th: 'ยอดขายปีนี้ตามคลัง/สาขา', zh: '今年各仓库/门店销售额' },
    // More stores than these have no room beside each other.
    query: (today) => sql`
      select * from (
        select st_code as label, false as is_current, coalesce(sum(hd_amount), 0) as value
        from storemst left join (select hd_store, hd_amount from ${days('AR-BIL')}
          and hd_trandate >= ${`${today.slice(0, 4)}-01-01`}) sold on hd_store = st_no
        group by st_no having st_sys_delete_flag = 0 or sum(hd_amount) <> 0
        order by value desc, st_code limit 8) best
      order by label`,
  },
}

/** Numbers of those whose reports a user may read. */
export const readableGraphs = (rights: ReadonlyMap<string, unknown>): number[] =>
  Object.entries(graphs).flatMap(([number, { report }]) => (rights.has(beginningOf(report)) ? Number(number) : []))

/** Draws a graph as an SVG picture; nothing for an unknown number. */
export async function drawGraph(
  db: Db,
  company: Company,
  number: number,
  language: Language,
): Promise<string | undefined> {
  const graph = graphs[number]
  if (!graph) return undefined
  const { title, query } = graph
  const bars = await db.rows<Bar>(query(todayIn(company.timeZone)))
  const month = new Intl.DateTimeFormat(language, { month: 'narrow', timeZone: 'UTC' })
  for (const bar of bars) if (/^\d{4}-\d\d-01$/.test(bar.label)) bar.label = month.format(new Date(bar.label))
  return drawBars(title[language], bars, language)
}
