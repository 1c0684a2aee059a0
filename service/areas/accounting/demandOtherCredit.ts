import { addDays } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { selectCredits } from '../sales/selectCredits.ts'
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

/** What the last change of a debtor's invoices since some day has taken off each, such as a discount that was forgotten. */
const selectLowered = ({ session }: Call, debtor: number, since: string) => sql`
  select bill_header.hd_refno, (bill_header.hd_sys_last_mod_date at time zone ${session.company.timeZone})::date,
    former.hd_amount - bill_header.hd_amount, coalesce(nullif(bill_header.hd_yourno, ''), '-'),
    bill_header.hd_sys_last_mod_user
  from bill_header join audit_bill_header former on id_no = bill_header.hd_match_id and action = 'Before'
  where bill_header.hd_doc = 'AR-BIL' and bill_header.hd_customer = ${debtor} and bill_header.hd_trandate >= ${since}
    and former.hd_customer = bill_header.hd_customer`

/** What invoices alone have credited a debtor, such as for rice with which a farmer pays. */
const selectTaken = (debtor: number) => sql`
  select apar_refno1, apar_transdate, -apar_amount, coalesce(nullif(apar_refno2, ''), '-'), apar_sys_add_user
  from debtor_detail
  where apar_dbcr_no = ${debtor} and inv_link_transno is not null and apar_amount < 0 and apar_active = 1`

/**
 * Asks before a debtor is credited with the same amount again: two may answer his letter about a wrong price, one of them
 * by a journal or by taking it off the invoice, and whoever shares out a rebate by a list of names may take up one of them
 * twice. What one clerk enters for different reasons are several: most rebates are round. Where two stand already more may
 * follow.
 */
export async function demandOtherCredit(call: Call, { debtor, amount, day, remark }: Credit): Promise<void> {
  if (!call.answers) return
  const since = addDays(day, -watched)
  const known = await call.db.row<Known>(sql`
    select max(reference) as reference, to_char(max(day), 'DD/MM/YYYY') as date, ${moneyText(sql`max(amount)`)} as amount,
      ${briefOf(sql`max(remark)`)} as told
    from (${selectCredits(debtor)} union all ${selectLowered(call, debtor, since)}
      union all ${selectTaken(debtor)}) credits
    where amount = ${amount} and day between ${since} and ${day}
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
