import type { Table } from '../../../common/dictionary/table.ts'
import { AppError, badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { parse } from '../../entities/conditions.ts'
import { checkLines, isOverLimit } from './checkOrder.ts'
import { composeDocument } from './composeDocument.ts'
import type { SentHeader } from './sentDocument.ts'
import type { SentRow } from './sentDocument.ts'
import { salesOrder } from './documentKinds.ts'
import { readBasis } from './readBasis.ts'

/** Works an order out and checks it. `transno` and `percent` are those of the stored order. */
export async function prepareOrder(call: Call, sent: SentHeader, rows: readonly SentRow[], transno = 0, percent = 0) {
  if (!rows.length) throw badRequest('You need to have at least 1 rows to proceed!', ['ordDetail'])
  checkValues(salesOrder.header, sent)
  for (const row of rows) checkValues(salesOrder.lines, { ...row, dt_amount: row.promotion_price })
  const products = [...new Set(rows.map(({ dt_prdcode }) => dt_prdcode).filter(Boolean))]
  const basis = await readBasis(call.db, salesOrder.doc, sent, products, transno)
  const { settings, type, party, owed } = basis
  // Where the field is switched off, no one can have typed a discount.
  const header = settings.hasBillDiscount ? sent : { ...sent, bill_discount_by_percent: percent }
  const composed = composeDocument(salesOrder, basis, header, rows, call.session.userNo)
  if (settings.hasServerChecks) checkLines(basis, composed.lines)
  const isOver = settings.hasServerChecks && isOverLimit(party, owed, composed.header.hd_amount)
  if (isOver) Object.assign(composed.header, { hd_idocstat_code: 'New', hd_idocstat_id: type.waiting_id })
  return { type, composed, isOver }
}

/** Refuses what its column can't hold, such as too long a text. */
function checkValues(table: Table, sent: Readonly<Record<string, unknown>>) {
  for (const [field, value] of Object.entries(sent)) if (value && field in table.columns) parse(table, field, value)
}

/** Which of these references other orders already have. */
export async function findTaken(
  db: Db,
  references: readonly string[],
  but = { hd_transno: 0, hd_type2: '' },
): Promise<Set<string>> {
  if (!references.length) return new Set()
  // Whoever saves references at this moment waits, so that only one of two equal ones is found free.
  await db.run(sql`select pg_advisory_xact_lock(hashtext(current_schema()))`)
  const taken = await db.rows<{ hd_yourno: string }>(sql`
    select hd_yourno from ord_header where hd_yourno = any(${references}) and (hd_transno, hd_type2) <> (${but.hd_transno}, ${but.hd_type2})`)
  return new Set(taken.map(({ hd_yourno }) => hd_yourno))
}

export const duplicateReference = () =>
  new AppError(409, 'duplicate', 'Duplicate Your Refno. Record not saved.', ['hd_yourno'])
