import { addDays } from '../../../common/rules/businessDays.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { Chart } from '../ledger/readChart.ts'
import { entryText } from './shownTexts.ts'

/** Days after which a customer's account still has the money that the counter has paid back by the cash book. */
const watched = 27

/**
 * Whoever pays a customer back at the counter may have entered it in the cash book, before his claim or while he still owed
 * for others. His account then says that he has this money still to get, and it would be paid out again. An entry that was
 * taken back by one with a minus counts no more, nor does one about which somebody was asked: equal refunds are many.
 */
export async function demandOtherPayout(call: Call, { standard }: Chart, amount: number, day: string): Promise<void> {
  if (!call.answers || amount >= 0) return
  const paid = await call.db.rows<{ told: string }>(sql`
    select ${entryText(sql`hd_refno1`, sql`hd_transdate`, sql`hd_desc1`)} as told
    from (select *, sum(hd_amount) over () as left_over from middle_ledger_header
      where hd_type1 = 'GL' and hd_expenses_acc = ${standard.salesReturns} and abs(hd_amount) = ${-amount}
        and hd_transdate between ${addDays(day, -watched)} and ${day}
        and not exists (select from middle_receipt_ack
          where ra_receipt_amount = ${amount} and ra_status <> 9 and ra_sys_add_date > hd_sys_add_date)) paid
    where hd_amount > 0 and left_over > 0 order by hd_transno desc`)
  const known = someOf(paid.map(({ told }) => told)).join(', ')
  if (known) demandYes(call, 'isOtherPayout', isPaidOut, { known })
}

const isPaidOut = 'The cash book has paid the same amount back: {{known}}. Is this other money?'

/** The same where the receipt was there first: the drawer's slip, or a note of it, is completed in the cash book later. */
export async function demandOtherReceipt(call: Call, amount: number, day: string): Promise<void> {
  const paid = await call.db.rows<{ told: string }>(sql`
    select ${entryText(sql`ra_post_ref`, sql`ra_receipt_date`, sql`ra_description`)} as told
    from middle_receipt_ack where ra_receipt_amount = ${-amount} and ra_status <> 9
      and ra_receipt_date between ${addDays(day, -watched)} and ${addDays(day, watched)} order by ra_no desc`)
  const known = someOf(paid.map(({ told }) => told)).join(', ')
  if (known) demandYes(call, 'isOtherPayout', isPaidBack, { known })
}

const isPaidBack = 'A receipt has paid the same amount back: {{known}}. Is this other money?'
