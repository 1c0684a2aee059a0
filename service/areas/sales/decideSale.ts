import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, names, sql } from '../../database/sql.ts'
import { type FormerBill, postAgain } from '../ledger/postAgain.ts'
import { auditChange, newAuditId } from './audits.ts'
import { setHeader } from './changeDocument.ts'
import type { Composed, ComposedHeader, ComposedLine } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import { type CountedForm, findCounted, soldTo } from './findCounted.ts'
import { OpenOrders } from './OpenOrders.ts'
import type { TypeRow } from './readBasis.ts'
import { deliverLate } from './readLaterSales.ts'
import { readDelivered } from './readOpenOrders.ts'
import { saleKindOf } from './saleKinds.ts'
import { seriesOf, takeNumbers, writeReference } from './takeNumbers.ts'

/**
 * Makes an approved sale one like all others, and books it. In place of a temporary number it gets the next of its
 * type's own series. Answers the key that it has from now on.
 */
export async function confirmSale(call: Call, key: DocumentKey): Promise<DocumentKey> {
  const { db } = call
  const { document } = saleKindOf(key.hd_doc)
  const type = (await db.row<TypeRow & { bilctrl_cur_no: number }>(sql`
    select bilctrl_doc, bilctrl_type, bilctrl_name, bilctrl_cur_no, idocstat_id, idocstat_code from bill_control
    left join invdoc_status on idocstat_type1 = bilctrl_doc and idocstat_type2 = bilctrl_name and idocstat_code <> 'New'
    where bilctrl_doc = ${key.hd_doc} and bilctrl_name = ${key.hd_type2}
    order by bilctrl_sys_delete_flag, bilctrl_type, idocstat_sort limit 1`))!
  const [counted, waiting] = await Promise.all([
    findCounted(db, key),
    db.row<ComposedHeader>(sql`select * from ${name(document.header.table)} where ${isHeaderOf(key)}`),
  ])
  const isTemporary = key.hd_transno > type.bilctrl_cur_no
  const [taken] = isTemporary ? await takeNumbers(db, [{ ...seriesOf(type), count: 1 }]) : []
  const confirmed = await setState(call, key, {
    hd_active: 1,
    hd_idocstat_code: type.idocstat_code ?? 'Confirmed',
    hd_idocstat_id: type.idocstat_id,
    ...(taken && { hd_transno: taken.first, hd_refno: writeReference(taken, taken.first) }),
  })
  const sale = await bookStored(db, document, confirmed, { lines: counted?.lines ?? [], isAlike: false })
  if (document.isBooked) {
    const before = soldTo(sale.header.hd_customer, counted)
    const invoice = { ...sale, before, savedAt: waiting!.hd_sys_last_mod_date }
    const orders = await OpenOrders.of(db, [invoice])
    orders.deliver(invoice)
    for (const statement of orders.write()) db.atEnd(statement)
  } else await openAgain(db, sale, counted?.since ?? sale.header.hd_sys_add_date)
  return confirmed
}

/**
 * Undoes a change that was denied: the sale is again what it was when it last counted. One that never did is cancelled.
 * It has counted nowhere while it waited, so nothing is to be taken back. True when the sale stands.
 */
export async function denySale(call: Call, key: DocumentKey): Promise<boolean> {
  const counted = await findCounted(call.db, key)
  if (counted) await undoChanges(call, key, counted)
  else await setState(call, key, { hd_active: 9, hd_idocstat_code: 'Cancelled', hd_idocstat_id: null })
  return Boolean(counted)
}

/** Brings a document back as it was before a change. */
async function undoChanges(call: Call, key: DocumentKey, { change, since, lines: former }: CountedForm): Promise<void> {
  const { document } = saleKindOf(key.hd_doc)
  const { header, headerAudit, lines, lineAudit } = document
  const headerFields = names(Object.keys(header.columns).filter((field) => field in headerAudit.columns))
  const lineFields = names(Object.keys(lines.columns))
  const before = sql`id_no = ${change} and action = 'Before'`
  const id = newAuditId()
  const statements = [
    ...auditChange(call, document, key, id, 'Before'),
    sql`update ${name(header.table)} set (${headerFields}) = (
      select ${headerFields} from ${name(headerAudit.table)} where ${before}) where ${isHeaderOf(key)}`,
    setHeader(document, key, { ...stampsOf(call), hd_match_id: id }),
    sql`delete from ${name(lines.table)} where ${isLineOf(key)}`,
    sql`insert into ${name(lines.table)} (${lineFields})
      select ${lineFields} from ${name(lineAudit.table)} where ${before}`,
    ...auditChange(call, document, key, id, 'After'),
  ]
  await Promise.all(statements.map((statement) => call.db.run(statement)))
  const sale = await bookStored(call.db, document, key, { lines: former, isAlike: true })
  // An invoice has kept what it took.
  if (!document.isBooked) await openAgain(call.db, sale, since!)
}

/** Books a sale as it is stored. `former` is the form that counted last. */
async function bookStored(db: Db, document: DocumentKind, key: DocumentKey, former: FormerBill): Promise<Composed> {
  const [header, lines] = await Promise.all([
    db.row<ComposedHeader>(sql`select * from ${name(document.header.table)} where ${isHeaderOf(key)}`),
    db.rows<ComposedLine>(
      sql`select * from ${name(document.lines.table)} where ${isLineOf(key)} order by dt_transeqno`,
    ),
  ])
  const sale = { header: header!, lines }
  if (document.isBooked) await postAgain(db, sale, former)
  return sale
}

/** Lets an order count again as far as invoices have left it open, also those that had to pass it by. */
async function openAgain(db: Db, order: Composed, since: string): Promise<void> {
  const orders = new OpenOrders()
  orders.add(order, await readDelivered(db, order.header))
  await deliverLate(db, orders, order, since)
  for (const statement of orders.write()) db.atEnd(statement)
}

/** Changes the state of a document, in its lines and the audit log too. Answers its key, which may be another now. */
async function setState(call: Call, key: DocumentKey, state: Partial<ComposedHeader>): Promise<DocumentKey> {
  const { document } = saleKindOf(key.hd_doc)
  const after = { ...key, hd_transno: state.hd_transno ?? key.hd_transno }
  const hd_match_id = newAuditId()
  const statements = [
    ...auditChange(call, document, key, hd_match_id, 'Before'),
    setHeader(document, key, { ...state, ...stampsOf(call), hd_match_id }),
    sql`update ${name(document.lines.table)}
      set dt_transno = ${after.hd_transno}, dt_active = ${Number(state.hd_active === 1)} where ${isLineOf(key)}`,
    sql`update bill_request_approval set req_transno = ${after.hd_transno}
      where req_doc = ${key.hd_doc} and req_transno = ${key.hd_transno} and req_type2 = ${key.hd_type2}`,
    ...auditChange(call, document, after, hd_match_id, 'After'),
  ]
  await Promise.all(statements.map((statement) => call.db.run(statement)))
  return after
}

const stampsOf = ({ session }: Call) => ({
  hd_sys_last_mod_date: new Date().toISOString(),
  hd_sys_last_mod_user: session.userNo,
})
