/*
 * Turns a period into a handler that ranks products by what they sold in it. The handler fixes
 * today's date in the company's time zone, derives the span from it, and joins two sets of rows:
 * sales, from bill lines or from yearly totals, and returns, as negative amounts. One sum per
 * product over both gives the net figures, which are ranked, cut to the top, and only then named
 * and paged.
 */
import { mostTopSellers, type TopSeller, wholeCompany } from '../../../common/actions/reports/productReports.ts'
import type { Period } from '../../../common/routes/periodReports.ts'
import { addDays, firstOfMonth, mondayOf, todayIn, weekOf } from '../../../common/rules/businessDays.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { goodsReturned } from '../accounting/composeClaim.ts'
import { lineAmounts } from '../periodreports/documents.ts'
import { type Paging, pageOf } from '../periodreports/pageOf.ts'
import { conditionsOf, type Span } from '../periodreports/reportInput.ts'

/**
 * Each span runs from its first day up to, but not including, the day in second place, as the `<`
 * on `cm_date` needs.
 */
const spans: Readonly<Record<Period, (today: string) => Span>> = {
  Today: (today) => [today, addDays(today, 1)],
  Weekly: (today) => [mondayOf(weekOf(today)), addDays(mondayOf(weekOf(today)), 7)],
  Monthly: (today) => [firstOfMonth(today), firstOfMonth(today, 1)],
  // For a today of 2024-05-17 this gives 2024-01-01 and 2025-01-01.
  Yearly: (today) => [`${today.slice(0, 4)}-01-01`, `${Number(today.slice(0, 4)) + 1}-01-01`],
}

/**
 * Answers the hundred products that a store, or the company, has sold best in the current period, less what came back in
 * it.
 */
export const topSellersOf =
  (period: Period) =>
  async ({ db, session }: Call, { st_no, view_by, ...page }: Paging & { st_no: number; view_by: number }) => {
    // 0 ranks by quantity and 1 by net amount; any other number finds nothing and is refused. The
    // name goes into the SQL as raw text, so it must come from this list.
    const measure = ['qty_sales', 'nett_sales'][view_by]
    if (!measure) throw badRequest('Top sellers go by quantity or by amount.', ['view_by'])
    const today = todayIn(session.company.timeZone)
    // The yearly totals are read without regard to store, so one store's year is summed from its
    // bill lines.
    const sold =
      period === 'Yearly' && st_no === wholeCompany ? selectYear(today) : sumLines(st_no, spans[period](today))
    // The product number settles ties, so that equal sellers keep one order from page to page.
    const best = raw(`${measure} desc, prdt_no`)
    // With 10 sold and 3 returned a product ranks with 7. The limit stands inside, so paging moves
    // only within the top sellers.
    const data = await db.rows<TopSeller>(sql`
      select prdt_no, ${nameApart('Product')} as dt_desc, qty_sales, nett_sales from (
        select prdt_no, sum(qty_sales) as qty_sales, round(sum(nett_sales), 2) as nett_sales
        from (${sold} union all ${selectReturned(st_no, spans[period](today))}) moved
        group by 1 order by ${best} limit ${mostTopSellers}) sold
      join productmst using (prdt_no) ${pageOf(page, ['dt_desc', 'qty_sales', 'nett_sales'], best)}`)
    return { today, data }
  }

/** A product keeps its row when its last line moves away, and lines without a product have that of 0. */
const selectYear = (today: string): Sql => sql`
  select dt_prdcode as prdt_no, dt_sold as qty_sales, dt_nett as nett_sales from product_years
  where dt_year = ${Number(today.slice(0, 4))} and dt_type1 = 'AR' and dt_active = 1 and dt_prdcode > 0
    and documents > 0`

/** What was claimed as returned, at the net price at which reports count its sale. */
const selectReturned = (st_no: number, [from, before]: Span): Sql => sql`
  select cm_product_no, -cm_qty, -coalesce(cm_qty * price, lg_debit - lg_credit)
  from middle_claim_memo join ledger_detail on lg_transno = cm_posting and lg_transeqno = 2
    left join merc_movement on move_posting = cm_posting
    left join lateral (
      select sum(${lineAmounts.nett}) / sum(dt_qty) as price from bill_detail
      where (dt_transno, dt_type1, dt_type2, dt_prdcode) = (cm_bill_no, 'AR', cm_bill_type, cm_product_no)
        and dt_amount >= 0
      having sum(dt_qty) <> 0) bill on true
  where cm_type = ${goodsReturned} and cm_product_no is not null and cm_date >= ${from} and cm_date < ${before}
    and ${st_no === wholeCompany ? raw('true') : sql`move_store_no = ${st_no}`}`

function sumLines(st_no: number, span: Span): Sql {
  const conditions = [sql`dt_type1 = 'AR' and dt_prdcode is not null`, ...conditionsOf('dt_', {}, span)]
  // The store is looked up in the bill's header, by number and second type; the first type is
  // already fixed above.
  if (st_no !== wholeCompany)
    conditions.push(sql`(dt_transno, dt_type2) in (select hd_transno, hd_type2 from bill_header
      where hd_doc = 'AR-BIL' and ${allOf(conditionsOf('hd_', { st_no }, span))})`)
  // These names must stay: the union takes its column names from this first part, and the returns
  // bring none.
  return sql`select dt_prdcode as prdt_no, sum(${lineAmounts.quantity}) as qty_sales, sum(${lineAmounts.nett}) as nett_sales
    from bill_detail where ${allOf(conditions)} group by 1`
}
