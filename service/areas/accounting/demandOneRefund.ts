import { addDays } from '../../../common/rules/businessDays.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { Chart } from '../ledger/readChart.ts'
import type { CashEntry } from './composeCashEntry.ts'
import { entryText } from './shownTexts.ts'

/** Days within which money that was paid back may still be open, or be entered again. */
const watched = 27

/**
 * Asks before a receipt pays out what the cash book has paid back already: whoever pays a customer at the counter may have
 * entered it there, before his claim or while he still owed for others, and his account still has this money. An entry that
 * was taken back by one with a minus counts no more, nor does one about which somebody was asked: equal refunds are many.
 */
export async function demandOtherRefund(call: Call, { standard }: Chart, amount: number, day: string): Promise<void> {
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

/**
 * Asks before the cash book pays a customer back what a receipt has paid already, as the drawer's slip or a note of it may be
 * completed later, or what only a receipt can pay. His claim has counted the return: it would count twice, and his credit
 * would be paid out again, or pay his next invoice. Somebody has money on account in most firms, so only as much as his
 * credit, or as one of several who share a debtor has to get, tells.
 */
export async function demandOtherPayout(call: Call, { standard }: Chart, typed: CashEntry['typed']): Promise<void> {
  const { hd_expenses_acc, hd_amount, hd_transdate: day } = typed
  if (!call.answers || hd_expenses_acc !== standard.salesReturns || hd_amount <= 0) return
  const paid = await call.db.rows<{ told: string }>(sql`
    select ${entryText(sql`ra_post_ref`, sql`ra_receipt_date`, sql`ra_description`)} as told
    from middle_receipt_ack where ra_receipt_amount = ${-hd_amount} and ra_status <> 9
      and ra_receipt_date between ${addDays(day, -watched)} and ${addDays(day, watched)} order by ra_no desc`)
  const known = someOf(paid.map(({ told }) => told)).join(', ')
  if (known) demandYes(call, 'isOtherPayout', isPaidBack, { known })
  const credited = await call.db.row(sql`
    select from debtormst where dbtr_balance = ${-hd_amount}
    union all
    select from debtor_detail where apar_balance = ${-hd_amount} and apar_balance <> 0 and "APAR_TYPE2" = 'CDN'
    limit 1`)
  if (credited) demandYes(call, 'isOtherRefund', hasToGet, {})
}

const isPaidBack = 'A receipt has paid the same amount back: {{known}}. Is this other money?'
const hasToGet =
  'A debtor has as much credit, which only a receipt with a minus before its amount pays out. Is this other money?'
