import type { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { journalDocumentTypes } from '../../../common/rules/journalDocumentTypes.ts'
import { thaiDigits } from '../../../common/rules/makeAlike.ts'
import { AppError, notFound } from '../../core/appError.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import { Joined } from '../../core/joined.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import type { Actor, Changed } from '../../entities/audit.ts'
import { demandUnchanged } from '../../entities/demandUnchanged.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import { readChart } from '../ledger/readChart.ts'
import { referenceOf } from '../ledger/referenceOf.ts'
import { selectPosted } from '../ledger/selectPosted.ts'
import { auditKeyed } from './auditKeyed.ts'
import { composeJournal, type Journal } from './composeJournal.ts'
import { settleReferences } from './counters.ts'
import { demandOtherCredit } from './demandOtherCredit.ts'
import { demandSameDocument, type Owned, selectOwner } from './demandSameDocument.ts'
import { isBeyondBalance } from './isBeyondBalance.ts'
import { isEnteredApart, isKeyedApart } from './isEnteredApart.ts'
import { readAmount, readParty, readPicture, readTexts, unknown } from './readTyped.ts'
import { type Saving, savingOf, type Stored } from './saving.ts'
import { moneyText } from './shownTexts.ts'
import { changeKeyed, storeKeyed } from './storeKeyed.ts'

type Sent = ActionInput<typeof AccCashBook.saveDebtorJournal>

/**
 * Days within which the next payment of the same amount is seldom due, and those by which a colleague's date for the same one
 * differs. Round sums on account are often paid twice a week.
 */
const [watched, soon] = [27, 1]

interface NewJournal extends Journal {
  saving: Saving
  by: Omit<Actor, 'db'>
  mayBePreview: boolean
}

/** Checks a new journal of a ledger. It is numbered and posted together with others of the same moment. */
export async function createJournal(call: Call, ledger: PartyLedger, sent: Sent): Promise<Joined<NewJournal>> {
  const { db, address, session } = call
  const journal = await checkJournal(db, ledger, sent)
  await demandNew(call, journal)
  const mayBePreview = sent.isCustomRefNo1 === 1
  const saved: NewJournal = { ...journal, saving: savingOf(call), by: { address, session }, mayBePreview }
  return new Joined(saved, storeJournals)
}

/**
 * A supplier's bill that came by mail and on paper would be owed, and paid, twice. He numbers his bills himself, many
 * anew each year; "Rent" is no number. Where a colleague types "88" for "INV-88", or notes a payment that both have found
 * on the bank's list, day and amount are the same; equal ones that one clerk enters on one day are several, and where two
 * stand already, as the rents of several rooms do, more may follow. A payment may bear its bill's number, too, as may each
 * part of it: who also pays the reminder pays more than that bill. So may several credit notes, of other amounts. A minus
 * takes back.
 *
 * Whoever writes what he pays into a notebook first, and can't tell on another day what he has entered of it, enters some
 * twice. So a payment is asked about, too, where another of these weeks was as much, the supplier is owed less and has sent
 * no bill since. Who is paid in advance anyway has money on account. An advance on what is still owed is noted by whoever
 * hands it over, and again by whoever does the books; who gets as much time and again isn't asked about.
 *
 * Whoever takes over from somebody comes upon debtors' papers, too, that are in the books already: an invoice of the former
 * system, a return, or money that stands there as a receipt. What these bear may be the number of a flat, each month. A
 * debtor's credit, such as a hotel's commission, a colleague may also have entered some days ago.
 */
async function demandNew(call: Call, { party, typed }: Journal): Promise<void> {
  const { hd_refno1: number, hd_transdate: date, hd_amount, hd_type2: type, hd_desc1 } = typed
  if (!call.answers) return
  const owed = type === 'INV' ? hd_amount : -hd_amount
  const isNumbered = party.ledger === 'AP' && /\p{Nd}/u.test(number ?? '')
  const isAlike = sql`${signsOf(referenceOf('AP'))} = ${signsOf(sql`${number}::text`)}`
  const isOverpaid = sql`${-owed} > (select sum(apar_amount) from creditor_detail
    where apar_dbcr_no = ${party.no} and apar_active = 1 and ${isAlike} having bool_or("APAR_TYPE2" = 'INV'))`
  const isOfYear = sql`extract(year from apar_transdate) = extract(year from ${date}::date)`
  const isRepeated = type === 'INV' ? isOfYear : type === 'CDN' ? sql`apar_amount = ${owed}` : isOverpaid
  const way = -Math.sign(owed)
  const isBeyondDebt = sql`(${type === 'PYM'} and apar_amount = ${owed}
    and abs(apar_transdate - ${date}::date) <= ${watched}
    and (select ${isBeyondBalance(sql`crdt_balance`, -owed)} from creditormst where crdt_no = ${party.no})
    and not exists (select from creditor_detail bill
      where bill.apar_dbcr_no = ${party.no} and sign(bill.apar_amount) = ${way}
        and bill."APAR_TRANSNO" > known."APAR_TRANSNO"))`
  const isColleagues = sql`(${type === 'PYM'} and apar_amount = ${owed} and near = 1
    and abs(apar_transdate - ${date}::date) <= ${soon} and apar_sys_add_user <> ${call.session.userNo})`
  const known = await call.db.row<{ reference: string; date: string; amount: string }>(sql`
    select ${referenceOf(party.ledger)} as reference, to_char(apar_transdate, 'DD/MM/YYYY') as date,
      ${moneyText(sql`abs(apar_amount)`)} as amount
    from (select *, count(*) over (partition by apar_transdate, apar_amount) as alike,
        count(*) filter (where abs(apar_transdate - ${date}::date) <= ${watched}) over (partition by apar_amount) as near
      from ${partyLedgers[party.ledger].items}
      where apar_dbcr_no = ${party.no} and "APAR_TYPE2" = ${type} and apar_active = 1
        and sign(apar_amount) = ${Math.sign(owed)}) known
    where apar_transdate = ${date} and apar_amount = ${owed} and alike = 1
        and (${isEnteredApart(call, 'apar')} or exists (
          select from middle_ledger_header where hd_posting = "APAR_TRANSNO" and ${isKeyedApart(call, 'hd')}))
      or ${isNumbered} and ${isAlike} and ${isRepeated}
      or ${isBeyondDebt} or ${isColleagues}
    order by apar_transdate desc limit 1`)
  if (known) demandYes(call, 'isNewBill', isKnown[party.ledger], known)
  else if (party.ledger === 'AR' && type === 'CDN')
    await demandOtherCredit(call, { debtor: party.no, amount: hd_amount, day: date, remark: hd_desc1 || '-' })
}

/** The letters and digits of a number, however it is written: "TW-88" is "tw 88". */
const signsOf = (number: Sql) =>
  sql`regexp_replace(lower(translate(${number}, ${thaiDigits}, '0123456789')), '[[:space:][:punct:]]', '', 'g')`

const isKnown = {
  AR: '{{reference}} of this debtor is already entered: {{date}}, {{amount}}. Is this another one?',
  AP: '{{reference}} of this creditor is already entered: {{date}}, {{amount}}. Is this another one?',
}

/**
 * Changes a stored journal and posts it anew; it keeps its reference unless another is typed. One that was keyed by
 * mistake is taken back by a 0.
 */
export async function updateJournal(call: Call, ledger: PartyLedger, sent: Sent & { hd_transno: number }) {
  const { db } = call
  const journal = await checkJournal(db, ledger, sent, true)
  const [chart] = await Promise.all([readChart(db), lockBooks(db)])
  const stored = await readChangeable(db, sent.hd_transno, ledger, journal.typed.hd_type2)
  await demandUnchanged(call, middleLedgerHeader, sent, sent.hd_sys_last_mod_date)
  journal.typed.hd_refno1 ||= stored.reference
  const { hd_amount: amount, hd_transdate: day, hd_refno1: number } = journal.typed
  demandSameDocument(call, stored, { party: journal.party.no, amount, day, number })
  const keyed = composeJournal(chart, journal, savingOf(call, stored))
  const changed = await changeKeyed(db, middleLedgerHeader, sent.hd_transno, keyed)
  auditJournal(call, sent.hd_transno, journal, { former: stored.amount, changed })
  return replyOf(sent.hd_transno, journal)
}

async function checkJournal(db: Db, ledger: PartyLedger, sent: Sent, mayBeZero = false): Promise<Journal> {
  const type = journalDocumentTypes[ledger].find((known) => known === sent.hd_type2)
  if (!type || sent.hd_type1 !== ledger) throw unknown('hd_type2')
  const typed = {
    hd_type2: type,
    hd_transdate: sent.hd_transdate,
    hd_amount: readAmount(sent.hd_amount, 'hd_amount', mayBeZero),
    hd_has_sst: sent.hd_has_sst ?? 0,
    hd_picture: readPicture(sent.hd_picture, 'hd_picture'),
    ...readTexts(middleLedgerHeader, sent, ['hd_refno1', 'hd_refno2', 'hd_desc1']),
  }
  return { typed, party: await readParty(db, ledger, sent.hd_vat_dbcr, 'hd_vat_dbcr') }
}

async function storeJournals(db: Db, journals: readonly NewJournal[]): Promise<Row[][]> {
  const [chart, , numbered] = await Promise.all([readChart(db), lockBooks(db), numberJournals(db, journals)])
  const keyed = numbered.map((journal) => composeJournal(chart, journal, journal.saving))
  const numbers = await storeKeyed(db, middleLedgerHeader, keyed)
  numbered.forEach((journal, place) => auditJournal({ db, ...journal.by }, numbers[place]!, journal))
  return numbered.map((journal, place) => replyOf(numbers[place]!, journal))
}

const auditJournal = (
  actor: Actor,
  no: number,
  { party, typed }: Journal,
  change?: { former: number; changed: readonly Changed[] },
) =>
  auditKeyed(actor, party.ledger === 'AR' ? 'DebtorJournal' : 'CreditorJournal', {
    no,
    reference: typed.hd_refno1!,
    amount: typed.hd_amount,
    ...change,
  })

/** Each counter is raised once for all its journals. */
async function numberJournals(db: Db, given: readonly NewJournal[]): Promise<NewJournal[]> {
  // A lot that fails is written again one by one, so what was typed must stay as it is.
  const journals = given.map((journal) => ({ ...journal, typed: { ...journal.typed } }))
  const counterOf = ({ party, typed }: Journal) => `${party.ledger}/${typed.hd_type2}`
  for (const counter of new Set(journals.map(counterOf))) {
    const alike = journals.filter((journal) => counterOf(journal) === counter)
    const wanted = alike.map(({ typed, saving, mayBePreview }) => ({
      day: saving.accountingDate,
      typed: typed.hd_refno1,
      mayBePreview,
    }))
    const references = await settleReferences(db, alike[0]!.party.ledger, alike[0]!.typed.hd_type2, wanted)
    alike.forEach(({ typed }, place) => (typed.hd_refno1 = references[place]!))
  }
  return journals
}

const replyOf = (hd_transno: number, { party, typed: { hd_type2, hd_refno1 } }: Journal): Row[] => [
  { hd_transno, hd_type1: party.ledger, hd_type2, hd_refno1 },
]

async function readChangeable(db: Db, no: number, ledger: PartyLedger, type: string) {
  const stored = await db.row<Stored & Owned & { hd_active: number }>(sql`
    select hd_active, hd_refno1 as reference, hd_refno1 as number, hd_transdate as day, hd_amount as amount, hd_vat_dbcr as party,
      ${selectOwner(ledger, sql`hd_vat_dbcr`)} as owner, hd_sys_add_date as added,
      hd_posting as posting, ${selectPosted(ledger, sql`hd_posting`)} as posted
    from middle_ledger_header where hd_transno = ${no} and hd_type1 = ${ledger} and hd_type2 = ${type}`)
  if (!stored) throw notFound()
  if (stored.hd_active === 9) throw new AppError(409, 'closed', 'Not allow to save!')
  return stored
}
