import { someOf } from '../../../common/rules/someOf.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { Composed } from './composeDocument.ts'

/** By so many of its latest lines a product is one that is taken back. */
const latest = 10

/**
 * Asks before an invoice begins to charge for what customers nearly always give back, such as their old batteries: its
 * minus is typed each time, and may be forgotten. What the `stored` one has charged for is meant.
 */
export async function demandSold(call: Call, lines: Composed['lines'], stored: Composed['lines'] = []): Promise<void> {
  const known = new Set(productsSold(stored))
  const charged = productsSold(lines).filter((product) => !known.has(product))
  if (!call.answers || !charged.length) return
  const returned = await call.db.rows<{ name: string }>(sql`
    select prdt_name1 as name from productmst
    where prdt_no = any(${charged}) and (
      select count(*) filter (where dt_amount < 0) > greatest(2, 4 * count(*) filter (where dt_amount >= 0)) from (
        select dt_amount from bill_detail where dt_prdcode = prdt_no and dt_type1 = 'AR' and dt_qty > 0
        order by dt_trandate desc limit ${latest}) last)
    order by prdt_no`)
  const goods = someOf(returned.map(({ name }) => name)).join(', ')
  if (goods) demandYes(call, 'isSold', isTakenBack, { goods })
}

const productsSold = (lines: Composed['lines']) =>
  lines.flatMap(({ dt_prdcode, dt_amount }) => (dt_prdcode && dt_amount > 0 ? dt_prdcode : []))

const isTakenBack = 'Otherwise taken back: {{goods}}. Charge for it?'
