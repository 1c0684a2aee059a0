import type { ActionInput } from '../../common/actions/action.ts'
import type { DocumentHeader, InventSalesOrder } from '../../common/actions/inventSalesOrder.ts'
import type { StoredLine } from '../../common/rules/storedLines.ts'
import { AppError, badRequest, notFound } from '../core/appError.ts'
import type { Call } from '../core/call.ts'
import { Joined } from '../core/joined.ts'
import type { Db } from '../database/database.ts'
import { sql } from '../database/sql.ts'
import { changeDocument } from './changeDocument.ts'
import { checkLines, isOverLimit } from './checkOrder.ts'
import { composeDocument, type SentHeader } from './composeDocument.ts'
import type { SentRow } from './composeLine.ts'
import { salesOrder } from './documentKinds.ts'
import { readBasis } from './readBasis.ts'
import { requestApproval, withdrawRequest } from './requestApproval.ts'
import { type NewDocument, storeDocuments, temporarySeries } from './storeDocuments.ts'

type Saved = [DocumentHeader, StoredLine[]]

interface NewOrder extends NewDocument {
  userNo: number
  /** Your reference, where the document type wants every one to be another. */
  unique: string | null
  isOver: boolean
}

/** Works a new order out. It is stored together with others of the same moment. One over the debtor's limit waits for an approval. */
export async function createOrder(call: Call, header: SentHeader, rows: readonly SentRow[]): Promise<Joined<NewOrder>> {
  const { userNo, login } = call.session
  const { type, composed, isOver } = await prepare(call, header, rows)
  const series = composed.header.hd_idocstat_code === 'New' ? temporarySeries : { doc: type.bilctrl_doc, type: type.bilctrl_type, name: type.bilctrl_name }
  return new Joined(
    { ...composed, series, userNo, user: `${call.address}:${login}`, unique: type.bilctrl_unique_your_refno ? (header.hd_yourno ?? null) : null, isOver },
    storeOrders,
  )
}

async function storeOrders(db: Db, orders: readonly NewOrder[]): Promise<(Saved | AppError)[]> {
  const taken = await findTaken(
    db,
    orders.flatMap(({ unique }) => unique ?? []),
  )
  const repeated = orders.filter(({ unique }, index) => unique && (taken.has(unique) || orders.findIndex((other) => other.unique === unique) < index))
  const stored = orders.filter((order) => !repeated.includes(order))
  if (stored.length) await storeDocuments(db, salesOrder, stored)
  for (const { isOver, header, userNo } of stored) if (isOver) requestApproval(db, userNo, header)
  return orders.map((order) => (repeated.includes(order) ? duplicateReference() : [{ ...order.header, hd_order_done: 0 }, order.lines]))
}

interface OldHeader {
  hd_refno: string
  hd_sys_add_date: string
  hd_order_done: number
  hd_match_id: string | null
  hd_percent: number | null
  /** Base units that later documents have taken over. */
  taken: number
}

/** Replaces what an order says, but for its number. Completed orders and those partly taken over stay as they are. */
export async function updateOrder(call: Call, sent: ActionInput<typeof InventSalesOrder.update>['ordHeader'], rows: readonly SentRow[]): Promise<Saved> {
  const { db, session } = call
  const { hd_transno, hd_type1, hd_match_id, ...header } = sent
  const key = { hd_doc: salesOrder.doc, hd_transno, hd_type1, hd_type2: header.hd_type2 }
  const old = await db.row<OldHeader>(sql`
    select hd_refno, hd_sys_add_date, hd_order_done, hd_match_id, hd_percent,
      (select coalesce(sum(dt_qty - dt_backorder), 0) from ord_detail where dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2) as taken
    from ord_header where hd_doc = ${key.hd_doc} and hd_transno = ${hd_transno} and hd_type1 = ${hd_type1} and hd_type2 = ${key.hd_type2} for update`)
  if (!old) throw notFound()
  if (old.hd_order_done) throw new AppError(409, 'completed', 'This order is completed and can no longer be changed.')
  if (old.taken) throw new AppError(409, 'taken_over', 'Part of this order is already delivered, so it can no longer be changed.')
  if (hd_match_id && hd_match_id !== old.hd_match_id)
    throw new AppError(409, 'changed', 'Somebody else has changed this order meanwhile. Please open it again.')

  const { type, composed, isOver } = await prepare(call, header, rows, hd_transno, old.hd_percent ?? 0)
  if (type.bilctrl_unique_your_refno && header.hd_yourno && (await findTaken(db, [header.hd_yourno], key)).size) throw duplicateReference()
  for (const line of composed.lines) line.dt_transno = hd_transno
  await changeDocument(call, salesOrder, key, composed)
  const saved = { ...composed.header, hd_transno, hd_refno: old.hd_refno, hd_sys_add_date: old.hd_sys_add_date, hd_order_done: 0 }
  await withdrawRequest(db, key)
  if (isOver) requestApproval(db, session.userNo, saved)
  return [saved, composed.lines]
}

/** Works an order out and checks it. `transno` and `percent` are those of the stored order. */
async function prepare(call: Call, header: SentHeader, rows: readonly SentRow[], transno = 0, percent = 0) {
  if (!rows.length) throw badRequest('You need to have at least 1 rows to proceed!', ['ordDetail'])
  const products = [...new Set(rows.map(({ dt_prdcode }) => dt_prdcode).filter(Boolean))]
  const basis = await readBasis(call.db, salesOrder.doc, header.hd_type2, header.hd_customer, products, header.hd_trandate)
  const { settings, type, party } = basis
  // Where the field is switched off, no one can have typed a discount.
  const composed = composeDocument(
    salesOrder,
    basis,
    { ...header, bill_discount_by_percent: settings.hasBillDiscount ? header.bill_discount_by_percent : percent },
    rows,
    call.session.userNo,
  )
  if (settings.hasServerChecks) checkLines(basis, composed.lines)
  const isOver = settings.hasServerChecks && (await isOverLimit(call.db, party, composed.header.hd_amount, transno, type.bilctrl_name))
  if (isOver) Object.assign(composed.header, { hd_idocstat_code: 'New', hd_idocstat_id: type.waiting_id })
  return { type, composed, isOver }
}

/** Which of these references other orders already have. */
async function findTaken(db: Db, references: readonly string[], but = { hd_transno: 0, hd_type2: '' }): Promise<Set<string>> {
  if (!references.length) return new Set()
  // Whoever saves references at this moment waits, so that only one of two equal ones is found free.
  await db.run(sql`select pg_advisory_xact_lock(hashtext(current_schema()))`)
  const taken = await db.rows<{ hd_yourno: string }>(
    sql`select hd_yourno from ord_header where hd_yourno = any(${references}) and (hd_transno, hd_type2) <> (${but.hd_transno}, ${but.hd_type2})`,
  )
  return new Set(taken.map(({ hd_yourno }) => hd_yourno))
}

const duplicateReference = () => new AppError(409, 'duplicate', 'Duplicate Your Refno. Record not saved.', ['hd_yourno'])
