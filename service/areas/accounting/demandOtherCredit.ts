import { addDays } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { briefOf, moneyText } from './shownTexts.ts'

/** Days within which the same matter is taken up again, less than a week, and those that tell what comes time and again. */
const [soon, watched] = [6, 27]

/** What a new credit note for an amount says. */
interface Credit {
  debtor: number
  amount: number
  day: string
  remark: string
}

type Known = Record<'reference' | 'date' | 'amount' | 'told', string>

/** A debtor's credits that name no goods, from either screen that enters them. */
const selectCredits = (debtor: number) => sql`
  select cm_posting as posting, cm_date as day, cm_amount as amount, cm_remark as remark, cm_sys_add_user as clerk
  from middle_claim_memo where cm_debtor = ${debtor} and cm_product_no is null
  union all
  select hd_posting, hd_transdate, hd_amount, coalesce(nullif(hd_desc1, ''), '-'), hd_sys_add_user
  from middle_ledger_header where hd_vat_dbcr = ${debtor} and hd_type1 = 'AR' and hd_type2 = 'CDN'`

/**
 * Asks before a debtor is credited with the same amount again: two may answer his letter about a wrong price, one of them
 * by a journal, and whoever shares out a rebate by a list of names may take up one of them twice. What one clerk enters
 * for different reasons are several: most rebates are round. Where two stand already more may follow.
 */
export async function demandOtherCredit(call: Call, { debtor, amount, day, remark }: Credit): Promise<void> {
  if (!call.answers) return
  const known = await call.db.row<Known>(sql`
    select max(hd_refno1) as reference, to_char(max(day), 'DD/MM/YYYY') as date, ${moneyText(sql`max(amount)`)} as amount,
      ${briefOf(sql`max(remark)`)} as told
    from (${selectCredits(debtor)}) credits join ledger_header on hd_transno = posting
    where amount = ${amount} and day between ${addDays(day, -watched)} and ${day}
    having count(*) = 1 and max(day) >= ${addDays(day, -soon)}
      and bool_or(lower(remark) = lower(${remark}) or clerk <> ${call.session.userNo})`)
  if (known) demandYes(call, 'isOtherCredit', isCredited, known)
}

/** The number of a parcel or an order; one of a year has fewer figures. */
const numbers = /\d{5,}/g

/**
 * Asks before goods are credited whose remark has a number that one earlier return of them has: a marketplace sends its
 * list besides the parcels. Its returns come each day, so nothing else tells that one is entered again. What several
 * returns share, such as an invoice's number, tells nothing. Answers whether it has asked.
 */
export async function demandOtherReturn(call: Call, { debtor, amount, day, remark }: Credit, product?: number | null) {
  const named = remark.match(numbers)
  if (!call.answers || !named || amount <= 0) return false
  const known = await call.db.row<Known>(sql`
    select max(hd_refno1) as reference, to_char(max(cm_date), 'DD/MM/YYYY') as date,
      ${moneyText(sql`sum(cm_amount)`)} as amount, ${briefOf(sql`max(cm_remark)`)} as told
    from middle_claim_memo join ledger_header on hd_transno = cm_posting
    where cm_debtor = ${debtor} and cm_product_no = ${product ?? null} and cm_date >= ${addDays(day, -watched)}
      and cm_remark ~ ${`(^|\\D)(${named.join('|')})(\\D|$)`}
    having count(distinct cm_sys_add_date) = 1 and sum(cm_qty) > 0`)
  if (known) demandYes(call, 'isOtherCredit', isCredited, known)
  return Boolean(known)
}

const isCredited =
  'Credited to this debtor already: {{amount}} ({{reference}}, {{date}}, {{told}}). Is this another credit?'
