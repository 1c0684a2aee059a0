import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import { type Records, storeRecords } from '../../entities/storeRecords.ts'

const records: Records = {
  Agentmst: rowsOf('agnt_code agnt_name1', [
    ['A01', 'Selat Holidays'],
    ['A02', 'Golden Lotus Travel'],
    ['A03', 'Andaman Coach Tours'],
    ['A04', 'Nusa Indah Wisata'],
  ]),
  Tourguidemst: rowsOf('tg_code tg_name1', [
    ['G01', 'Farid Hassan'],
    ['G02', 'Grace Pereira'],
    ['G03', 'Lim Shu Fen'],
    ['G04', 'Chen Jia Hao'],
    ['G05', 'Niran Saetang'],
    ['G06', 'Pimchanok Rattana'],
    ['G07', 'Dewi Lestari'],
    ['G08', 'Arjun Nair'],
  ]),
  MappingValue: [{ mv_source_key1: 'SRJ', mv_user_no: 'reader', mv_tg_no: 'G01' }],
}

/**
 * Lets tour groups have made some of the tills' bills. A group shops at one outlet, but for one a week that goes on to
 * a second; a few days see no group.
 */
export async function addTours(call: Call, today: string): Promise<void> {
  await storeRecords(call, [records])
  await call.db.run(sql`
    with bills as (
      select hd_transno, hd_type1, hd_type2, hd_trandate as day, hd_trandate - date '2020-01-01' as count,
        dense_rank() over (partition by hd_trandate order by hd_store) as outlet
      from bill_header where hd_doc = 'AR-BIL' and hd_type2 = 'POS'),
    rounds as (select min(day) as day from bills where outlet = 2 group by date_trunc('week', day)),
    visits as (
      select bills.*, case when outlet = 2 and rounds.day is not null then 1 else outlet end as place
      from bills left join rounds using (day)
      where outlet <= 2
        and (rounds.day is not null or day = ${today} or (count % 9 > 0 and (outlet = 1 or count % 2 = 0)))),
    groups as (
      select *, 1 + (count * 3 + place * 5) % 8 as guide, 'S' || 100 + (count * 2 + place) % 900 as sticker
      from (select distinct day, count, place from visits) days),
    tours as (
      insert into tour_registration
        (tour_sticker, tour_code, tour_date, tour_country, tour_pax, tour_agent_no, tour_guide_no)
      select sticker, agnt_code || '-' || to_char(day, 'YYMMDD'), day, cnty_no, 12 + (count * 7 + place * 11) % 29,
        agnt_no, tg_no
      from groups join tour_guidemst on tg_code = 'G0' || guide join agentmst on agnt_code = 'A0' || (guide + 1) / 2
      left join countrymst on cnty_code = (array['SG', 'CN', 'TH', 'ID'])[(guide + 1) / 2]
      order by day, place returning *)
    insert into tour_sales_mapping (tour_id, hd_transno, hd_type1, hd_type2)
    select tour_id, hd_transno, hd_type1, hd_type2 from visits join groups using (day, place)
    join tours on tour_date = day and tour_sticker = sticker`)
  await call.db.run(sql`analyze tour_registration, tour_sales_mapping`)
}
