import { AppError } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { postBills } from '../ledger/postBills.ts'
import type { ComposedHeader } from './composeDocument.ts'
import { composePurchase, type SentPurchase } from './composePurchase.ts'
import { purchaseBill } from './documentKinds.ts'
import { readPurchaseBasis } from './readPurchaseBasis.ts'
import { insertPast, numberDocuments, storeDocuments } from './storeDocuments.ts'
import { seriesOf } from './takeNumbers.ts'

/**
 * Stores suppliers' bills, all or none: numbers, stock, what is owed, the ledger. Answers their headers. `moments` tells
 * when each was entered, where that was in the past; no audit log goes back there.
 */
export async function storePurchases(
  call: Call,
  bills: readonly SentPurchase[],
  moments?: readonly string[],
): Promise<ComposedHeader[]> {
  if (!bills.length) return []
  const { db, session, address } = call
  const basis = await readPurchaseBasis(db, bills)
  const user = `${address}:${session.login}`
  const documents = bills.map((bill, index) => {
    const { type, ...document } = composePurchase(basis, bill, `bills.${index}`, session.userNo)
    return { ...document, series: seriesOf(type), user }
  })
  const headers = documents.map(({ header }) => header)
  await lockBooks(db)
  await refuseRepeated(db, headers)
  if (!moments) await storeDocuments(db, purchaseBill, documents)
  else {
    for (const [place, hd_sys_add_date] of moments.entries())
      Object.assign(headers[place]!, { hd_sys_add_date, hd_sys_last_mod_date: hd_sys_add_date, hd_match_id: null })
    await numberDocuments(db, documents)
    await insertPast(db, purchaseBill, documents)
    await postBills(db, documents)
  }
  return headers
}

/** A supplier numbers his bills, so the same number again is the same bill. The caller holds the lock of the books. */
async function refuseRepeated(db: Db, headers: readonly ComposedHeader[]) {
  const given = headers.flatMap(({ hd_customer, hd_yourno }, place) =>
    hd_yourno ? { place, party: hd_customer, reference: hd_yourno } : [],
  )
  const repeated = await db.row<{ place: number }>(sql`
    with given as (select * from json_to_recordset(${JSON.stringify(given)}::json)
      as given (place integer, party integer, reference text))
    select place from given where exists (select from bill_header
        where hd_doc = ${purchaseBill.doc} and hd_customer = party and hd_yourno = reference and hd_active <> 9)
      or exists (select from given earlier where earlier.place < given.place
        and (earlier.party, earlier.reference) = (given.party, given.reference))
    order by place limit 1`)
  if (repeated)
    throw new AppError(409, 'duplicate', 'Duplicate Your Refno. Record not saved.', [
      `bills.${repeated.place}.hd_yourno`,
    ])
}
