/*
 * Gives all debtors and creditors one bank account, then lets a single bookkeeper key journals,
 * claims, receipts, payments and the cash book in turn. The bank account comes before the
 * bookkeeper, from whose creditors addCashBook takes it.
 */
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { openingDay } from '../sales/storeOpeningStock.ts'
import { addCashBook } from './addCashBook.ts'
import { addClaims } from './addClaims.ts'
import { addJournals, addPayments } from './addJournals.ts'
import { addReceipts } from './addReceipts.ts'
import { callBookkeeper } from './bookkeeper.ts'

/** Keys what followed the bills of the past. They must be posted already. */
export async function addBooks(db: Db, today: string): Promise<void> {
  // Takings and payments go through one bank account.
  await db.run(sql`with bank as (select min(mv_target_key2) as account from mapping_value),
    debtors as (update debtormst set dbtr_bank_acno = account from bank)
    update creditormst set crdt_bank_acno = account from bank`)
  const bookkeeper = await callBookkeeper(db, today)
  const weekly: string[] = []
  // Counts back from today, so today is always the last day and the opening day is left out. If
  // that was 20 days ago, the list holds the days 14, 7 and 0 days back.
  for (let day = today; day > openingDay(today); day = addDays(day, -7)) weekly.unshift(day)
  await addJournals(bookkeeper, weekly)
  await addClaims(bookkeeper, weekly)
  await addReceipts(bookkeeper)
  await addPayments(bookkeeper)
  await addCashBook(bookkeeper)
  await db.run(sql`analyze ledger_header, debtor_detail, creditor_detail, settlements, middle_receipt_ack`)
}
