import type { Table } from '../../../common/dictionary/table.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, names, type Sql, sql } from '../../database/sql.ts'
import { auditChange, newAuditId } from './audits.ts'
import { setHeader } from './changeDocument.ts'
import type { ComposedHeader, ComposedLine } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import { OpenOrders } from './OpenOrders.ts'
import type { TypeRow } from './readBasis.ts'
import { readDelivered } from './readOpenOrders.ts'
import { saleKindOf } from './saleKinds.ts'
import { bookDocuments } from './storeDocuments.ts'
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
  const isTemporary = key.hd_transno > type.bilctrl_cur_no
  const [taken] = isTemporary ? await takeNumbers(db, [{ ...seriesOf(type), count: 1 }]) : []
  const confirmed = await setState(call, key, {
    hd_active: 1,
    hd_idocstat_code: type.idocstat_code ?? 'Confirmed',
    hd_idocstat_id: type.idocstat_id,
    ...(taken && { hd_transno: taken.first, hd_refno: writeReference(taken, taken.first) }),
  })
  await bookStored(db, document, confirmed, true)
  return confirmed
}

/**
 * Undoes a change that was denied: the sale is again what it was when it last counted. One that never did is cancelled.
 * It has counted nowhere while it waited, so nothing is to be taken back.
 */
export async function denySale(call: Call, key: DocumentKey): Promise<void> {
  const change = await findCounted(call.db, key)
  if (change) await undoChanges(call, key, change)
  else await setState(call, key, { hd_active: 9, hd_idocstat_code: 'Cancelled', hd_idocstat_id: null })
}

/** Brings a document back as it was before a change. */
async function undoChanges(call: Call, key: DocumentKey, change: string): Promise<void> {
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
  await bookStored(call.db, document, key, false)
}

/** The change before which a waiting sale counted last; nothing for one that never did. */
async function findCounted(db: Db, key: DocumentKey): Promise<string | undefined> {
  const { header, headerAudit } = saleKindOf(key.hd_doc).document
  type Form = Pick<ComposedHeader, 'hd_active' | 'hd_match_id'>
  const formOf = (table: Table, where: Sql) =>
    db.row<Form>(sql`select hd_active, hd_match_id from ${name(table.table)} where ${where}`)
  let form = await formOf(header, isHeaderOf(key))
  while (form) {
    const change = form.hd_match_id
    form = await formOf(headerAudit, sql`id_no = ${change} and action = 'Before'`)
    if (form?.hd_active === 1) return change
  }
  return undefined
}

/**
 * Books a sale as it is stored. An approved invoice delivers, and one that is what it was has done so; an order is as far
 * delivered as the invoices say.
 */
async function bookStored(db: Db, document: DocumentKind, key: DocumentKey, isNew: boolean): Promise<void> {
  const [header, lines] = await Promise.all([
    db.row<ComposedHeader>(sql`select * from ${name(document.header.table)} where ${isHeaderOf(key)}`),
    db.rows<ComposedLine>(
      sql`select * from ${name(document.lines.table)} where ${isLineOf(key)} order by dt_transeqno`,
    ),
  ])
  const sale = { header: header!, lines }
  await bookDocuments(db, document, [sale])
  if (document.isBooked && !isNew) return
  const orders = await OpenOrders.of(db, document.isBooked ? [sale] : [])
  if (document.isBooked) orders.deliver(sale)
  else orders.add(sale, await readDelivered(db, key))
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
