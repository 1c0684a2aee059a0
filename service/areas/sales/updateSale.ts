import type { InputOf } from '../../../common/actions/action.ts'
import type { changedHeader, DocumentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { StoredLine } from '../../../common/rules/storedLines.ts'
import { AppError, notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { takeBackBill } from '../ledger/postBills.ts'
import { changeDocument } from './changeDocument.ts'
import { isOverLimit } from './checkSale.ts'
import type { ComposedHeader } from './composeDocument.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import { type Kept, prepareSale } from './prepareSale.ts'
import { readOwed } from './readOwed.ts'
import { holdBack, requestApproval, withdrawRequest } from './requestApproval.ts'
import type { SaleKind } from './saleKinds.ts'
import type { SentRow } from './sentDocument.ts'
import { bookDocuments } from './storeDocuments.ts'
import { takenReferences } from './takenReferences.ts'

/** Replaces what an order or an invoice says, but for its number and its store. An invoice is booked anew. */
export async function updateSale(
  call: Call,
  kind: SaleKind,
  { hd_transno, hd_type1, hd_match_id, ...sent }: InputOf<typeof changedHeader>,
  rows: readonly SentRow[],
): Promise<[DocumentHeader, StoredLine[]]> {
  const { db } = call
  const { document } = kind
  const key = { hd_doc: document.doc, hd_transno, hd_type1, hd_type2: sent.hd_type2 }
  const [, old] = await Promise.all([lockBooks(db), readOld(db, kind, key)])
  const sale = await prepareSale(call, kind, sent, rows, old)
  // An approval has given it another number.
  if (!old) throw notFound(changedMeanwhile)
  refuseClosed(old, hd_match_id)
  if (document.isBooked) await takeBackBill(db, key)

  const { header, lines } = sale
  // Where every document of its type needs a decision, each new form of it does.
  const mustWait = [header, old].some((form) => form.hd_idocstat_code === 'New')
  const { hd_refno, hd_sys_add_date, hd_sys_add_user, hd_idocstat_code, hd_idocstat_id } = old
  Object.assign(header, { hd_transno, hd_refno, hd_sys_add_date, hd_sys_add_user, hd_idocstat_code, hd_idocstat_id })
  for (const line of lines) line.dt_transno = hd_transno
  const [owed, claimReference] = await Promise.all([
    readOwed(db, [header.hd_customer], key),
    takenReferences(db, [sale]),
  ])
  const refusal = claimReference(sale)
  if (refusal) throw refusal
  const counted = old.hd_active === 1 && old.hd_customer === header.hd_customer ? old.hd_amount : 0
  const isOver = isOverLimit(sale, owed.get(header.hd_customer)!, header.hd_amount, counted)
  if (isOver || mustWait) holdBack(sale)

  await Promise.all([changeDocument(call, document, sale), withdrawRequest(db, key)])
  await bookDocuments(db, document, [sale])
  if (!header.hd_active) requestApproval(db, header, isOver)
  return [header, lines]
}

type Old = Kept &
  ComposedHeader & {
    hd_order_done?: number
    /** Base units that later documents have taken over. */
    taken: number
  }

function readOld(db: Db, { document, isOwn }: SaleKind, key: DocumentKey): Promise<Old | undefined> {
  return db.row<Old>(sql`select * from ${name(document.header.table)}, (
      select array_agg(dt_prdcode) as products, coalesce(sum(dt_qty - dt_backorder), 0) as taken
      from ${name(document.lines.table)} where ${isLineOf(key)}) lines
    where ${isHeaderOf(key)} and ${isOwn}`)
}

const changedMeanwhile = 'Somebody else has changed this document meanwhile. Please open it again.'

/** `seen` marks the form of the document that the user has changed. */
function refuseClosed(old: Old, seen: string | null | undefined) {
  if (old.hd_active === 9)
    throw new AppError(409, 'cancelled', 'This document is cancelled and can no longer be changed.')
  if (seen && seen !== old.hd_match_id) throw new AppError(409, 'changed', changedMeanwhile)
  if (old.hd_order_done) throw new AppError(409, 'completed', 'This order is completed and can no longer be changed.')
  if (old.taken)
    throw new AppError(409, 'taken_over', 'Part of this order is already delivered, so it can no longer be changed.')
}
