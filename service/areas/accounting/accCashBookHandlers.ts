/*
 * Answers the calls of the cash book. The saving handlers reshape what was sent and pass it on
 * with the whole call, while the searches of claims, refunds and journals need only the database.
 * More is done here for the account pickers, the search of receipts and the terms of a return,
 * which are worked out from parts and summed. A batch or return terms that can't be found throw
 * notFound instead of giving an empty answer.
 */
import type { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { account } from '../../../common/dictionary/accounting/account.ts'
import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { middleReceiptAck } from '../../../common/dictionary/accounting/middleReceiptAck.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { creditOfPiece, creditReturn } from '../../../common/rules/creditReturn.ts'
import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { notFound } from '../../core/appError.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { listOf } from '../../entities/conditions.ts'
import { getOptions } from '../../entities/getOptions.ts'
import { search } from '../../entities/read.ts'
import { accountKinds } from './accountKinds.ts'
import { listedEntries } from './cashEntryRule.ts'
import { readCounter } from './counters.ts'
import { listClaimMemos, listDirectRefunds, listJournals } from './listKeyed.ts'
import { readReturnTerms } from './readReturnTerms.ts'
import { saveCashEntry } from './saveCashEntry.ts'
import { saveClaim } from './saveClaim.ts'
import { createJournal, updateJournal } from './saveJournal.ts'
import { saveReceipt } from './saveReceipt.ts'

/** Accounts of a kind, and those already chosen, whatever has become of them since. */
const pickAccounts = (kind: Sql) => (call: Call, request: Row) => {
  // What is no whole number is dropped here, as the bigint cast below would fail on it: 12, x and
  // 1.5 leave only 12.
  const chosen = listOf(request.pk).map(Number).filter(Number.isSafeInteger)
  // The brackets keep the "or" together beside other conditions. With nothing chosen the array is
  // empty and matches no account, so the kind alone decides; the cast gives even an empty array
  // its type.
  const offered = sql`(${kind} or acct_no = any(${chosen}::bigint[]))`
  return getOptions(call, account, { ...request, attributes: ['acct_no'] }, [offered]) as Promise<never>
}

export const accCashBookHandlers: Handlers<typeof AccCashBook> = {
  getBankAccCode: pickAccounts(accountKinds.BANK),
  getCashAccCode: pickAccounts(accountKinds.CASH),
  getExpensesAccCode: pickAccounts(accountKinds.journal),

  // The two accounts are spread after the header, so they win over fields of the same name in it.
  // A middleTransno of 0 or an empty one is passed on as undefined, not as a number.
  create(call, { lgHeader, cashbookDetail: { bankcashAcc, expensesAcc, middleTransno }, notesValues }) {
    const accounts = { hd_bank_acc: bankcashAcc, hd_expenses_acc: expensesAcc }
    const hd_picture = notesValues?.notes_value as string | undefined
    return saveCashEntry(call, { ...lgHeader, ...accounts, hd_picture }, true, middleTransno || undefined)
  },
  createMiddle: (call, { midLgHeader }) => saveCashEntry(call, midLgHeader, false),
  updateMiddle: (call, { midLgHeader, cashbookDetail }) =>
    saveCashEntry(call, midLgHeader, false, cashbookDetail.middleTransno),
  getMiddleLedgerHeader: (call, fields) =>
    search(call, middleLedgerHeader, fields, undefined, listedEntries(fields)) as Promise<never>,

  // The four values are compared as one row, so a null in any of them matches nothing and ends in
  // notFound.
  async getRefnoBatch({ db }, { refctrl_class, refctrl_code, refctrl_type1, refctrl_type2 }) {
    const data = await db.row(sql`select * from refno_batch_control where refctrl_sys_delete_flag = 0
      and (refctrl_class, refctrl_code, refctrl_type1, refctrl_type2)
        = (${refctrl_class}, ${refctrl_code}, ${refctrl_type1}, ${refctrl_type2})`)
    if (!data) throw notFound()
    return { data }
  },
  getRefno: async ({ db }, { sref_type1, sref_type2 }) => ({ data: await readCounter(db, sref_type1, sref_type2) }),

  saveReceiptAcknowledge: saveReceipt,
  updateReceiptAcknowledge: saveReceipt,
  // Its list begins with today, but a number is looked for on every day: a cheque comes back weeks later.
  getMiddleReceiptAck(call, fields: Row) {
    // Either number is enough to override the day that was sent; the emptied date must be spread
    // last to do so.
    const isNumbered = fields.ra_post_ref || fields.ra_cheque_refno2
    return search(call, middleReceiptAck, { ...fields, ...(isNumbered ? { ra_receipt_date: '' } : {}) }, (row) => {
      row.user_login_name = row._display_ra_user ?? null
    }) as Promise<never>
  },

  async getReturnTerms({ db, session }, { cm_product_no, cm_debtor = null, cm_qty }) {
    const quantity = toPlaces(exact(cm_qty), 6)
    const found = await readReturnTerms(db, cm_debtor, cm_product_no, quantity, todayIn(session.company.timeZone))
    if (!found) throw notFound()
    // Each part is credited on its own terms. The amounts are added as exact decimals, and the sum
    // is rounded to two places only at the end.
    const amounts = found.parts.map((part) => exact(creditReturn(part.terms, part.quantity).amount))
    // Parts may share a price: 5, 5 and 4.5 are told as 5 and 4.5, in the order first met. One
    // part without a sale is enough to make isSold false, unless the quantity is negative.
    return {
      unit: found.unit,
      prices: [...new Set(found.parts.map(({ terms }) => creditOfPiece(terms)))],
      amount: toPlaces(
        amounts.reduce((sum, amount) => sum.plus(amount), zero),
        2,
      ),
      // A minus takes a claim back; where there is none, it says nothing of what was sold.
      isSold: quantity < 0 || found.parts.every(({ sale }) => sale),
    }
  },
  saveClaimMemo: saveClaim,
  searchClaimMemo: ({ db }, asked) => listClaimMemos(db, asked),
  searchDirectRefund: ({ db }, asked) => listDirectRefunds(db, asked),

  // Debtor and creditor journals go through the same functions; the ledger code given here tells
  // them apart.
  saveDebtorJournal: (call, sent) => createJournal(call, 'AR', sent),
  updateDebtorJournal: (call, sent) => updateJournal(call, 'AR', sent),
  searchDebtorJournal: ({ db }, asked) => listJournals(db, 'AR', asked),
  saveCreditorJournal: (call, sent) => createJournal(call, 'AP', sent),
  updateCreditorJournal: (call, sent) => updateJournal(call, 'AP', sent),
  searchCreditorJournal: ({ db }, asked) => listJournals(db, 'AP', asked),
}
