import { addDays } from '../../../common/rules/businessDays.ts'
import { wallAt } from '../../../common/rules/wallClock.ts'
import { postBills } from '../../areas/ledger/postBills.ts'
import { OpenOrders } from '../../areas/sales/deliveries/OpenOrders.ts'
import { purchaseBill, salesOrder } from '../../areas/sales/documentKinds.ts'
import { insertPast, numberDocuments } from '../../areas/sales/storeDocuments.ts'
import { storePurchases } from '../../areas/sales/storePurchases.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { Chance } from './chance.ts'
import { type Arrival, type Business, Merchant } from './merchant.ts'
import { readTrade } from './readTrade.ts'
import { StockBook } from './stockBook.ts'
import { openingDay } from './storeOpeningStock.ts'
import type { PastDocument } from './writeDocument.ts'

/** Share of a usual month's trade: much before the festivals, little after them. */
const seasons = [1.15, 1.2, 0.95, 1.15, 0.9, 0.95, 1, 1, 1.05, 1.1, 1.1, 1.3]

/**
 * Writes the company's past from its opening day to this moment: orders, the invoices that followed them, bills of the
 * till and purchases. `share` thins it out where it is only to be there.
 */
export async function addDocuments(call: Call, business: Business, today: string, share = 1): Promise<void> {
  const trade = await readTrade(call, today)
  const stock = await StockBook.open(call, trade)
  const chance = new Chance(trade.stores.length)
  const clock = clockOf(call.session.company.timeZone, today, chance)
  const merchant = new Merchant({ business, trade, stock, chance, clock, today })
  let written: PastDocument[] = []
  let arrived: Arrival[] = []
  let stored: Promise<unknown> = Promise.resolve()
  const orders = new OpenOrders()

  for (let day = addDays(openingDay(today), 1), place = 1; day <= today; day = addDays(day, 1), place++) {
    // Whoever looks at the day's figures on a Sunday is to find some too.
    const weekday = day === today ? 1 : business.week[new Date(day).getUTCDay()]!
    const pace = weekday * seasons[Number(day.slice(5, 7)) - 1]! * (1 + (0.14 * place) / 365) * share
    written.push(...merchant.deliver(day), ...merchant.takeOrders(day, pace), ...merchant.sellAtTills(day, pace))
    arrived.push(...merchant.buy(day))
    if (place % 14 === 0 || day === today) {
      // One lot is stored while the next is written: once numbered, it is sent off before that begins.
      await stored
      const sales = inOrder(written, ({ header }) => header.hd_sys_add_date)
      if (sales.length) await numberDocuments(call.db, sales)
      for (const sale of sales)
        if (sale.kind === salesOrder) orders.add(sale)
        else if (sale.header.hd_bilctrl_type === 'I') orders.deliver(sale)
      stored = Promise.all([storeSales(call, sales), storeArrivals(call, arrived)])
      written = []
      arrived = []
    }
  }
  await stored
  for (const statement of orders.write()) await call.db.run(statement)
  // A rough idea of the rows is enough for good plans, and takes a tenth of the time.
  await call.db.run(sql`set local default_statistics_target = 10`)
  await call.db.run(
    sql`analyze ord_header, ord_detail, bill_header, bill_detail, merc_movement, summary_prdt_movement_by_store,
      present_stock`,
  )
}

function storeSales({ db }: Call, sales: readonly PastDocument[]) {
  const types = [...new Set(sales.map(({ header }) => header.hd_type2))]
  const lots = types.map((type) => sales.filter(({ header }) => header.hd_type2 === type))
  const bills = sales.filter(({ header }) => header.hd_doc.endsWith('BIL'))
  return Promise.all([...lots.map((lot) => insertPast(db, lot[0]!.kind, lot)), postBills(db, bills)])
}

function storeArrivals(call: Call, arrived: readonly Arrival[]) {
  const purchases = inOrder(arrived, ({ moment }) => moment)
  return storePurchases(
    call,
    purchaseBill,
    purchases.map(({ bill }) => bill),
    purchases.map(({ moment }) => moment),
  )
}

const inOrder = <T>(rows: readonly T[], momentOf: (row: T) => string): T[] =>
  rows.toSorted((one, other) => (momentOf(one) < momentOf(other) ? -1 : 1))

/**
 * Turns a minute of a business day into a point in time. What would lie ahead of this moment has happened since
 * midnight.
 */
function clockOf(timeZone: string, today: string, chance: Chance) {
  const now = Date.now()
  const { date, time } = wallAt(timeZone, now)
  const ahead = Math.round((Date.parse(`${date}T${time}Z`) - now) / 60_000)
  const midnight = Date.parse(today) - ahead * 60_000
  return (day: string, minute: number): string => {
    const at = Date.parse(day) + (minute - ahead) * 60_000 + chance.between(0, 59_999)
    return new Date(at <= now ? at : midnight + chance.next() * (now - midnight)).toISOString()
  }
}
