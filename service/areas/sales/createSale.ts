import { exact } from '../../../common/rules/decimal.ts'
import type { Call } from '../../core/call.ts'
import { Joined } from '../../core/joined.ts'
import type { Db } from '../../database/database.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { checkTotal, isOverLimit } from './checkSale.ts'
import { claimReferences } from './claimReferences.ts'
import { claimStock } from './claimStock.ts'
import { demandOrderedPrices } from './deliveries/demandOrderedPrices.ts'
import { demandUnpaidBack } from './demandOneRemedy.ts'
import { demandOtherSale } from './demandOtherSale.ts'
import { demandPriced } from './demandPriced.ts'
import { demandSold } from './demandSold.ts'
import { demandUncredited } from './demandUncredited.ts'
import { demandUndelivered } from './deliveries/demandUndelivered.ts'
import { OpenOrders } from './deliveries/OpenOrders.ts'
import { prepareSale, type Sale } from './prepareSale.ts'
import { readOrdersLeft } from './deliveries/readOrdersLeft.ts'
import { readOwed } from './readOwed.ts'
import { holdBack, requestApproval } from './requestApproval.ts'
import { findEarly } from './deliveries/findEarly.ts'
import { reviewDelivery } from './deliveries/reviewDelivery.ts'
import { tellDelivery } from './deliveries/tellDelivery.ts'
import { invoiceSale, orderSale, type SaleKind } from './saleKinds.ts'
import type { SentHeader, SentRow } from './sentDocument.ts'
import { storeDocuments } from './storeDocuments.ts'
import { seriesOf, temporarySeries } from './takeNumbers.ts'

type NewSale = Sale & { user: string }

/** Works a new order or invoice out. It is stored together with others of the same moment. */
export async function createSale(
  call: Call,
  kind: SaleKind,
  header: SentHeader,
  rows: readonly SentRow[],
): Promise<Joined<NewSale>> {
  const sale = await prepareSale(call, kind, header, rows)
  checkTotal(header, sale.header)
  await demandOtherSale(call, sale)
  if (kind === orderSale) {
    await demandUndelivered(call, sale)
  } else if (call.answers) {
    await demandPriced(call, sale, rows)
    await demandSold(call, sale)
    await demandUnpaidBack(call, sale)
    await demandUncredited(call, { ...sale.header, hd_amount: 0, lines: [] }, sale)
    const { orders } = await readOrdersLeft(call.db, sale.header.hd_customer, sale)
    sale.header.hd_early = await findEarly(call, sale, orders)
    await demandOrderedPrices(call, sale, rows, orders)
  }
  return new Joined({ ...sale, user: `${call.address}:${call.session.login}` }, storeSales)
}

async function storeSales(db: Db, given: readonly NewSale[]) {
  // A lot that is undone comes again, and must then know nothing of this try.
  const sales = given.map((sale) => ({
    ...sale,
    header: { ...sale.header },
    isOver: false,
    delivery: undefined as ReturnType<typeof reviewDelivery> | undefined,
  }))
  const limited = sales.flatMap(({ dbtr_limit, header }) => (dbtr_limit ? header.hd_customer : []))
  const [, owed, claimReference, claimGoods, orders] = await Promise.all([
    lockBooks(db),
    readOwed(db, limited),
    claimReferences(db, sales),
    claimStock(db, sales),
    OpenOrders.of(
      db,
      sales.filter(({ kind }) => kind === invoiceSale),
    ),
  ])
  // What is first is told by the books' lock, not by who began to work his sale out.
  const now = new Date().toISOString()
  for (const { header } of sales) Object.assign(header, { hd_sys_add_date: now, hd_sys_last_mod_date: now })
  const refusals = sales.map((sale) => claimReference(sale) ?? claimGoods(sale))
  const accepted = sales.filter((_, place) => !refusals[place])

  // Each counts against the limit of those that come after it. What an invoice delivers is no longer on order.
  for (const sale of accepted) {
    const { hd_customer, hd_amount, hd_idocstat_code } = sale.header
    const before = exact(owed.get(hd_customer))
    if (sale.kind === invoiceSale) {
      orders.deliver(sale)
      // Who could tell more about one that waits for a decision is here now.
      sale.delivery = reviewDelivery(orders, sale)
    }
    sale.isOver = isOverLimit(sale, before.minus(orders.reliefOf(hd_customer)).toNumber(), hd_amount)
    if (sale.isOver || hd_idocstat_code === 'New') {
      orders.putBack(sale)
      holdBack(sale)
      continue
    }
    owed.set(hd_customer, before.plus(hd_amount).toNumber())
    // What it has brought is noted by now.
    sale.header.hd_early = null
  }
  for (const kind of [orderSale, invoiceSale]) {
    const documents = accepted
      .filter((sale) => sale.kind === kind)
      .map((sale) => ({ ...sale, series: sale.header.hd_active ? seriesOf(sale.type) : temporarySeries }))
    await storeDocuments(db, kind.document, documents)
  }
  for (const statement of orders.write()) db.atEnd(statement)
  for (const { header, isOver } of accepted) if (!header.hd_active) requestApproval(db, header, isOver)
  return sales.map(
    ({ header, lines, delivery }, place) =>
      refusals[place] ?? [{ ...header, ...(delivery && tellDelivery(header.hd_refno, delivery)) }, lines],
  )
}
