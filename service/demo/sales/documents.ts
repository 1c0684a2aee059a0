import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { postBills } from '../../areas/ledger/postBills.ts'
import { deliverStored } from '../../areas/sales/deliverStored.ts'
import { insertPast, numberDocuments } from '../../areas/sales/storeDocuments.ts'
import type { SentPurchase } from '../../areas/sales/composePurchase.ts'
import { storePurchases } from '../../areas/sales/storePurchases.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { fillTillBasket, writeTillBill } from '../pos/writeTillBill.ts'
import { openingDay } from './storeOpeningStock.ts'
import { Chance } from './chance.ts'
import { type Trade, readTrade } from './readTrade.ts'
import { StockBook } from './stockBook.ts'
import { type Deal, fillBasket, type PastDocument, writeDocument } from './writeDocument.ts'

/** How a company trades. */
export interface Business {
  /** Orders and bills of the till on a usual day of the first year. */
  orders: number
  tillBills: number
  /** Share of a usual day's trade, from Sunday to Saturday. */
  week: readonly number[]
  /** Weight of each hour, and the first of them. */
  opens: number
  hours: readonly number[]
}

/** Share of a usual month's trade: much before the festivals, little after them. */
const seasons = [1.15, 1.2, 0.95, 1.15, 0.9, 0.95, 1, 1, 1.05, 1.1, 1.1, 1.3]

/**
 * Writes the company's past from its opening day to this moment: orders, the invoices that followed them, bills of the
 * till and purchases. `share` thins it out where it is only to be there.
 */
export async function addDocuments(call: Call, business: Business, today: string, share = 1): Promise<void> {
  const trade = await readTrade(call, today)
  const stock = await StockBook.open(call, trade)
  const clock = clockOf(call.session.company.timeZone, today)
  const chance = new Chance(trade.stores.length)
  const first = openingDay(today)
  const due = new Map<string, Deal[]>()
  let written: PastDocument[] = []
  let arrived: Arrival[] = []
  let reference = 10_000
  let stored: Promise<unknown> = Promise.resolve()

  for (let day = addDays(first, 1), place = 1; day <= today; day = addDays(day, 1), place++) {
    // Whoever looks at the day's figures on a Sunday is to find some too.
    const weekday = day === today ? 1 : business.week[new Date(day).getUTCDay()]!
    const trend = weekday * seasons[Number(day.slice(5, 7)) - 1]! * (1 + (0.14 * place) / 365) * share
    const count = (usual: number) => Math.floor(usual * trend * (0.6 + chance.next() * 0.8) + chance.next())
    const at = () => clock(day, (business.opens + chance.weigh(business.hours)) * 60 + chance.between(0, 59), chance)

    for (const deal of due.get(day) ?? []) {
      stock.take(deal.store, deal.rows)
      written.push(writeDocument(trade, 'invoice', deal, day, clock(day, chance.between(500, 680), chance)))
    }
    for (let order = count(business.orders); order > 0; order--) {
      const deal = makeDeal(trade, stock, chance)
      const delivery = addDays(day, chance.between(1, 4))
      if (delivery <= today) due.set(delivery, [...(due.get(delivery) ?? []), deal])
      // Of some that are under way the first product has gone out today.
      else if (day < today && order % 2 && deal.rows.length > 1)
        due.set(today, [...(due.get(today) ?? []), { ...deal, rows: deal.rows.slice(0, 1) }])
      written.push(writeDocument(trade, 'order', deal, day, at()))
    }
    for (let bill = count(business.tillBills); bill > 0; bill--) {
      const store = chance.pick(trade.stores, 0.7)
      const rows = fillTillBasket(trade, chance, stock.offeredBy(store))
      stock.take(store, rows)
      written.push(writeTillBill(trade, chance, store, rows, day, at()))
    }
    const purchases = stock.takeOrders()
    // Whoever looks at the day's purchases is to find one.
    const [store] = trade.stores as [number]
    if (day === today) purchases.push({ store, supplier: 0, details: stock.replenish(store, 0) })
    for (const { store, supplier, details } of purchases) {
      reference += chance.between(1, 9)
      const moment = clock(day, chance.between(420, 480), chance)
      arrived.push({
        moment,
        bill: {
          hd_doc: 'AP-BIL',
          hd_type1: 'AP',
          hd_type2: 'PINV',
          hd_customer: trade.suppliers[supplier]!,
          hd_store: store,
          hd_trandate: day,
          hd_yourno: `INV-${reference}`,
          details,
        },
      })
    }
    if (place % 14 === 0 || day === today) {
      // One lot is stored while the next is written.
      await stored
      written.sort((one, other) => (one.header.hd_sys_add_date < other.header.hd_sys_add_date ? -1 : 1))
      if (written.length) await numberDocuments(call.db, written)
      stored = Promise.all([insertAll(call, written), addPurchases(call, arrived)])
      written = []
      arrived = []
    }
  }
  await stored
  await deliverStored(call.db)
  // A rough idea of the rows is enough for good plans, and takes a tenth of the time.
  await call.db.run(sql`set local default_statistics_target = 10`)
  await call.db.run(
    sql`analyze ord_header, ord_detail, bill_header, bill_detail, merc_movement, summary_prdt_movement_by_store,
      present_stock`,
  )
}

/** A supplier's bill and the point in time at which somebody entered it. */
interface Arrival {
  bill: SentPurchase
  moment: string
}

function addPurchases(call: Call, arrived: readonly Arrival[]) {
  const inOrder = arrived.toSorted((one, other) => (one.moment < other.moment ? -1 : 1))
  return storePurchases(
    call,
    inOrder.map(({ bill }) => bill),
    inOrder.map(({ moment }) => moment),
  )
}

function insertAll({ db }: Call, written: readonly PastDocument[]) {
  const types = [...new Set(written.map(({ header }) => header.hd_type2))]
  const lots = types.map((type) => written.filter(({ header }) => header.hd_type2 === type))
  const bills = written.filter(({ header }) => header.hd_doc.endsWith('BIL'))
  return Promise.all([...lots.map((lot) => insertPast(db, lot[0]!.kind, lot)), postBills(db, bills)])
}

function makeDeal(trade: Trade, stock: StockBook, chance: Chance): Deal {
  const customer = chance.pick(trade.customers, 0.7)
  const store =
    trade.stores[
      chance.happens(0.85) ? customer.dbtr_no % trade.stores.length : chance.between(0, trade.stores.length - 1)
    ]!
  return {
    customer,
    store,
    salesman: chance.happens(0.9) ? customer.dbtr_salesman_no : chance.pick(trade.salesmen),
    source: chance.happens(0.8) ? customer.dbtr_source : chance.pick(trade.sources),
    rows: fillBasket(trade, chance, customer, stock.offeredBy(store)),
    billDiscount: trade.settings.hasBillDiscount && chance.happens(0.1) ? chance.pick([2, 3, 5]) : 0,
  }
}

/**
 * Turns a minute of a business day into a point in time. What would lie ahead of this moment has happened since
 * midnight.
 */
function clockOf(timeZone: string, today: string) {
  const now = Date.now()
  const local = new Date(now).toLocaleString('sv', { timeZone })
  const ahead = Math.round((Date.parse(`${local.replace(' ', 'T')}Z`) - now) / 60_000)
  const midnight = Date.parse(today) - ahead * 60_000
  return (day: string, minute: number, chance: Chance): string => {
    const at = Date.parse(day) + (minute - ahead) * 60_000 + chance.between(0, 59_999)
    return new Date(at <= now ? at : midnight + chance.next() * (now - midnight)).toISOString()
  }
}
