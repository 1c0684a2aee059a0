import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Table } from '../../../common/dictionary/table.ts'

/** What tells one kind of sales or purchase document from another. */
export interface DocumentKind {
  /** Class, as `hd_doc` has it. */
  doc: string
  /** "AR" sales, "AP" purchases. */
  side: string
  header: Table
  lines: Table
  headerAudit: Table
  lineAudit: Table
  /** Word for it in the audit log. */
  module: string
  /** It enters the ledger and moves stock. */
  isBooked: boolean
}

const kind = (doc: string, tables: 'Order' | 'Bill', module: string): DocumentKind => ({
  doc,
  side: doc.slice(0, 2),
  header: tableOf(`${tables}Header`)!,
  lines: tableOf(`${tables}Detail`)!,
  headerAudit: tableOf(`Audit${tables}Header`)!,
  lineAudit: tableOf(`Audit${tables}Detail`)!,
  module,
  isBooked: tables === 'Bill',
})

export const salesOrder = kind('AR-ORD', 'Order', 'so')
export const salesBill = kind('AR-BIL', 'Bill', 'inv')
export const purchaseOrder = kind('AP-ORD', 'Order', 'po')
export const purchaseBill = kind('AP-BIL', 'Bill', 'pinv')
