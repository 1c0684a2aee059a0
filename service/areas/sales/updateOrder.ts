/*
 * Changes a stored sales order under its existing key. The header row is locked and checked first,
 * then the order is composed from what was sent, written, and put up for approval again if it is
 * over the limit that prepareOrder reports. The row lock lasts until the transaction ends, so what
 * the checks found in the header still holds when the change is written.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { DocumentHeader, InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { StoredLine } from '../../../common/rules/storedLines.ts'
import { AppError, notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { changeDocument, type DocumentKey } from './changeDocument.ts'
import type { SentRow } from './sentDocument.ts'
import { salesOrder } from './documentKinds.ts'
import { duplicateReference, findTaken, prepareOrder } from './prepareOrder.ts'
import { requestApproval, withdrawRequest } from './requestApproval.ts'

type SentOrder = ActionInput<typeof InventSalesOrder.update>['ordHeader']

/** Replaces what an order says, but for its number. */
export async function updateOrder(
  call: Call,
  sent: SentOrder,
  rows: readonly SentRow[],
): Promise<[DocumentHeader, StoredLine[]]> {
  const { db, session } = call
  const { hd_transno, hd_type1, hd_match_id, ...header } = sent
  // The type that was sent is part of the key, so the order is looked up under that type and never
  // moved to it.
  const key = { hd_doc: salesOrder.doc, hd_transno, hd_type1, hd_type2: header.hd_type2 }
  const old = await lockOrder(db, key)
  // Without an hd_match_id this check is skipped, and the change replaces whatever is stored.
  if (hd_match_id && hd_match_id !== old.hd_match_id)
    throw new AppError(409, 'changed', 'Somebody else has changed this order meanwhile. Please open it again.')
  const { type, composed, isOver } = await prepareOrder(call, header, rows, hd_transno, old.hd_percent ?? 0)
  if (type.bilctrl_unique_your_refno && header.hd_yourno && (await findTaken(db, [header.hd_yourno], key)).size)
    throw duplicateReference()

  for (const line of composed.lines) line.dt_transno = hd_transno
  await changeDocument(call, salesOrder, key, composed)
  // Must run before requestApproval below, or it could take back the new request too.
  await withdrawRequest(db, key)
  // The stored reference and creation date win over composed ones. Zero is right for
  // hd_order_done, since lockOrder refuses completed orders.
  const saved = {
    ...composed.header,
    hd_transno,
    hd_refno: old.hd_refno,
    hd_sys_add_date: old.hd_sys_add_date,
    hd_order_done: 0,
  }
  if (isOver) requestApproval(db, session.userNo, saved)
  return [saved, composed.lines]
}

interface OldOrder {
  hd_refno: string
  hd_sys_add_date: string
  hd_match_id: string | null
  hd_percent: number | null
  hd_order_done: number
  /** Base units that later documents have taken over. */
  taken: number
}

/** Keeps others from the order until it is changed. Completed orders and those partly taken over stay as they are. */
async function lockOrder(db: Db, key: DocumentKey): Promise<OldOrder> {
  // A line of 10 with a backorder of 4 counts 6 as taken; an order without lines counts 0.
  const old = await db.row<OldOrder>(sql`
    select hd_refno, hd_sys_add_date, hd_match_id, hd_percent, hd_order_done,
      (select coalesce(sum(dt_qty - dt_backorder), 0) from ord_detail where dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2) as taken
    from ord_header where hd_doc = ${key.hd_doc} and hd_transno = ${key.hd_transno} and hd_type1 = ${key.hd_type1} and hd_type2 = ${key.hd_type2} for update`)
  if (!old) throw notFound()
  if (old.hd_order_done) throw new AppError(409, 'completed', 'This order is completed and can no longer be changed.')
  if (old.taken)
    throw new AppError(409, 'taken_over', 'Part of this order is already delivered, so it can no longer be changed.')
  return old
}
