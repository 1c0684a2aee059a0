import { addDays } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { moneyText } from './shownTexts.ts'

/** Within a week the next payment of the same amount is seldom due. */
const longest = 6

/**
 * Asks before a debtor is credited on account with as much as a colleague's receipt of these days has brought. Both may
 * find the same transfer on the bank's list; where it pays an invoice, the second finds that paid. Who brings the same
 * each day is known to whoever enters it.
 */
export async function demandOtherMoney(call: Call, debtor: number, amount: number, day: string): Promise<void> {
  if (!call.answers) return
  const known = await call.db.row<{ reference: string; date: string; amount: string }>(sql`
    select ra_post_ref as reference, to_char(ra_receipt_date, 'DD/MM/YYYY') as date,
      ${moneyText(sql`ra_receipt_amount`)} as amount
    from middle_receipt_ack
    where ra_dbcr_no = ${debtor} and ra_receipt_amount = ${amount} and ra_status <> 9
      and ra_user <> ${call.session.userNo}
      and ra_receipt_date between ${addDays(day, -longest)} and ${day}
    order by ra_no desc limit 1`)
  if (known) demandYes(call, 'isOtherMoney', isReceived, known)
}

const isReceived =
  'Receipt {{reference}} of this debtor has the same amount: {{date}}, {{amount}}. Is this other money?'
