import { addDays } from '../../../common/rules/businessDays.ts'
import type { SentPurchase } from '../../areas/sales/composePurchase.ts'
import { fillTillBasket, writeTillBill } from '../pos/writeTillBill.ts'
import type { Chance } from './chance.ts'
import type { Trade } from './readTrade.ts'
import type { StockBook } from './stockBook.ts'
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

/** A supplier's bill and the point in time at which somebody entered it. */
export interface Arrival {
  bill: SentPurchase
  moment: string
}

interface Means {
  business: Business
  trade: Trade
  stock: StockBook
  chance: Chance
  /** Turns a minute of a business day into a point in time. */
  clock: (day: string, minute: number) => string
  /** The last day. */
  today: string
}

/**
 * Buys and sells for a company, one day after the other, and writes the documents of it. `pace` is a day's share of a
 * usual one's trade.
 */
export class Merchant {
  readonly #means: Means
  /** What was ordered, by the day on which it goes out. */
  readonly #due = new Map<string, Deal[]>()
  #reference = 10_000

  constructor(means: Means) {
    this.#means = means
  }

  /** The invoices of what goes out today. */
  deliver(day: string): PastDocument[] {
    const { trade, stock, chance, clock } = this.#means
    return (this.#due.get(day) ?? []).map((deal) => {
      stock.take(deal.store, deal.rows)
      return writeDocument(trade, 'invoice', deal, day, clock(day, chance.between(500, 680)))
    })
  }

  takeOrders(day: string, pace: number): PastDocument[] {
    const { business, trade, stock, chance, today } = this.#means
    const orders: PastDocument[] = []
    for (let left = this.#count(business.orders, pace); left > 0; left--) {
      const deal = this.#makeDeal()
      const delivery = addDays(day, chance.between(1, 4))
      if (delivery <= today) this.#promise(delivery, deal)
      // Of some that are under way the first product has gone out today.
      else {
        const gone = day < today && left % 2 && deal.rows.length > 1 ? 1 : 0
        if (gone) this.#promise(today, { ...deal, rows: deal.rows.slice(0, gone) })
        stock.take(deal.store, deal.rows.slice(gone))
      }
      orders.push(writeDocument(trade, 'order', deal, day, this.#duringHours(day)))
    }
    return orders
  }

  sellAtTills(day: string, pace: number): PastDocument[] {
    const { business, trade, stock, chance } = this.#means
    return Array.from({ length: this.#count(business.tillBills, pace) }, () => {
      const store = chance.pick(trade.stores, 0.7)
      const rows = fillTillBasket(trade, chance, stock.offeredBy(store))
      stock.take(store, rows)
      return writeTillBill(trade, chance, store, rows, day, this.#duringHours(day))
    })
  }

  /** The bills of what had to come in for the day's sales. */
  buy(day: string): Arrival[] {
    const { trade, stock, chance, clock, today } = this.#means
    const purchases = stock.takeOrders()
    // Whoever looks at the day's purchases is to find one.
    const [store] = trade.stores as [number]
    if (day === today) purchases.push({ store, supplier: 0, details: stock.replenish(store, 0) })
    return purchases.map(({ store, supplier, details }) => {
      this.#reference += chance.between(1, 9)
      const bill = {
        hd_doc: 'AP-BIL',
        hd_type1: 'AP',
        hd_type2: 'PINV',
        hd_customer: trade.suppliers[supplier]!,
        hd_store: store,
        hd_trandate: day,
        hd_yourno: `INV-${this.#reference}`,
        details,
      }
      return { bill, moment: clock(day, chance.between(420, 480)) }
    })
  }

  #promise(day: string, deal: Deal) {
    this.#due.set(day, [...(this.#due.get(day) ?? []), deal])
  }

  #count(usual: number, pace: number): number {
    const { chance } = this.#means
    return Math.floor(usual * pace * (0.6 + chance.next() * 0.8) + chance.next())
  }

  #duringHours(day: string): string {
    const { business, chance, clock } = this.#means
    return clock(day, (business.opens + chance.weigh(business.hours)) * 60 + chance.between(0, 59))
  }

  #makeDeal(): Deal {
    const { trade, stock, chance } = this.#means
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
}
