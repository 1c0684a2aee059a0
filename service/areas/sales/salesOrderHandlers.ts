/*
 * Answers the sales order actions: it stores and reads orders, looks up products, debtors and
 * document types, and checks credit limits and minimum prices. Orders go to shared sale functions
 * together with `orderSale`, which tells those what kind of document they handle. Product lookups
 * meet in `readProduct`, and `getProduct` puts the debtor's base price on top of its result. A
 * lookup that finds no product or debtor throws `notFound`, while a failed credit or price check
 * is an ordinary answer with a status in its body.
 */
import { debtorReaders, type InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { exact } from '../../../common/rules/decimal.ts'
import { isBelowMinimum } from '../../../common/rules/isBelowMinimum.ts'
import { basePriceOf, type PricedProduct } from '../../../common/rules/makeLine.ts'
import { notFound } from '../../core/appError.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { name, sql } from '../../database/sql.ts'
import { parse } from '../../entities/conditions.ts'
import { getOptions } from '../../entities/getOptions.ts'
import { nameApart } from '../../entities/namesakes.ts'
import { getRow } from '../../entities/read.ts'
import { belowMinimum, isOverLimit, overLimit } from './checkSale.ts'
import { createSale } from './createSale.ts'
import { isHeaderOf } from './documentKey.ts'
import { readType } from './readBasis.ts'
import { readDebtor } from './readDebtor.ts'
import { OpenOrders } from './deliveries/OpenOrders.ts'
import { readOwed } from './readOwed.ts'
import { findProduct, readProductsFor } from './readProducts.ts'
import { readStoredHeader, readStoredLines } from './readStored.ts'
import { orderSale, saleKindOf } from './saleKinds.ts'
import { updateSale } from './updateSale.ts'
import { isTillDebtor } from './tillMappings.ts'

/**
 * The day depends on the company's time zone, not on the server's, so around midnight the two can
 * differ.
 */
const today = ({ session }: Call) => todayIn(session.company.timeZone)

export const salesOrderHandlers: Handlers<typeof InventSalesOrder> = {
  create: (call, { ordHeader, ordDetail }) => createSale(call, orderSale, ordHeader, ordDetail),
  update: (call, { ordHeader, ordDetail }) => updateSale(call, orderSale, ordHeader, ordDetail),
  getOrderHeader: (call, key) => readStoredHeader(call, orderSale, key),
  getOrderDetail: (call, key) => readStoredLines(call, orderSale, key),
  async checkPartialImport({ db }, key) {
    // A sum without `group by` gives one row even if no line matches, hence the `!` below, and
    // `coalesce` turns its nulls into 0. Lines without a product don't count.
    const sums = await db.row<{ sqty: number; sback: number }>(sql`
      select coalesce(sum(dt_qty), 0) as sqty, coalesce(sum(dt_backorder), 0) as sback from ord_detail
      where dt_transno = ${key.dt_transno} and dt_type1 = ${key.dt_type1} and dt_type2 = ${key.dt_type2}
        and dt_prdcode is not null`)
    return { data: [sums!] }
  },

  async getProduct(call, { prdt_no, dbtr_no, scanned, ...more }) {
    // The same label sells the same product here and at a till; labels may have product numbers, too.
    const labelled = scanned ? await findProduct(call.db, prdt_no, true) : undefined
    // A label that is found is replaced by its product number, which `readProduct` then looks up
    // as if it had been typed. Otherwise the text itself is tried.
    return getProduct(call, labelled ? String(labelled) : prdt_no, dbtr_no, more)
  },
  getProductWithoutDebtor: (call, { prdt_no, index }) => getProduct(call, prdt_no, null, { index }),
  // What a till's tiles say is what its bill charges.
  getPOSProduct: (call, { prdt_no, dbtr_no, scanned }) =>
    readProduct(call, prdt_no, dbtr_no, { isScanned: scanned === 1 }),
  async getDebtor({ db, session }, { dbtr_no }) {
    // The till lookup runs only if the user has none of the rights that read debtors. A debtor he
    // may not see gets the same answer as one that doesn't exist.
    const isKnown = debtorReaders.some((route) => session.rights.has(route)) || (await isTillDebtor(db, dbtr_no))
    const debtor = isKnown && (await readDebtor(db, dbtr_no))
    if (!debtor) throw notFound()
    return debtor
  },

  // The `where` here replaces the one of the request: only its choice of active or inactive
  // debtors is kept, and other conditions are dropped. Without a choice, active ones are listed.
  getSelectOptions: (call, request) =>
    pick(call, 'Debtor', {
      ...request,
      where: { dbtr_acc_active: request.where?.dbtr_acc_active ?? 1 },
      attributes: ['dbtr_no', 'dbtr_code', 'dbtr_name1'],
    }),
  getProductOptions: (call, request) =>
    pick(call, 'Product', {
      ...request,
      where: { prdt_active: request.where?.prdt_active ?? 1 },
      attributes: ['prdt_no', 'prdt_code', 'prdt_name1'],
    }),
  async getBillCtrlDocList(call, request) {
    const attributes = [
      'bilctrl_name',
      'bilctrl_desc',
      'bilctrl_type',
      'bilctrl_source',
      'bilctrl_price_change',
      'bilctrl_inv_ignorename2',
    ]
    const [{ data }, named] = await Promise.all([
      getOptions(call, tableOf('BillControl')!, { ...request, attributes }),
      call.db.rows<Row>(sql`select bilctrl_doc, bilctrl_name, ${nameApart('BillControl')} as bilctrl_desc
        from bill_control`),
    ])
    // Their lists show no code, and each type has numbers and perhaps a store of its own.
    const isOf = (type: Row) => (one: Row) =>
      one.bilctrl_doc === type.bilctrl_doc && one.bilctrl_name === type.bilctrl_name
    // The later spread wins, so the description made by `nameApart` replaces the stored one. A
    // type without a match keeps its own values, as spreading undefined adds nothing.
    return { data: data.map((type) => ({ ...type, ...named.find(isOf(type)) })) as never }
  },
  async getCurrentRunningNo(call, key) {
    // The plain key of this table stands at the same address, with type and name the other way round.
    const type = await readType(call.db, key.bilctrl_doc, key.bilctrl_name)
    // The key is read as document and name first. If the type found there has another
    // `bilctrl_type` than the key, or there is none, the two values are swapped before the row is
    // read.
    const isTurned = type?.bilctrl_type !== key.bilctrl_type
    const turned = { ...key, bilctrl_type: key.bilctrl_name, bilctrl_name: key.bilctrl_type }
    return (await getRow(call, tableOf('BillControl')!, isTurned ? turned : key)) as never
  },
  async getDocStatusCode({ db }, { idocstat_type1, idocstat_type2 }) {
    const type = await readType(db, idocstat_type1, idocstat_type2)
    // A type that exists but has no status is answered like a missing one.
    if (!type?.idocstat_id) throw notFound()
    return { idocstat_id: type.idocstat_id, idocstat_code: type.idocstat_code! }
  },

  async checkCreditLimit({ db }, { debtor_no, bil_date, bill_amt, bil_type, doc_type, transno, ...invoiced }) {
    const debtor = await readDebtor(db, debtor_no)
    if (!debtor) throw notFound()
    // The key of the document being checked. It goes to `readOwed` and finds the stored amount, so
    // that an invoice that is changed can be told from the debtor's other debts.
    const own = { hd_doc: bil_type, hd_transno: transno, hd_type1: 'AR', hd_type2: doc_type }
    const { header, lines, isBooked } = saleKindOf(bil_type).document
    const { hd_delto, hd_yourno, ...goods } = invoiced
    // The invoice as it would be stored, built from what the page sends. Products are the keys of
    // `sold`, so they arrive as text and `parse` has to turn them into numbers.
    const invoice = {
      header: { ...own, hd_customer: debtor_no, hd_delto, hd_yourno, hd_trandate: bil_date },
      lines: Object.entries(goods.sold ?? {}).map(([product, quantity]) => ({
        dt_prdcode: parse(lines, 'dt_prdcode', product) as number,
        dt_qty: parse(lines, 'dt_qty', quantity) as number,
        // Other programs, and pages that are older than this version, tell none.
        dt_price: goods.prices?.[product] ? Number(parse(lines, 'dt_price', goods.prices[product])) : null,
      })),
    }
    const [owed, orders, stored] = await Promise.all([
      readOwed(db, [debtor_no], own),
      OpenOrders.of(db, isBooked ? [invoice] : []),
      db.row<{ hd_amount: number }>(sql`select hd_amount from ${name(header.table)}
        where ${isHeaderOf(own)} and hd_customer = ${debtor_no} and hd_active = 1`),
    ])
    // What an invoice delivers is no longer on order.
    orders.deliver(invoice)
    // With 900 owed and 200 of it relieved by this delivery, 700 is left for the others. `exact`
    // keeps the subtraction free of binary rounding.
    const others = exact(owed.get(debtor_no)).minus(orders.reliefOf(debtor_no)).toNumber()
    // The stored amount is undefined for a new document, an inactive one, or one that belonged to
    // another customer.
    const isOver = isOverLimit(debtor, others, bill_amt, stored?.hd_amount)
    return { body: isOver ? { status: 1, Error: overLimit, workflow_active: '1' } : { status: 0 } }
  },
  async checkPrdtMinPrice({ db }, { prdt_no, prdt_price, repk_no }) {
    // The left join keeps the product when no pack is chosen or the pack belongs to another
    // product. The quantity is then null and counts as 1 below, while a pack of 12 passes 12.
    const product = await db.row<{ prdt_min_price: number | null; repk_qty: number | null }>(sql`
      select prdt_min_price, repk_qty from productmst left join repackmst on repk_product_no = prdt_no
        and repk_no = ${repk_no ?? 0} where prdt_no = ${prdt_no}`)
    const isBelow = isBelowMinimum(prdt_price, product?.repk_qty ?? 1, product?.prdt_min_price)
    return { body: isBelow ? { over_price_status: 1, Error: belowMinimum } : { over_price_status: 0 } }
  },
}

async function readProduct(
  call: Call,
  text: string,
  debtorNo: number | null,
  { bill_date, isScanned }: { bill_date?: string | null; isScanned?: boolean },
): Promise<PricedProduct> {
  const number = await findProduct(call.db, text, isScanned)
  if (!number) throw notFound()
  // One number goes in, so the first row is the product. Without a bill date, prices are those of
  // today.
  const [product] = await readProductsFor(call, [number], debtorNo, bill_date ?? today(call))
  return product!
}

/** Other programs take the price as it is answered, so it is also that of the debtor's category. */
async function getProduct(
  call: Call,
  text: string,
  debtorNo: number | null,
  { index, bill_date }: { index?: number | null; bill_date?: string | null },
): Promise<PricedProduct> {
  // A product that isn't found rejects both reads. Without a debtor, or with an unknown one,
  // `basePriceOf` gets an empty object and so knows no category.
  const [product, debtor] = await Promise.all([
    readProduct(call, text, debtorNo, { bill_date }),
    debtorNo ? readDebtor(call.db, debtorNo) : undefined,
  ])
  const { price, source } = basePriceOf(product, debtor ?? {})
  // `current_index` returns the caller's own value unchanged, and the flag is 1 or 0 instead of a
  // boolean.
  return { ...product, prdt_price: price, isDebtorCategoryPrice: Number(source === 'category'), current_index: index }
}

/**
 * `never` fits every handler's result type, so the compiler doesn't check that the chosen
 * attributes match what the action promises.
 */
const pick = (call: Call, entity: string, request: Row) => getOptions(call, tableOf(entity)!, request) as Promise<never>
