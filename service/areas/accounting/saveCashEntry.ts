import type { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { LineTax } from '../../../common/rules/makeLine.ts'
import { rateOf } from '../../../common/rules/taxRate.ts'
import { AppError, notFound } from '../../core/appError.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { demandUnchanged } from '../../entities/demandUnchanged.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { type Chart, readChart } from '../ledger/readChart.ts'
import { accountKinds } from './accountKinds.ts'
import { auditKeyed } from './auditKeyed.ts'
import { type CashEntry, composeCashEntry } from './composeCashEntry.ts'
import { settleReference } from './counters.ts'
import { demandOtherPayout } from './demandOneRefund.ts'
import { demandSameDocument, type Owned } from './demandSameDocument.ts'
import { isKeyedApart } from './isEnteredApart.ts'
import { readAmount, readParty, readPicture, readTexts, unknown } from './readTyped.ts'
import { savingOf, type Stored } from './saving.ts'
import { briefOf } from './shownTexts.ts'
import { changeKeyed, storeKeyed } from './storeKeyed.ts'

type Sent = ActionInput<typeof AccCashBook.createMiddle>['midLgHeader']

/**
 * Stores an entry of the cash book; a complete one is numbered and posted. `no` is the incomplete entry that it changes
 * or completes.
 */
export async function saveCashEntry(call: Call, sent: Sent, isComplete: boolean, no?: number): Promise<Row[]> {
  const { db } = call
  const [chart, , stored] = await Promise.all([
    readChart(db),
    lockBooks(db),
    no === undefined ? undefined : readIncomplete(db, no),
  ])
  if (stored) {
    const key = { hd_transno: no, hd_type1: 'GL', hd_type2: stored.hd_type2 }
    await demandUnchanged(call, middleLedgerHeader, key, sent.hd_sys_last_mod_date)
  }
  const entry = await checkEntry(db, sent, isComplete, stored)
  const { typed } = entry
  // Its amount and its paper's number may only be known once it is completed.
  if (stored) demandSameDocument(call, stored, { amount: typed.hd_amount, day: typed.hd_transdate })
  else await demandOtherPayment(call, typed)
  if (isComplete) {
    demandPaidOut(call, chart, typed)
    await demandOtherPayout(call, chart, typed)
    await demandFurtherMoney(call, typed)
    await demandOtherMove(call, typed)
  }
  // It is posted once it is complete, on that day.
  const { accountingDate } = savingOf(call)
  const saving = { ...savingOf(call, stored), accountingDate }
  const temporary = `${typed.hd_type2[0]}TEMP`
  typed.hd_refno1 = isComplete
    ? await settleReference(db, 'GL', typed.hd_type2, {
        day: accountingDate,
        typed: typed.hd_refno1 === temporary ? '' : typed.hd_refno1,
        mayBePreview: true,
      })
    : typed.hd_refno1 || temporary
  const keyed = composeCashEntry(chart, entry, saving)
  const changed = stored && (await changeKeyed(db, middleLedgerHeader, no!, keyed))
  const hd_transno = no ?? (await storeKeyed(db, middleLedgerHeader, [keyed]))[0]!
  const { hd_refno1: reference, hd_amount: amount } = typed
  auditKeyed(call, 'CashBook', { no: hd_transno, reference, amount, former: stored?.hd_amount, changed })
  return [{ hd_transno, hd_type1: 'GL', hd_type2: typed.hd_type2, hd_refno1: typed.hd_refno1 }]
}

/**
 * Whoever has paid notes it, often as incomplete, and whoever gets the paper may enter it too: it would be spent twice,
 * and its tax claimed twice. Equal payments that one clerk enters on one day are several. Fares and the like cost as much on
 * other days, too: whoever is asked about each slip stops reading. But "Wages Ali" is paid once a day, though each week:
 * whoever was called to the telephone enters it again, and no list shows it. "Diesel" or "Parking" stands on several slips
 * of a day: where any day has two with the same words, whatever their amounts, more may follow. What is paid after midnight
 * bears the next day where its payer notes it then, and the evening's where somebody else enters the slip.
 */
async function demandOtherPayment(call: Call, typed: CashEntry['typed']) {
  if (!call.answers) return
  const { hd_bank_acc, hd_transdate, hd_amount } = typed
  const words = `${typed.hd_refno2} ${typed.hd_desc1}`.trim().replace(/ +/g, ' ')
  const later = sql`greatest(hd_transdate, ${hd_transdate})`
  const isOfSameNight = sql`(abs(hd_transdate - ${hd_transdate}::date) = 1
    and (case hd_transdate when ${later} then hd_sys_add_date else now() end) at time zone ${call.session.company.timeZone}
      < ${later} + interval '6 hours')`
  const known = await call.db.row<{ day: string; reference: string; description: string }>(sql`
    with known as not materialized (
      select *, ${words} <> ''
          and lower(regexp_replace(trim(concat_ws(' ', hd_refno2, hd_desc1)), ' +', ' ', 'g')) = lower(${words})
          and hd_expenses_acc is not distinct from ${typed.hd_expenses_acc}
          and hd_vat_dbcr is not distinct from ${typed.hd_vat_dbcr} as is_alike
      from middle_ledger_header
      where hd_type1 = 'GL' and hd_bank_acc = ${hd_bank_acc}
        and hd_transdate between ${addDays(hd_transdate, -27)} and ${addDays(hd_transdate, 27)})
    select to_char(hd_transdate, 'DD/MM/YYYY') as day, hd_refno1 as reference, ${briefOf(sql`hd_desc1`)} as description
    from known where hd_amount = ${hd_amount}
      and (hd_transdate = ${hd_transdate} and is_alike
          and not exists (select from known where is_alike group by hd_transdate having count(*) > 1)
        or (hd_transdate = ${hd_transdate} or ${isOfSameNight}) and ${isKeyedApart(call, 'hd')}
          and not exists (select from known other
            where other.hd_amount = ${hd_amount} and other.hd_transdate <> known.hd_transdate))
    order by hd_transno desc limit 1`)
  if (known) demandYes(call, 'isOtherPayment', isNoted, known)
}

const isNoted =
  'The same amount is entered for {{day}} already: {{reference}} {{description}}. Is this another payment?'

/**
 * Who pays a supplier in cash, or gets a credit note paid out, takes this for the place to enter it. What was owed would
 * stay owed, to be paid again, and count twice. Money without a tax group only changes its place.
 */
async function demandFurtherMoney(call: Call, { hd_vat_dbcr, hd_tax_group, hd_amount }: CashEntry['typed']) {
  if (!call.answers || !hd_vat_dbcr || !hd_tax_group) return
  const owed = await call.db.row(
    sql`select from creditormst where crdt_no = ${hd_vat_dbcr} and sign(crdt_balance) = ${Math.sign(hd_amount)}`,
  )
  if (owed) demandYes(call, 'isFurtherMoney', hd_amount > 0 ? hasUnpaidBills : hasCredit, {})
}

const hasUnpaidBills = 'This creditor has unpaid bills, which only a "Payment Voucher" pays. Is this a further expense?'
const hasCredit =
  'This creditor owes you money, which only a "Payment Voucher" with a minus settles. Is this other money?'

/** Days that may pass until the bank's list has what was taken there; a float is given once a week. */
const soon = 6

/**
 * Money that moves between two accounts is known on both sides: the office enters that it gave a float, and the shop that
 * it got one; or the shop its takings, and the office what the bank's list says of them. Entered from both, it would move
 * twice, and seem to be missing from the cash box.
 */
async function demandOtherMove(
  call: Call,
  { hd_bank_acc, hd_expenses_acc, hd_transdate, hd_amount }: CashEntry['typed'],
) {
  if (!call.answers) return
  const known = await call.db.row<{ reference: string; told: string }>(sql`
    select hd_refno1 as reference,
      concat_ws(', ', to_char(hd_transdate, 'DD/MM/YYYY'), nullif(${briefOf(sql`hd_desc1`)}, '')) as told
    from middle_ledger_header
    where hd_type1 = 'GL' and hd_bank_acc = ${hd_expenses_acc} and hd_expenses_acc = ${hd_bank_acc}
      and hd_amount = ${-hd_amount}
      and hd_transdate between ${addDays(hd_transdate, -soon)} and ${addDays(hd_transdate, soon)}
    order by hd_transno desc limit 1`)
  if (known) demandYes(call, 'isOtherMove', isMovedAlready, known)
}

const isMovedAlready =
  'The other account has the same amount already: {{reference}} ({{told}}). Has this moved besides?'

/**
 * Takings, such as those of an honesty box, and interest are often typed without the minus of what is received. They would
 * be taken off the income, and off the money that is there.
 */
function demandPaidOut(call: Call, { standard, ofBillType }: Chart, typed: CashEntry['typed']) {
  const income = [standard.sales, standard.rounding, ...Object.values(ofBillType)]
  if (typed.hd_amount > 0 && income.includes(typed.hd_expenses_acc!)) demandYes(call, 'isPaidOut', hasIncome, {})
}

const hasIncome = 'This account has your income. Money received needs a minus before its amount. Was this paid out?'

/** What an entry that stays incomplete names already may have been given up since. */
async function checkEntry(db: Db, sent: Sent, isComplete: boolean, before?: StoredEntry): Promise<CashEntry> {
  const { hd_type2 } = sent
  if (hd_type2 !== 'BANK' && hd_type2 !== 'CASH') throw unknown('hd_type2')
  const typed = {
    hd_type2,
    hd_transdate: sent.hd_transdate,
    // An incomplete entry that was keyed by mistake is taken back by a 0.
    hd_amount: readAmount(sent.hd_amount, 'hd_amount', Boolean(before) && !isComplete),
    hd_bank_acc: sent.hd_bank_acc,
    // The 0 of an untouched list means none.
    hd_expenses_acc: sent.hd_expenses_acc || null,
    hd_tax_group: sent.hd_tax_group || null,
    hd_vat_dbcr: sent.hd_vat_dbcr || null,
    hd_picture: readPicture(sent.hd_picture, 'hd_picture'),
    ...readTexts(middleLedgerHeader, sent, ['hd_refno1', 'hd_refno2', 'hd_desc1']),
  }
  const kept = !isComplete && before?.hd_type2 === hd_type2 ? before : undefined
  const demandAccount = async (field: 'hd_bank_acc' | 'hd_expenses_acc', kind: Sql) => {
    if (typed[field] === kept?.[field]) return
    if (!(await db.row(sql`select from accountmst where acct_no = ${typed[field]} and ${kind}`))) throw unknown(field)
  }
  await demandAccount('hd_bank_acc', accountKinds[hd_type2])
  if (isComplete || typed.hd_expenses_acc) await demandAccount('hd_expenses_acc', accountKinds.journal)
  if (typed.hd_expenses_acc === typed.hd_bank_acc) throw unknown('hd_expenses_acc')
  if (typed.hd_vat_dbcr) await readParty(db, 'AP', typed.hd_vat_dbcr, 'hd_vat_dbcr')
  // Money that only changes its place bears no tax.
  const isMoved = await db.row(
    sql`select from accountmst where acct_no = ${typed.hd_expenses_acc} and acct_type in (2, 3)`,
  )
  if (isMoved) typed.hd_tax_group = null
  // Whatever the rate is by now, the same amount holds the same tax.
  const isAlike = before?.hd_tax_group === typed.hd_tax_group && before.hd_amount === typed.hd_amount
  const entry = { typed, rate: 0, isComplete, ...(isAlike && { tax: before.hd_vat_amt }) }
  if (isAlike && !isComplete) return entry
  const tax = await db.row<Pick<LineTax, 'vat_type' | 'vat_rate'>>(sql`select vat_type, vat_rate from vatmst
    where vat_no = ${typed.hd_tax_group} and vat_module = 'INPUT' and vat_sys_delete_flag = 0`)
  if (!tax && (typed.hd_tax_group || (isComplete && !isMoved))) throw unknown('hd_tax_group')
  return { ...entry, rate: tax ? rateOf(tax) : 0 }
}

/** An incomplete entry as it is stored. */
type StoredEntry = Stored &
  Owned &
  Pick<CashEntry['typed'], 'hd_type2' | 'hd_bank_acc' | 'hd_expenses_acc' | 'hd_tax_group' | 'hd_amount'> & {
    hd_vat_amt: number
  }

async function readIncomplete(db: Db, no: number) {
  const stored = await db.row<StoredEntry>(sql`
    select hd_sys_add_date as added, hd_posting as posting, hd_type2,
      hd_bank_acc, hd_expenses_acc, hd_tax_group, hd_amount, hd_vat_amt,
      hd_refno1 as reference, hd_transdate as day, hd_amount as amount,
      (select acct_name1 from accountmst where acct_no = hd_bank_acc) as owner
    from middle_ledger_header where hd_transno = ${no} and hd_type1 = 'GL'`)
  if (!stored) throw notFound()
  if (stored.posting) throw new AppError(409, 'completed', 'This entry has been completed already.')
  return stored
}
