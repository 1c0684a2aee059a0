/*
 * Gathers the accounting call declarations into one record, each under the name it is exported by.
 */
import { AccCashBook } from './accCashBook.ts'
import { ReportCreditor, ReportDebtor } from './partyReports.ts'
import { ReportBillDetailBalance } from './reportBillDetailBalance.ts'
import { ReportLedger } from './reportLedger.ts'

export const accountingResources = {
  AccCashBook,
  ReportBillDetailBalance,
  ReportCreditor,
  ReportDebtor,
  ReportLedger,
}
