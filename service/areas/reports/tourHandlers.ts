import type { ReportTourSales, TourRow } from '../../../common/actions/reports/tourReports.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { lookUp } from '../periodreports/codeLookUps.ts'

interface Asked {
  datefrom?: string
  dateto?: string
  agency?: number
  outlet?: number
  tourguide?: number
  sticker?: string
}

/** Number of the agency, outlet or guide of bills without one; 0 asks for all. */
const nobody = -1

/** Answers a level: the bills of the groups asked for, a row for each value of `by` in that order, with `sums`. */
const sumBy =
  (by: string, sums: string) =>
  async ({ db }: Call, { datefrom, dateto = datefrom, agency, outlet, tourguide, sticker }: Asked) => {
    if (dateto! < datefrom!) throw badRequest('The end can not lie before the start.', ['dateto'])
    const chosen = Object.entries({
      tour_agent_no: agency,
      hd_store: outlet,
      tour_guide_no: tourguide,
      tour_sticker: sticker,
    })
    const conditions = chosen.flatMap(([column, value]) => {
      if (!value) return []
      return [value === nobody ? sql`${raw(column)} is null` : sql`${raw(column)} = ${value}`]
    })
    const data = await db.rows<TourRow>(sql`
      select ${raw(by)}, ${raw(sums)} from (
        select hd_trandate as transdate, agnt_name1 as agency, coalesce(agnt_no, ${nobody}) as agnt_no,
          tg_name1 as tourguide, coalesce(tg_no, ${nobody}) as tourguide_no,
          st_name1 as outlet, coalesce(st_no, ${nobody}) as store_no,
          tour_id, tour_sticker as sticker, tour_code as tourcode, cnty_name1 as country, tour_pax as pax,
          hd_refno as bill, hd_type2, hd_amount
        from tour_registration join tour_sales_mapping using (tour_id)
        join bill_header using (hd_transno, hd_type1, hd_type2)
        left join agentmst on agnt_no = tour_agent_no left join tour_guidemst on tg_no = tour_guide_no
        left join storemst on st_no = hd_store left join countrymst on cnty_no = tour_country
        where hd_doc = 'AR-BIL' and hd_active = 1 and tour_sys_delete_flag = 0
          and hd_trandate between ${datefrom} and ${dateto} and ${allOf(conditions)}) bills
      group by ${raw(by)} order by ${raw(by)}`)
    return { data }
  }

const [agencies, outlets, guides] = ['agency, agnt_no', 'outlet, store_no', 'tourguide, tourguide_no']
const sales = 'sum(hd_amount) as sales'
const byAgency = sumBy(`transdate, ${agencies}, ${guides}`, 'sum(hd_amount) as totalsales')
const byOutlet = sumBy(`transdate, ${outlets}, ${guides}`, 'sum(hd_amount) as totalsales')
// Another day's group may have worn the same sticker, and still bring something back.
const groups = sumBy(`sticker, ${outlets}, tour_id, tourcode, country, pax`, `${sales}, count(*) as billnum`)
const visits = sumBy(`transdate, sticker, ${outlets}, ${agencies}, ${guides}`, sales)
// Each type numbers its own bills, so two may have one reference.
const bills = sumBy('bill, hd_type2', sales)

export const tourHandlers: Handlers<typeof ReportTourSales> = {
  getTourAgencySales: byAgency,
  getTourAgencySalesDetailHD: byAgency,
  getTourAgencySalesDetailDT: groups,
  getTourAgencySalesTransactionHD: visits,
  getTourAgencySalesTransactionDT: bills,
  getTourGuideSales: byOutlet,
  getTourGuideSalesDetailHD: byOutlet,
  getTourGuideSalesDetailDT: groups,
  getTourGuideSalesTransactionHD: visits,
  getTourGuideSalesTransactionDT: bills,
}

/** Answers the agencies or the guides to choose from. */
export function listChoices(entity: string, code: string) {
  const find = lookUp(entity, code, 'user_login_name')
  return async (call: Call, asked: Row) => ({
    ...(await find(call, asked)),
    today: todayIn(call.session.company.timeZone),
  })
}

const findStores = lookUp('Store', 'st_code')

/** The stores that are mapped to the user, or all if none is. This narrows his choices, not his rights. */
export async function listOutlets(call: Call, asked: Row) {
  const { db, session } = call
  const own = await db.rows<{ st_no: number; tg_no: number | null }>(sql`
    select st_no, min(mv_tg_no) as tg_no from mapping_value join storemst on st_no = mv_source_key1
    where mv_user_no = ${session.userNo} and mv_sys_delete_flag = 0 and st_sys_delete_flag = 0 group by 1`)
  const guides = new Map(own.map(({ st_no, tg_no }) => [st_no, tg_no]))
  const { data } = await findStores(call, asked, own.length ? [sql`st_no = any(${[...guides.keys()]})`] : [])
  return {
    data: data.map((row) => ({ ...row, tg_no: guides.get(row.st_no as number) ?? null })),
    today: todayIn(session.company.timeZone),
  }
}
