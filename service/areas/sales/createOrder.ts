/*
 * Works out one order for each call, then stores those that come together as a single lot.
 * `createOrder` does what concerns its own call and wraps the result in a `Joined` with
 * `storeOrders`, which receives the whole lot and answers with rows or a refusal for each order,
 * in the order given.
 */
import type { Call } from '../../core/call.ts'
import { Joined } from '../../core/joined.ts'
import type { Db } from '../../database/database.ts'
import type { SentHeader } from './sentDocument.ts'
import type { SentRow } from './sentDocument.ts'
import { salesOrder } from './documentKinds.ts'
import { duplicateReference, findTaken, prepareOrder } from './prepareOrder.ts'
import { requestApproval } from './requestApproval.ts'
import { type NewDocument, storeDocuments } from './storeDocuments.ts'
import { temporarySeries } from './takeNumbers.ts'

interface NewOrder extends NewDocument {
  userNo: number
  /** Your reference, where the document type wants every one to be another. */
  unique: string | null
  /** Over the debtor's limit: it waits for an approval. */
  isOver: boolean
}

/** Works a new order out. It is stored together with others of the same moment. */
export async function createOrder(call: Call, header: SentHeader, rows: readonly SentRow[]): Promise<Joined<NewOrder>> {
  const { userNo, login } = call.session
  const { type, composed, isOver } = await prepareOrder(call, header, rows)
  const isWaiting = composed.header.hd_idocstat_code === 'New'
  const order: NewOrder = {
    ...composed,
    series: isWaiting ? temporarySeries : { doc: type.bilctrl_doc, type: type.bilctrl_type, name: type.bilctrl_name },
    user: `${call.address}:${login}`,
    userNo,
    unique: type.bilctrl_unique_your_refno ? (header.hd_yourno ?? null) : null,
    isOver,
  }
  return new Joined(order, storeOrders)
}

async function storeOrders(db: Db, orders: readonly NewOrder[]) {
  const references = orders.flatMap(({ unique }) => unique ?? [])
  const taken = await findTaken(db, references)
  // The first of equal references in a lot wins: of A, B, A the third finds A at place 0, before
  // its own 2, and is refused, while the first finds itself. Null repeats nothing.
  const isRepeated = ({ unique }: NewOrder, index: number) =>
    unique !== null && (taken.has(unique) || orders.findIndex((other) => other.unique === unique) < index)
  const stored = orders.filter((order, index) => !isRepeated(order, index))
  if (stored.length) await storeDocuments(db, salesOrder, stored)
  for (const { isOver, header, userNo } of stored) if (isOver) requestApproval(db, userNo, header)
  // Goes over all orders, not just the stored ones, so that each answer keeps its order's place.
  return orders.map((order, index) =>
    isRepeated(order, index) ? duplicateReference() : [{ ...order.header, hd_order_done: 0 }, order.lines],
  )
}
