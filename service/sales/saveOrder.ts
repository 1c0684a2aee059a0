import type { ActionInput } from '../../common/actions/action.ts'
import type { DocumentHeader, InventSalesOrder } from '../../common/actions/inventSalesOrder.ts'
import type { StoredLine } from '../../common/rules/storedLines.ts'
import { AppError, badRequest, notFound } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import { sql } from '../database/sql.ts'
import { changeDocument } from './changeDocument.ts'
import { newAuditId } from './audits.ts'
import { checkLines, isOverLimit } from './checkOrder.ts'
import { type Composed, composeDocument, type SentHeader } from './composeDocument.ts'
import type { SentRow } from './composeLine.ts'
import { salesOrder } from './documentKinds.ts'
import { type Basis, readBasis } from './readBasis.ts'
import { requestApproval, withdrawRequest } from './requestApproval.ts'
import { storeDocument, temporarySeries } from './storeDocument.ts'

type Saved = [DocumentHeader, StoredLine[]]

/** Stores a new order under the next number of its series. One over the debtor's limit waits for an approval. */
export async function createOrder(call: Call, header: SentHeader, rows: readonly SentRow[]): Promise<Saved> {
  const { basis, composed, auditId, isOver } = await prepare(call, header, rows)
  const isWaiting = composed.header.hd_idocstat_code === 'New'
  const { bilctrl_doc, bilctrl_type, bilctrl_name } = basis.type
  const numbered = await storeDocument(call, salesOrder, isWaiting ? temporarySeries : { doc: bilctrl_doc, type: bilctrl_type, name: bilctrl_name }, auditId, composed)
  return finish(call, { ...composed.header, ...numbered }, composed.lines, isOver)
}

interface OldHeader extends Row {
  hd_order_done: number
  hd_match_id: string | null
  hd_percent: number | null
  /** Base units that later documents have taken over. */
  taken: number
}

/** Replaces what an order says, but for its number. Completed orders and those partly taken over stay as they are. */
export async function updateOrder(call: Call, sent: ActionInput<typeof InventSalesOrder.update>['ordHeader'], rows: readonly SentRow[]): Promise<Saved> {
  const { hd_transno, hd_type1, hd_match_id, ...header } = sent
  const key = { hd_doc: salesOrder.doc, hd_transno, hd_type1, hd_type2: header.hd_type2 }
  const old = await call.db.row<OldHeader>(sql`
    select hd_refno, hd_sys_add_date, hd_sys_add_user, hd_order_done, hd_match_id, hd_percent,
      (select coalesce(sum(dt_qty - dt_backorder), 0) from ord_detail where dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2) as taken
    from ord_header where hd_doc = ${key.hd_doc} and hd_transno = ${hd_transno} and hd_type1 = ${hd_type1} and hd_type2 = ${key.hd_type2} for update`)
  if (!old) throw notFound()
  if (old.hd_order_done) throw new AppError(409, 'completed', 'This order is completed and can no longer be changed.')
  if (old.taken) throw new AppError(409, 'taken_over', 'Part of this order is already delivered, so it can no longer be changed.')
  if (hd_match_id && hd_match_id !== old.hd_match_id) throw new AppError(409, 'changed', 'Somebody else has changed this order meanwhile. Please open it again.')
  const { composed, auditId, isOver } = await prepare(call, header, rows, hd_transno, old.hd_percent ?? 0)
  await changeDocument(call, salesOrder, key, auditId, composed)
  if (!isOver) await withdrawRequest(call.db, key)
  const { hd_refno, hd_sys_add_date, hd_sys_add_user } = old
  return finish(call, { ...composed.header, hd_transno, hd_refno, hd_sys_add_date, hd_sys_add_user }, composed.lines, isOver)
}

/** Works an order out and checks it. `transno` and `percent` are those of the stored order. */
async function prepare(call: Call, header: SentHeader, rows: readonly SentRow[], transno = 0, percent = 0) {
  if (!rows.length) throw badRequest('You need to have at least 1 rows to proceed!', ['ordDetail'])
  const products = [...new Set(rows.map(({ dt_prdcode }) => dt_prdcode).filter(Boolean))]
  const basis = await readBasis(call.db, salesOrder.doc, header.hd_type2, header.hd_customer, products, header.hd_trandate)
  const { settings, type, party } = basis
  // Where the field is switched off, no one can have typed a discount.
  const composed = composeDocument(salesOrder, basis, { ...header, bill_discount_by_percent: settings.hasBillDiscount ? header.bill_discount_by_percent : percent }, rows)
  if (type.bilctrl_unique_your_refno && header.hd_yourno) await checkReference(call, header.hd_yourno, transno, type.bilctrl_name)
  if (settings.hasServerChecks) checkLines(basis, composed.lines)
  const isOver = settings.hasServerChecks && (await isOverLimit(call.db, party, composed.header.hd_amount, transno, type.bilctrl_name))
  if (isOver) Object.assign(composed.header, { hd_idocstat_code: 'New', hd_idocstat_id: type.waiting_id })
  const auditId = newAuditId()
  stamp(call, composed, auditId, !transno)
  return { basis, composed, auditId, isOver }
}

/** Whoever saves the same reference at this moment waits, so that only one of them finds it free. */
async function checkReference({ db }: Call, reference: string, transno: number, type: string) {
  await db.run(sql`select pg_advisory_xact_lock(hashtext(current_schema() || ${reference}))`)
  const taken = await db.row(sql`select from ord_header where hd_yourno = ${reference} and (hd_transno, hd_type2) <> (${transno}, ${type}) limit 1`)
  if (taken) throw new AppError(409, 'duplicate', 'Duplicate Your Refno. Record not saved.', ['hd_yourno'])
}

function stamp({ session }: Call, { header, lines }: Composed, auditId: string, isNew: boolean) {
  const now = new Date().toISOString()
  Object.assign(header, { hd_order_done: 0, hd_match_id: auditId, hd_sys_last_mod_date: now, hd_sys_last_mod_user: session.userNo }, isNew && { hd_sys_add_date: now, hd_sys_add_user: session.userNo })
  for (const line of lines) Object.assign(line, { dt_sys_last_mod_date: now, dt_sys_last_mod_user: session.userNo })
}

async function finish(call: Call, header: Row, lines: Composed['lines'], isOver: boolean): Promise<Saved> {
  const saved = header as unknown as DocumentHeader
  if (isOver) await requestApproval(call, saved)
  return [saved, lines.map((line) => ({ ...line, dt_transno: saved.hd_transno }))]
}
