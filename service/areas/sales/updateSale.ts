import type { InputOf } from '../../../common/actions/action.ts'
import type { changedHeader, DocumentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { Delivering } from '../../../common/actions/sales/inventTaxInvoice.ts'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import { exact } from '../../../common/rules/decimal.ts'
import type { StoredLine } from '../../../common/rules/storedLines.ts'
import { AppError, notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, sql } from '../../database/sql.ts'
import { demandCorrection } from '../ledger/demandCorrection.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { postAgain } from '../ledger/postAgain.ts'
import { takeBackBill } from '../ledger/postBills.ts'
import { changeDocument } from './changeDocument.ts'
import { checkTotal, isOverLimit } from './checkSale.ts'
import { claimReferences } from './claimReferences.ts'
import { claimStock } from './claimStock.ts'
import type { ComposedHeader } from './composeDocument.ts'
import { nameOf, referenceOf } from './deliveries/delivery.ts'
import { demandOrderedPrices } from './deliveries/demandOrderedPrices.ts'
import { demandPutOff } from './deliveries/demandPutOff.ts'
import { demandSold } from './demandSold.ts'
import { demandUncredited } from './demandUncredited.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import { findEarly } from './deliveries/findEarly.ts'
import { reviewDelivery } from './deliveries/reviewDelivery.ts'
import { tellDelivery, tellReopened, tellSuccessors } from './deliveries/tellDelivery.ts'
import { followDeliveries } from './deliveries/followDeliveries.ts'
import { joinUnpriced, type PricedQuantities, sumGoods, sumOf } from './deliveries/goods.ts'
import { OpenOrders } from './deliveries/OpenOrders.ts'
import type { Kept } from './keepStored.ts'
import { prepareSale, type Sale } from './prepareSale.ts'
import { readDelivered } from './deliveries/readOpenOrders.ts'
import { readOrdersLeft } from './deliveries/readOrdersLeft.ts'
import { readSuccessors } from './deliveries/readSuccessors.ts'
import { readOwed } from './readOwed.ts'
import { holdBack, requestApproval, withdrawRequest } from './requestApproval.ts'
import { silenceSalesman } from './ringBell.ts'
import { invoiceSale, type SaleKind } from './saleKinds.ts'
import type { SentRow } from './sentDocument.ts'

/** Replaces what an order or an invoice says, but for its number and its store. An invoice is booked anew. */
export async function updateSale(
  call: Call,
  kind: SaleKind,
  { hd_transno, hd_type1, hd_match_id, ...sent }: InputOf<typeof changedHeader>,
  rows: readonly SentRow[],
): Promise<[DocumentHeader & Delivering, StoredLine[]]> {
  const { db } = call
  const { document } = kind
  const key = { hd_doc: document.doc, hd_transno, hd_type1, hd_type2: sent.hd_type2 }
  const [, old] = await Promise.all([lockBooks(db), readOld(db, kind, key)])
  const hd_trandate = (kind.keepsDate && old?.hd_trandate) || sent.hd_trandate
  const sale = await prepareSale(call, kind, { ...sent, hd_trandate }, rows, old)
  // An approval has given it another number.
  if (!old) throw notFound(changedMeanwhile)
  refuseClosed(old, hd_match_id)
  checkTotal(sent, sale.header)
  if (kind.keepsDate) demandCorrection(call, await compare(db, old, sale, todayIn(call.session.company.timeZone)))
  else demandPutOff(call, old, sale.header.hd_trandate)
  const isOwn = sale.header.hd_customer === old.hd_customer
  if (kind === invoiceSale && call.answers) {
    await demandSold(call, sale)
    await demandUncredited(call, old, sale)
    const { orders } = await readOrdersLeft(db, sale.header.hd_customer, sale)
    sale.header.hd_early = await findEarly(call, sale, orders, isOwn ? old.lines : [])
    // What is for another order now is charged as that one has promised.
    const wasFor = orders.toldBy({ header: old, lines: old.lines })
    const isMoved = !isOwn || orders.ownOf(sale).some((order) => !wasFor(order))
    await demandOrderedPrices(call, sale, rows, orders, isMoved ? [] : old.lines)
  }

  const { header, lines, isAlike } = sale
  if (!old.hd_active && isOwn) header.hd_early = [old.hd_early, header.hd_early].filter(Boolean).join(' ') || null
  // Where every document of its type needs a decision, each one that sells something else does.
  const mustWait = old.hd_idocstat_code === 'New' || (!isAlike && header.hd_idocstat_code === 'New')
  const mayStandAlone = header.hd_idocstat_code !== 'New'
  const { hd_refno, hd_sys_add_date, hd_sys_add_user, hd_idocstat_code, hd_idocstat_id } = old
  Object.assign(header, { hd_transno, hd_refno, hd_sys_add_date, hd_sys_add_user, hd_idocstat_code, hd_idocstat_id })
  for (const line of lines) line.dt_transno = hd_transno
  if (!document.isBooked) followDeliveries(sale, demandDelivered(old, sale), old.sold)
  const isRenamed = referenceOf(header) !== referenceOf(old) || nameOf(header) !== nameOf(old)
  const delivering = document.isBooked && (!isAlike || isRenamed || header.hd_delto !== old.hd_delto) ? [sale] : []
  const successors = delivering.length ? await readSuccessors(db, sale) : []
  const [owed, claimReference, claimGoods, orders] = await Promise.all([
    readOwed(db, [header.hd_customer], key),
    claimReferences(db, header.hd_yourno === old.hd_yourno ? [] : [sale]),
    claimStock(db, [sale], old.lines),
    OpenOrders.of(db, [...delivering, ...successors]),
  ])
  const refusal = claimReference(sale) ?? claimGoods(sale)
  if (refusal) throw refusal
  const former = orders.takingsOf(sale)
  for (const one of delivering) orders.deliver(one, isRenamed, successors)
  const told = delivering.length ? tellDelivery(hd_refno, reviewDelivery(orders, sale)) : {}
  const others = exact(owed.get(header.hd_customer)).minus(orders.reliefOf(header.hd_customer)).toNumber()
  const counted = old.hd_active === 1 && old.hd_customer === header.hd_customer ? amountOf(old) : 0
  const isOver = isOverLimit(sale, others, amountOf(header), counted)
  if (isOver || mustWait) holdBack(sale)
  // Until it is decided on, a changed invoice keeps what its last form has taken.
  const reopened = header.hd_active ? tellReopened(orders, sale, former) : {}
  const replaced = tellSuccessors(orders, successors)
  const notice = [told, replaced.notice ? replaced : reopened].flatMap((one) => one.notice ?? [])
  // Whoever takes off what passed the limit hands over the rest, and would take it for sold.
  if (mustWait && mayStandAlone && !isOver) notice.push({ text: stillWaits, values: { reference: hd_refno } })
  // What it has brought is noted by now.
  if (header.hd_active) header.hd_early = null
  else header.hd_counted_id = old.hd_active ? header.hd_match_id : old.hd_counted_id

  // Whoever decides on it has seen all that matters of one that waits and says the same.
  const isAsked = isAlike && !old.hd_active && header.hd_name1 === old.hd_name1
  await Promise.all([changeDocument(call, document, sale), isAsked || withdrawRequest(db, key)])
  if (header.hd_customer !== old.hd_customer) await silenceSalesman(db, key)
  if (document.isBooked) await (header.hd_active ? postAgain(db, sale, isAlike, old.lines) : takeBackBill(db, key))
  if (header.hd_active) for (const statement of orders.write()) db.atEnd(statement)
  else if (!isAsked) requestApproval(db, header, isOver)
  return [{ ...header, ...told, ...(notice.length && { notice }) }, lines]
}

type Old = Kept & Awaited<ReturnType<typeof readDelivered>>

/** Most mistakes come to light within so many days, and hardly any after so many: next year's is written weeks before. */
const [correctedWithin, renewedAfter] = [5, 300]

/**
 * Whoever invoices the same each week or month may make the next invoice of the last one, by changing its quantities or the
 * month in its reference: that would be gone, and its customer never pay for it. One that others for some of its goods
 * have followed is only corrected: a monthly fee is still to come, though hours were invoiced since. Last year's policy of
 * one car is renewed, though that of another was invoiced since.
 */
async function compare(db: Db, old: Old, { header, lines, isAlike }: Sale, today: string) {
  const { hd_refno: reference, hd_trandate: date, hd_yourno, hd_customer } = old
  const isRecent = date >= addDays(today, -correctedWithin)
  const isLastYears = date < addDays(today, -renewedAfter)
  const isOther = hd_customer !== header.hd_customer || !sellsAny(old.lines)
  const isChanged = !isAlike || Boolean(hd_yourno && hd_yourno !== header.hd_yourno)
  const mayBeNext = !isRecent && isChanged && (isLastYears || !(await isFollowed(db, old)))
  return { reference, date, mayBeNew: sellsAny(lines) && (isOther || mayBeNext) }
}

/** Whether its customer has got a later invoice for any of its products. */
const isFollowed = async (db: Db, { hd_doc, hd_customer, hd_trandate, lines }: Old): Promise<boolean> =>
  Boolean(
    await db.row(sql`select from bill_header
      join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_doc = ${hd_doc} and hd_customer = ${hd_customer} and hd_trandate > ${hd_trandate} and hd_active <> 9
        and dt_prdcode = any(${lines.flatMap(({ dt_prdcode }) => dt_prdcode ?? [])}) and dt_qty <> 0 limit 1`),
  )

const sellsAny = (lines: Sale['lines']) => lines.some(({ dt_qty }) => dt_qty)

async function readOld(db: Db, { document, isOwn }: SaleKind, key: DocumentKey): Promise<Old | undefined> {
  const [old, taken] = await Promise.all([
    db.row<Kept>(sql`select *, (select coalesce(json_agg(line order by dt_transeqno), '[]')
        from ${name(document.lines.table)} line where ${isLineOf(key)}) as lines
      from ${name(document.header.table)} where ${isHeaderOf(key)} and ${isOwn}`),
    document.isBooked ? { delivered: new Map(), sold: [] } : readDelivered(db, key),
  ])
  return old && { ...old, ...taken }
}

/** What a document counts for against its debtor's limit. */
const amountOf = ({ hd_undelivered, hd_amount }: ComposedHeader) => hd_undelivered ?? hd_amount

const partlyDelivered =
  'Part of this order is already delivered. Its quantities can only be lowered, and none below what is delivered.'
const stillWaits = '{{reference}} still waits for its approval, and counts only then.'
const changedMeanwhile = 'Somebody else has changed this document meanwhile. Please open it again.'

/** `seen` marks the form of the document that the user has changed. */
function refuseClosed(old: Old, seen: string | null | undefined) {
  if (old.hd_active === 9)
    throw new AppError(409, 'cancelled', 'This document is cancelled and can no longer be changed.')
  if (seen && seen !== old.hd_match_id) throw new AppError(409, 'changed', changedMeanwhile)
  if (old.hd_order_done && old.hd_active)
    throw new AppError(409, 'completed', 'This order is completed and can no longer be changed.')
}

/**
 * Answers what is delivered of an order. Once anything is, it stays its debtor's, and each quantity may only fall, to
 * what is delivered. A denied change may have left more than it asks for.
 */
function demandDelivered({ hd_customer, ...old }: Old, { header, lines }: Sale): PricedQuantities {
  if (!old.delivered.size) return old.delivered
  const delivered = joinUnpriced(old.lines, old.delivered)
  const [ordered, wanted] = [sumGoods('AR', old.lines), sumGoods('AR', lines)]
  const isKept = [...new Set([...wanted.keys(), ...delivered.keys()])].every((goods) => {
    const [most, quantity] = [ordered.get(goods) ?? 0, wanted.get(goods) ?? 0]
    return quantity <= most && quantity >= Math.min(sumOf(delivered.get(goods)), most)
  })
  if (!isKept || hd_customer !== header.hd_customer) throw new AppError(409, 'taken_over', partlyDelivered)
  return delivered
}
