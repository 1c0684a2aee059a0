import { someOf } from '../../../common/rules/someOf.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { Composed } from './composeDocument.ts'

/** By so many of its latest lines a product is one that is taken back. */
const latest = 10

/**
 * Asks before an invoice charges for what customers nearly always give back, such as their old batteries: its minus is typed
 * each time, and may be forgotten. Whoever was charged for it before buys it, as a scrap dealer does.
 */
export async function demandSold(call: Call, { header, lines }: Composed): Promise<void> {
  const charged = lines.flatMap(({ dt_prdcode, dt_amount }) => (dt_prdcode && dt_amount > 0 ? dt_prdcode : []))
  if (!call.answers || !charged.length) return
  const returned = await call.db.rows<{ name: string }>(sql`
    with returned as materialized (
      select prdt_no, prdt_name1 from productmst
      where prdt_no = any(${charged}) and (
        select count(*) filter (where dt_amount < 0) > greatest(2, 4 * count(*) filter (where dt_amount >= 0)) from (
          select dt_amount from bill_detail where dt_prdcode = prdt_no and dt_type1 = 'AR' and dt_qty > 0
          order by dt_trandate desc limit ${latest}) last))
    select prdt_name1 as name from returned
    where not exists (
      select from bill_detail
      where dt_prdcode = prdt_no and dt_type1 = 'AR' and dt_customer = ${header.hd_customer} and dt_amount > 0)
    order by prdt_no`)
  const goods = someOf(returned.map(({ name }) => name)).join(', ')
  if (goods) demandYes(call, 'isSold', isTakenBack, { goods })
}

const isTakenBack = 'Otherwise taken back: {{goods}}. Charge for it?'
