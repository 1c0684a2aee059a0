import type { Call } from '../../core/call.ts'
import { name, names, sql } from '../../database/sql.ts'
import { postAgain } from '../ledger/postAgain.ts'
import { auditChange, newAuditId } from './audits.ts'
import { setHeader } from './changeDocument.ts'
import type { ComposedHeader } from './composeDocument.ts'
import { demandCredit } from './demandCredit.ts'
import { demandStillSold } from './demandStillSold.ts'
import type { DocumentKind } from './documentKinds.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import { followDeliveries } from './deliveries/followDeliveries.ts'
import { OpenOrders } from './deliveries/OpenOrders.ts'
import type { TypeRow } from './readBasis.ts'
import { joinUnpriced } from './deliveries/goods.ts'
import { readDelivered } from './deliveries/readOpenOrders.ts'
import { readSuccessors } from './deliveries/readSuccessors.ts'
import { readSale } from './readSale.ts'
import { saleKindOf } from './saleKinds.ts'
import { shareDiscounts } from './shareDiscounts.ts'
import { seriesOf, takeNumbers, writeReference } from './takeNumbers.ts'
import { writeOrderStates } from './deliveries/writeDeliveries.ts'

/**
 * Makes an approved sale one like all others, and books it. In place of a temporary number it gets the next of its
 * type's own series. Answers the key that it has from now on. `isOver`: whoever approves it knows that it passes the
 * limit of its debtor.
 */
export async function confirmSale(call: Call, key: DocumentKey, isOver: boolean): Promise<DocumentKey> {
  const { db } = call
  const { document } = saleKindOf(key.hd_doc)
  const type = (await db.row<TypeRow>(sql`
    select bilctrl_doc, bilctrl_type, bilctrl_name, idocstat_id, idocstat_code from bill_control
    left join invdoc_status on idocstat_type1 = bilctrl_doc and idocstat_type2 = bilctrl_name and idocstat_code <> 'New'
    where bilctrl_doc = ${key.hd_doc} and bilctrl_name = ${key.hd_type2}
    order by bilctrl_sys_delete_flag, bilctrl_type, idocstat_sort limit 1`))!
  const waiting = await readSale(db, document, key)
  if (!waiting.header.hd_counted_id) await demandStillSold(call, waiting, document.isBooked)
  // One that counted before has its own number already.
  const [taken] = waiting.header.hd_counted_id ? [] : await takeNumbers(db, [{ ...seriesOf(type), count: 1 }])
  const confirmed = await setState(call, key, {
    hd_active: 1,
    hd_idocstat_code: type.idocstat_code ?? 'Confirmed',
    hd_idocstat_id: type.idocstat_id,
    hd_counted_id: null,
    hd_early: null,
    ...(taken && { hd_transno: taken.first, hd_refno: writeReference(taken, taken.first) }),
  })
  let relief = 0
  if (document.isBooked) {
    const sale = await readSale(db, document, confirmed)
    await postAgain(db, sale, false)
    const { hd_early, hd_sys_last_mod_date: savedAt } = waiting.header
    const invoice = { ...sale, header: { ...sale.header, hd_early }, savedAt }
    const successors = await readSuccessors(db, sale)
    const orders = await OpenOrders.of(db, [invoice, ...successors])
    orders.deliver(invoice, false, successors)
    relief = orders.reliefOf(sale.header.hd_customer)
    for (const statement of orders.write()) db.atEnd(statement)
  }
  if (!isOver) await demandCredit(call, document, waiting.header, relief)
  return confirmed
}

/**
 * Undoes a change that was denied: the sale is again what it was when it last counted. One that never did is cancelled.
 * What bills have taken of an order stays theirs. True when the sale stands.
 */
export async function denySale(call: Call, key: DocumentKey): Promise<boolean> {
  const { db } = call
  const { document } = saleKindOf(key.hd_doc)
  const { header } = await readSale(db, document, key)
  if (!header.hd_counted_id) {
    await setState(call, key, { hd_active: 9, hd_idocstat_code: 'Cancelled', hd_idocstat_id: null })
    return false
  }
  await restore(call, document, key, header.hd_counted_id)
  const sale = await readSale(db, document, key)
  if (document.isBooked) await postAgain(db, sale, true)
  else {
    const { delivered, sold } = await readDelivered(db, key)
    followDeliveries(sale, joinUnpriced(sale.lines, delivered), sold)
    db.atEnd(writeOrderStates([sale]))
  }
  return true
}

/** Brings a document back as it was before a change. */
async function restore(call: Call, document: DocumentKind, key: DocumentKey, change: string): Promise<void> {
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
    // The images of older versions lack it.
    shareDiscounts(document, isHeaderOf(key)),
    ...auditChange(call, document, key, id, 'After'),
  ]
  await Promise.all(statements.map((statement) => call.db.run(statement)))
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
    // It may have been delivered while it waited.
    sql`update order_deliveries set dlv_order_no = ${after.hd_transno}
      where ${key.hd_doc} = 'AR-ORD' and dlv_order_no = ${key.hd_transno} and dlv_order_no <> 0
        and dlv_order_type = ${key.hd_type2} and dlv_type1 = ${key.hd_type1}`,
    ...auditChange(call, document, after, hd_match_id, 'After'),
  ]
  await Promise.all(statements.map((statement) => call.db.run(statement)))
  return after
}

const stampsOf = ({ session }: Call) => ({
  hd_sys_last_mod_date: new Date().toISOString(),
  hd_sys_last_mod_user: session.userNo,
})
