/*
 * Checks a debtor's receipt as a user typed it against the books and writes it with its posting.
 * What the input alone shows to be wrong is refused first; then party, kind, chart, clerk and any
 * stored receipt are read in one batch with the lock on the books. The presence of ra_no decides
 * the path: without it a reference is settled and a row inserted, with it readChangeable must let
 * the receipt pass before its row is updated. On both paths demandOpen has to accept the knock-off
 * before composeReceipt builds what is stored.
 */
import type { AccCashBook, StoredReceipt } from '../../../common/actions/accounting/accCashBook.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { middleReceiptAck } from '../../../common/dictionary/accounting/middleReceiptAck.ts'
import {
  isCovered,
  isOffset,
  type KnockedOff,
  keyFieldOf,
  readReserve,
  sumKnockOff,
} from '../../../common/rules/knockOff.ts'
import { AppError, badRequest, notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { demandUnchanged } from '../../entities/demandUnchanged.ts'
import { demandCorrection } from '../ledger/demandCorrection.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { readChart } from '../ledger/readChart.ts'
import { selectPosted } from '../ledger/selectPosted.ts'
import { auditKeyed } from './auditKeyed.ts'
import { composeReceipt, type Receipt } from './composeReceipt.ts'
import { settleReference } from './counters.ts'
import { demandOtherMoney } from './demandOtherMoney.ts'
import { demandOtherRefund } from './demandOneRefund.ts'
import { demandSameDocument, type Owned, selectOwner } from './demandSameDocument.ts'
import { readAmount, readParty, readPicture, readTexts, unknown } from './readTyped.ts'
import { savingOf, type Stored } from './saving.ts'
import { changeKeyed, storeKeyed } from './storeKeyed.ts'

/**
 * A given ra_no makes the save a change. The modification date is what the user last saw of the
 * receipt, for demandUnchanged to compare.
 */
type Sent = ActionInput<typeof AccCashBook.saveReceiptAcknowledge> & {
  ra_no?: number
  ra_sys_last_mod_date?: string | null
}

/** Stores a new receipt, or changes the one numbered, with what it knocks off. Answers it as it is stored. */
export async function saveReceipt(call: Call, sent: Sent): Promise<StoredReceipt[]> {
  const { db } = call
  // The checks up to the batch need no query, so a bad entry is refused before the books are
  // locked.
  const wanted = readReserve(sent.ra_reserve)
  if (!wanted) throw badRequest('{{fields}} has a value that can not be stored.', ['ra_reserve'])
  const amount = readAmount(sent.ra_receipt_amount, 'ra_receipt_amount', true)
  if (!isCovered(sumKnockOff(wanted), amount))
    throw badRequest('Knock-off amount exceed keyed in amount!', ['ra_reserve'])
  // Status 1 marks a first save and 2 a changed one; readChangeable lets both pass and refuses
  // anything higher.
  const typed = {
    ra_type: sent.ra_type,
    ra_status: sent.ra_no === undefined ? 1 : 2,
    ra_receipt_date: sent.ra_receipt_date,
    ra_receipt_amount: amount,
    ra_cheque_date: sent.ra_cheque_date ?? null,
    ra_picture: readPicture(sent.ra_picture, 'ra_picture'),
    ...readTexts(middleReceiptAck, sent, ['ra_cheque_refno2', 'ra_description', 'ra_reason']),
  }
  // All in one go, since every writer of the books waits meanwhile. A refusal gives the number back.
  const { ra_no } = sent
  // Results are taken by position, with a gap for lockBooks, so a new entry must be added at the
  // same place on both sides. Of stored and next only one carries something: a new receipt has no
  // stored one, and a change gets '' instead of a fresh reference.
  const [debtor, kind, chart, clerk, , stored, knockOff, next] = await Promise.all([
    readParty(db, 'AR', sent.ra_dbcr_no, 'ra_dbcr_no'),
    readKind(db, sent.ra_type),
    readChart(db),
    readClerk(call, ra_no),
    lockBooks(db),
    ra_no === undefined ? undefined : readChangeable(call, ra_no, sent.ra_sys_last_mod_date),
    demandOpen(db, sent.ra_dbcr_no, wanted, ra_no),
    ra_no === undefined ? settleReference(db, 'AR', 'REC', { day: savingOf(call).accountingDate }) : '',
  ])
  // One that was keyed by mistake is taken back by a 0, and holds nothing any more.
  if (amount === 0 && !isOffset(wanted) && (!stored || wanted.length))
    throw badRequest('Please key amount to proceed!', ['ra_receipt_amount'])
  if (!stored) {
    // Only the leading digits of a key field count here: they are the transaction number, and
    // parseInt drops whatever follows.
    const paid = knockOff.map(({ keyField }) => Number.parseInt(keyField, 10))
    const { ra_cheque_refno2: number, ra_receipt_date: day, ra_description: text } = typed
    const cheque = kind === 'Cheque' ? number : null
    await demandOtherMoney(call, { debtor: debtor.no, amount, day, paid, reference: number, cheque, text })
    await demandOtherRefund(call, chart, amount, day)
  }
  const reference = stored?.reference ?? next
  if (stored) {
    const number = typed.ra_cheque_refno2
    // A cheque that is only put off keeps its number.
    const isPutOff = number && number === stored.number
    const day = (!isPutOff && typed.ra_cheque_date) || stored.day
    demandSameDocument(call, stored, { party: debtor.no, amount, day, number })
  }
  // Another program may give it another date.
  if (stored?.date === typed.ra_receipt_date)
    demandCorrection(call, { ...stored, mayBeNew: Math.abs(amount) > Math.abs(stored.amount) })
  // Passing stored to savingOf keeps the accounting date of the first save and hands over the
  // posting to be replaced; without it a change would count as a save of today.
  const receipt = composeReceipt(chart, { debtor, reference, kind, knockOff, typed, stored }, savingOf(call, stored))
  // Stays undefined for a new receipt, which has nothing to compare with. A stored one implies
  // that ra_no was given.
  const changed = stored && (await changeKeyed(db, middleReceiptAck, ra_no!, receipt))
  const no = ra_no ?? (await storeKeyed(db, middleReceiptAck, [receipt]))[0]!
  auditKeyed(call, middleReceiptAck.entity, { no, reference, amount, former: stored?.amount, changed })
  return [{ ...receipt.row, ra_no: no, ...clerk } as StoredReceipt]
}

/** Who keyed the receipt first. */
const readClerk = ({ db, session }: Call, no = 0) =>
  db.row(sql`select user_no as ra_user, user_login_name from usermst
    where user_no = coalesce((select ra_user from middle_receipt_ack where ra_no = ${no}), ${session.userNo})`)

async function readKind(db: Db, type: number) {
  const item = await db.row<{ list_remark: string | null }>(sql`select list_remark from listofvaluemst
    where list_id = ${type} and list_type = 'receive_type' and list_sys_delete_flag = 0`)
  // A deleted type is refused like an unknown one, because the query leaves both out.
  if (!item) throw unknown('ra_type')
  return item.list_remark
}

/**
 * Refuses in a fixed order: a missing receipt, then one whose status is above 2, then one that was
 * modified since the user read it. The day it answers is the cheque's date, or the receipt's own
 * where there is none.
 */
async function readChangeable(call: Call, ra_no: number, seen?: string | null) {
  const stored = await call.db.row<
    Stored & Owned & NonNullable<Receipt['stored']> & { status: number; date: string }
  >(sql`
    select ra_status as status, ra_post_ref as reference, ra_receipt_date as date, ra_receipt_amount as amount,
      ra_dbcr_no as party, ${selectOwner('AR', sql`ra_dbcr_no`)} as owner, ra_sys_add_date as added,
      ra_posting as posting, ${selectPosted('AR', sql`ra_posting`)} as posted,
      coalesce(ra_cheque_date, ra_receipt_date) as day, ra_cheque_refno2 as number,
      ra_type, ra_receipt_date, ra_cheque_date, ra_reserve
    from middle_receipt_ack where ra_no = ${ra_no}`)
  if (!stored) throw notFound()
  if (stored.status > 2) throw new AppError(409, 'closed', 'Not allow to save!')
  await demandUnchanged(call, middleReceiptAck, { ra_no }, seen)
  return stored
}

/** Each document must be the debtor's and open with just that amount, once what this receipt held is released. */
async function demandOpen(db: Db, debtor: number, wanted: readonly KnockedOff[], receipt = 0) {
  const numbers = wanted.map(({ keyField }) => Number.parseInt(keyField, 10))
  // Falls back to 0 for a new or unposted receipt. A null would make the comparison with <> below
  // null as well, and the query would then find no document at all.
  const posting = sql`coalesce((select ra_posting from middle_receipt_ack where ra_no = ${receipt}), 0)`
  // Adds back what this receipt settles so far: an invoice with a balance of 60, of which the
  // receipt already holds 40, counts as open with 100. The inner select must find at most one
  // settlement for a pair, or the query fails. The receipt's own posting is left out, so it can't
  // pay itself.
  const items = await db.rows<{ no: number; open: number; reference: string }>(sql`
    select "APAR_TRANSNO" as no, apar_refno1 as reference, apar_balance + coalesce((
      select stl_amount from settlements where stl_paying = ${posting} and stl_paid = "APAR_TRANSNO"), 0) as open
    from debtor_detail
    where "APAR_TRANSNO" = any(${numbers}) and "APAR_TRANSNO" <> ${posting} and apar_dbcr_no = ${debtor}`)
  // The key is built from number and open amount together, the same way as the keys that were
  // sent.
  const left = new Map(items.map((item) => [keyFieldOf(item.no, item.open), item]))
  const gone: string[] = []
  const settled = wanted.flatMap((document) => {
    const item = left.get(document.keyField)
    // Open amounts may be negative while totals are compared without sign: -2.49 matches a total
    // of 2.49. An open amount of 0 is refused too.
    if (!item?.open || Math.abs(item.open) !== document.total) {
      const no = Number.parseInt(document.keyField, 10)
      // Names the document by its reference if the debtor still has it, else by the key as it was
      // sent.
      gone.push(items.find((one) => one.no === no)?.reference ?? document.keyField)
      return []
    }
    // Each document can be taken once; a second entry with the same key finds nothing and ends up
    // among the refused.
    left.delete(document.keyField)
    return { ...document, reference: item.reference }
  })
  // Among the sixty that an envelope of cash pays, nobody finds the one that a colleague has settled meanwhile.
  if (gone.length) throw new AppError(409, 'not_open', areNotOpen, someOf(gone))
  return settled
}

const areNotOpen = 'No longer open with this amount: {{fields}}. Please apply invoices again.'
