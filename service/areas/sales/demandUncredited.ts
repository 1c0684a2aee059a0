import { exact } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { sql } from '../../database/sql.ts'
import type { Composed } from './composeDocument.ts'
import type { Kept } from './keepStored.ts'
import { selectCredits } from './selectCredits.ts'

/**
 * Asks before an invoice charges for fewer goods than before, or a new one takes some back, of which a claim has credited
 * some since its day, and before it falls by an amount that was credited since, as does a new one below 0. Whoever takes
 * them off because they came back, or because of a discount that was promised, and doesn't know of his colleague's claim,
 * would credit them twice.
 */
export async function demandUncredited(
  call: Call,
  old: Pick<Kept, 'hd_customer' | 'hd_trandate' | 'hd_amount' | 'lines'>,
  { header, lines }: Composed,
): Promise<void> {
  const { hd_customer, hd_trandate } = old
  const isOwn = header.hd_customer === hd_customer
  const [before, kept] = [sumSold(old.lines), sumSold(isOwn ? lines : [])]
  const products = new Set([...before.keys(), ...kept.keys()])
  const fewer = [...products].filter((product) => (kept.get(product) ?? 0) < (before.get(product) ?? 0))
  const lowered = exact(old.hd_amount)
    .minus(isOwn ? header.hd_amount : 0)
    .toNumber()
  if (!call.answers || !(fewer.length || lowered > 0)) return
  const credited = await call.db.rows<{ told: string }>(sql`
    select concat(trim_scale(sum(cm_qty)), ' × ', prdt_name1, ' (', max(hd_refno1), ')') as told
    from middle_claim_memo join productmst on prdt_no = cm_product_no join ledger_header on hd_transno = cm_posting
    where cm_debtor = ${hd_customer} and cm_product_no = any(${fewer}) and cm_date >= ${hd_trandate}
    group by prdt_no having sum(cm_qty) > 0
    union all
    select concat(${lowered.toFixed(2)}::text, ' (', max(reference), ')') from (${selectCredits(hd_customer)}) credits
    where abs(amount) = ${lowered}::numeric and day >= ${hd_trandate} having sum(amount) > 0
    order by 1`)
  const goods = someOf(credited.map(({ told }) => told)).join(', ')
  if (goods) demandYes(call, 'isFurther', isCredited, { goods })
}

/** What an invoice takes back itself, such as empties, it has not sold. */
const sumSold = (lines: Composed['lines']) =>
  sumQuantities(lines.map((line) => ({ ...line, dt_qty: line.dt_amount < 0 ? -Math.abs(line.dt_qty) : line.dt_qty })))

const isCredited = 'Already credited: {{goods}}. Take more off this invoice?'
