import { AppError } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { postBills } from '../ledger/postBills.ts'
import type { Composed, ComposedHeader } from './composeDocument.ts'
import { composePurchase, type SentPurchase } from './composePurchase.ts'
import { type DocumentKind, purchaseBill } from './documentKinds.ts'
import { takenBack } from './deliveries/goods.ts'
import { OpenOrders } from './deliveries/OpenOrders.ts'
import { readPurchaseBasis } from './readPurchaseBasis.ts'
import { insertPast, numberDocuments, storeDocuments } from './storeDocuments.ts'
import { seriesOf } from './takeNumbers.ts'

/**
 * Stores suppliers' bills, or orders to them, all or none: numbers, stock, what is owed, the ledger. Bills deliver the
 * orders. Answers their headers. `moments` tells when each was entered, where that was in the past; no audit log goes
 * back there.
 */
export async function storePurchases(
  call: Call,
  kind: DocumentKind,
  sent: readonly SentPurchase[],
  moments?: readonly string[],
): Promise<ComposedHeader[]> {
  if (!sent.length) return []
  const { db, session, address } = call
  const basis = await readPurchaseBasis(db, kind, sent)
  const user = `${address}:${session.login}`
  const list = kind.isBooked ? 'bills' : 'orders'
  const documents = sent.map((one, index) => {
    const { type, ...document } = composePurchase(kind, basis, one, `${list}.${index}`, session.userNo)
    return { ...document, series: seriesOf(type), user }
  })
  const headers = documents.map(({ header }) => header)
  await lockBooks(db)
  if (kind.isBooked) await refuseRepeated(db, headers)
  if (!moments) {
    const orders = await deliverPurchases(db, kind, documents)
    await storeDocuments(db, kind, documents)
    for (const statement of orders.write()) db.atEnd(statement)
  } else {
    for (const [place, hd_sys_add_date] of moments.entries())
      Object.assign(headers[place]!, { hd_sys_add_date, hd_sys_last_mod_date: hd_sys_add_date, hd_match_id: null })
    await numberDocuments(db, documents)
    await insertPast(db, kind, documents)
    await postBills(db, documents)
  }
  return headers
}

/** A bill takes off what it brings, and an order what it takes back, from what its supplier has still to bring. */
async function deliverPurchases(db: Db, { isBooked }: DocumentKind, documents: readonly Composed[]) {
  const bringing = documents.map(({ header, lines }) => ({
    header,
    lines: isBooked ? lines : takenBack(lines),
  }))
  const orders = await OpenOrders.of(db, bringing)
  for (const [place, bill] of bringing.entries()) {
    if (!isBooked) orders.add(documents[place]!)
    orders.deliver(bill)
  }
  return orders
}

/**
 * A supplier numbers his bills, many anew each year, so the same number in the same year is the same bill. The caller
 * holds the lock of the books.
 */
async function refuseRepeated(db: Db, headers: readonly ComposedHeader[]) {
  const given = headers.flatMap(({ hd_customer, hd_yourno, hd_trandate }, place) =>
    hd_yourno ? { place, party: hd_customer, reference: hd_yourno, year: Number(hd_trandate.slice(0, 4)) } : [],
  )
  const repeated = await db.row<{ place: number }>(sql`
    with given as (select * from json_to_recordset(${JSON.stringify(given)}::json)
      as given (place integer, party integer, reference text, year integer))
    select place from given where exists (select from bill_header
        where hd_doc = ${purchaseBill.doc} and hd_customer = party and hd_yourno = reference
          and extract(year from hd_trandate) = year and hd_active <> 9)
      or exists (select from given earlier where earlier.place < given.place
        and (earlier.party, earlier.reference, earlier.year) = (given.party, given.reference, given.year))
    order by place limit 1`)
  if (repeated)
    throw new AppError(409, 'duplicate', 'Duplicate Your Refno. Record not saved.', [
      `bills.${repeated.place}.hd_yourno`,
    ])
}
