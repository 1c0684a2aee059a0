import { type TopSeller, wholeCompany } from '../../../common/actions/reports/productReports.ts'
import type { Period } from '../../../common/routes/periodReports.ts'
import { addDays, firstOfMonth, mondayOf, todayIn, weekOf } from '../../../common/rules/businessDays.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { lineAmounts } from '../periodreports/documents.ts'
import { type Paging, pageOf } from '../periodreports/pageOf.ts'
import { conditionsOf, type Span } from '../periodreports/reportInput.ts'

const spans: Readonly<Record<Period, (today: string) => Span>> = {
  Today: (today) => [today, addDays(today, 1)],
  Weekly: (today) => [mondayOf(weekOf(today)), addDays(mondayOf(weekOf(today)), 7)],
  Monthly: (today) => [firstOfMonth(today), firstOfMonth(today, 1)],
  Yearly: (today) => [`${today.slice(0, 4)}-01-01`, `${Number(today.slice(0, 4)) + 1}-01-01`],
}

/** Answers the hundred products that a store, or the company, has sold best in the current period. */
export const topSellersOf =
  (period: Period) =>
  async ({ db, session }: Call, { st_no, view_by, ...page }: Paging & { st_no: number; view_by: number }) => {
    const measure = ['qty_sales', 'nett_sales'][view_by]
    if (!measure) throw badRequest('Top sellers go by quantity or by amount.', ['view_by'])
    const today = todayIn(session.company.timeZone)
    const span = spans[period](today)
    const conditions = [sql`dt_type1 = 'AR' and dt_prdcode is not null`, ...conditionsOf('dt_', {}, span)]
    if (st_no !== wholeCompany)
      conditions.push(sql`(dt_transno, dt_type2) in (select hd_transno, hd_type2 from bill_header
        where hd_doc = 'AR-BIL' and ${allOf(conditionsOf('hd_', { st_no }, span))})`)
    const best = raw(`${measure} desc, prdt_no`)
    const [, data] = await Promise.all([
      // A sum for every product of a year would otherwise go to the disk.
      db.run(sql`set local work_mem = '128MB'; set local jit = off`),
      db.rows<TopSeller>(sql`
        select prdt_no, prdt_name1 as dt_desc, qty_sales, nett_sales
        from (select dt_prdcode as prdt_no, sum(dt_qty) as qty_sales, sum(${lineAmounts.nett}) as nett_sales
          from bill_detail where ${allOf(conditions)} group by 1 order by ${best} limit 100) sold
        join productmst using (prdt_no) ${pageOf(page, ['dt_desc', 'qty_sales', 'nett_sales'], best)}`),
    ])
    return { today, data }
  }
