import type { Row } from '../core/call.ts'
import { differencesOf, type Snapshot } from './snapshotOf.ts'

const postings = ['ledger_header', 'ledger_detail', 'debtor_detail', 'creditor_detail']
const isCancelled = (table: string, { hd_active, lg_active, apar_active }: Row) =>
  postings.includes(table) && [hd_active, lg_active, apar_active].includes(9)

const numbers = /^(hd_match_id|move_no|ra_status|lg_transno|APAR_TRANSNO|stl_paying|stl_paid)$|_posting$/
const logs = ['header', 'detail', 'ord_header', 'ord_detail', 'bill_header', 'bill_detail'].map((log) => `audit_${log}`)

/**
 * What saving documents has changed, but for what each save may leave: times, the log with the former documents, the
 * cancelled former posting, the number of the new one, and the status of a receipt.
 */
export const changesBetween = (before: Snapshot, after: Snapshot, without: readonly string[] = []): string[] =>
  differencesOf(before, after, {
    without: [...logs, ...without],
    isRowLeftOut: isCancelled,
    isLeftOut: (table, column) => numbers.test(column) || (table === 'ledger_header' && column === 'hd_transno'),
  })
