import { addDays } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { sql } from '../../database/sql.ts'
import { interrupted } from '../sales/demandOtherSale.ts'
import { isBeyondBalance } from './isBeyondBalance.ts'
import { isKeyedApart } from './isEnteredApart.ts'
import { entryText, nameOnPaper } from './shownTexts.ts'

/**
 * Days within which the next payment of the same amount is seldom due: an outside bookkeeper, who comes every second week,
 * finds what the office has entered since the last time. Who has paid as much on two days of these four weeks does so time
 * and again.
 */
const [longest, watched] = [13, 27]

/** Equal receipts of one day of which there may be more, such as the fees of a school whose pupils share a debtor. */
const many = 4

/** Invoices that lie as many days apart are those of two months. */
const monthApart = 21

/** Some write the cheque's bank in place of its number. */
const isNumber = /\p{Nd}{4}/u

/** Receipts, and what somebody has entered in the journal as an "Official Receipt". */
const received = sql`(
  select ra_posting, ra_post_ref, ra_dbcr_no, ra_receipt_amount, ra_receipt_date, ra_cheque_refno2, ra_description,
    ra_user, ra_sys_add_user, ra_sys_add_family, ra_sys_add_date
  from middle_receipt_ack where ra_status <> 9
  union all
  select hd_posting, hd_refno1, hd_vat_dbcr, hd_amount, hd_transdate, hd_refno2, hd_desc1,
    hd_sys_add_user, hd_sys_add_user, hd_sys_add_family, hd_sys_add_date
  from middle_ledger_header where hd_type1 = 'AR' and hd_type2 = 'REC' and hd_active <> 9) received`

/** What a new receipt brings. */
interface Money {
  debtor: number
  amount: number
  day: string
  /** The documents that it pays. */
  paid: readonly number[]
  /** "Ref No. 2": the code of the customer whose deposit it is, where one debtor holds those of all. */
  reference?: string | null
  /** A cheque's number. */
  cheque?: string | null
  /** "Description". */
  text?: string | null
}

/**
 * Asks before a debtor is credited with as much as a receipt of these days has brought. Two may find the same transfer on
 * the bank's list, and where each month costs the same, the second would pay the next one with it. What the same login
 * enters for another day is other money. So is what comes time and again, or many times a day: whoever is asked about it each
 * time stops reading.
 *
 * An invoice written since then waits for money of its own, as does one that is paid at once, unless a month lies between
 * it and the one that was paid: who is invoiced once a month seldom pays two months within days. Money that still lies on
 * account may be this invoice's, too: what a driver brings is entered before the evening's invoices. Where one debtor stands
 * for all guests, an invoice that bears a guest's name tells whose money it is. One transfer for many names is their
 * property manager's, who pays for the same ones each month. A cheque pays only once, though weeks may pass from the day on
 * which it is handed over to that on which the bank has it.
 *
 * A screen's receipt of an earlier day had no connection then, and lay on its device since: it may have been entered again on
 * any later day.
 *
 * Whoever enters a list of names, such as what payroll has deducted, and is interrupted, or goes on the next morning, may take
 * up the last one again. Who does the books on two days of a month may find a transfer on the bank's next list, too. So what
 * pays no invoice is asked about for weeks where its debtor owes less and has got no invoice since, unless he has money on
 * account anyway; likewise what is paid back to whom less is owed. Of a package or course that is paid ahead, that money may
 * be the very receipt which is entered again, with the same description, but not at once: then it is the next child's.
 */
export async function demandOtherMoney(call: Call, money: Money): Promise<void> {
  if (!call.answers) return
  const { debtor, amount, day, paid, reference = null, cheque, text } = money
  const isBeyondDebt = sql`(${!paid.length} and ra_receipt_date >= ${addDays(day, -watched)}
    and coalesce(ra_cheque_refno2, '') = ${reference ?? ''}
    and (select ${isBeyondBalance(sql`dbtr_balance`, amount)}
        or lower(ra_description) = lower(${text || null}::text) and ra_sys_add_date < now() - ${interrupted}::interval
          and ${isBeyondBalance(sql`(dbtr_balance - apar_balance)`, amount)}
      from debtormst join debtor_detail on apar_dbcr_no = dbtr_no where "APAR_TRANSNO" = ra_posting)
    and not exists (select from debtor_detail
      where apar_dbcr_no = ${debtor} and "APAR_TYPE2" = 'INV' and "APAR_TRANSNO" > ra_posting))`
  const known = await call.db.rows<{ told: string }>(sql`
    with bills as (
      select apar_transdate as day, apar_duedate <= apar_transdate as "isPaidAtOnce", ${nameOnPaper} as name
      from debtor_detail join debtormst on dbtr_no = apar_dbcr_no
      where "APAR_TRANSNO" = any(${paid}) and "APAR_TYPE2" = 'INV'),
    guest as (select min(name) as name from bills having count(distinct name) = 1),
    same as (select * from ${received}
      where ra_dbcr_no = ${debtor} and ra_receipt_amount = ${amount}
        and (select count(*) from debtormst where dbtr_code in (ra_cheque_refno2, ${reference}::text)) < 2),
    usual as (select count(distinct ra_receipt_date) > 1 or count(*) >= ${many} as "isUsual" from same
      where ra_receipt_date >= ${addDays(day, -watched)})
    select ${entryText(sql`ra_post_ref`, sql`ra_receipt_date`, sql`ra_description`)} as told
    from same, usual
    where ra_cheque_refno2 = ${isNumber.test(cheque ?? '') ? cheque : null}::text
      or (not "isUsual"
        and (${isBeyondDebt} or ra_receipt_date >= ${addDays(day, -longest)} and ra_user <> ${call.session.userNo}
          or ra_receipt_date = ${day} and ${isKeyedApart(call, 'ra')})
        and (ra_posting > all(${paid}) and not exists (select from bills where "isPaidAtOnce")
          or not exists (select from settlements where stl_paying = ra_posting)
          or (select min(day) - ${monthApart}::int from bills) >= (select max(apar_transdate) from settlements
            join debtor_detail on "APAR_TRANSNO" = stl_paid where stl_paying = ra_posting))
        and not exists (select from guest where name <> all (
          select coalesce(${nameOnPaper}, '') from settlements
            join debtor_detail on "APAR_TRANSNO" = stl_paid join debtormst on dbtr_no = apar_dbcr_no
          where stl_paying = ra_posting)))
    order by ra_posting desc`)
  const receipts = someOf(known.map(({ told }) => told)).join(', ')
  if (receipts) demandYes(call, 'isOtherMoney', isReceived, { receipts })
}

const isReceived = 'Receipts of this debtor with the same amount: {{receipts}}. Is this other money?'
