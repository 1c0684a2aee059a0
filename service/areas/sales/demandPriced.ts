import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { sql } from '../../database/sql.ts'
import type { Sale } from './prepareSale.ts'
import type { SentRow } from './sentDocument.ts'

/** What was free one time in four of these, as a delivery or a machine on loan, may be so again. */
const latest = 10

/**
 * Asks before an invoice gives away what has no price of its own and is charged for, such as fuel or repairs: its
 * amount is typed each time, and may be forgotten. What is marked as free is meant.
 */
export async function demandPriced(call: Call, { lines }: Sale, rows: readonly SentRow[]): Promise<void> {
  const isUnpriced = (line: Sale['lines'][number], at: number) =>
    line.dt_qty > 0 &&
    ![line.dt_price, line.dt_rec_price, line.dt_price_net, line.dt_percent, rows[at]!.foc].some(Boolean)
  const unpriced = lines.flatMap((line, at) => (line.dt_prdcode && isUnpriced(line, at) ? line.dt_prdcode : []))
  if (!unpriced.length) return
  const charged = await call.db.rows<{ name: string }>(sql`
    select prdt_name1 as name from productmst
    where prdt_no = any(${unpriced}) and (
      select count(*) > 4 * count(*) filter (where dt_amount = 0) from (
        select dt_amount from bill_detail where dt_prdcode = prdt_no and dt_type1 = 'AR' and dt_qty > 0
        order by dt_trandate desc limit ${latest}) sold)
    order by prdt_no`)
  const goods = someOf(charged.map(({ name }) => name)).join(', ')
  if (goods) demandYes(call, 'isGivenAway', hasNoPrice, { goods })
}

const hasNoPrice = 'Without a price: {{goods}}. Save it free of charge?'
