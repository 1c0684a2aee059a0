import { toPlaces, zero } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import type { Sql } from '../../database/sql.ts'
import { type Bill, lastDayOf, type OpenOrder, referenceOf, type Taking } from './delivery.ts'
import { followDeliveries } from './followDeliveries.ts'
import {
  addTo,
  type Goods,
  type Price,
  type PricedQuantities,
  priceGoods,
  subtract,
  sumOf,
  sumPriced,
} from './goods.ts'
import { readOpenOrders, readTakings } from './readOpenOrders.ts'
import { dropTakings, writeOrderStates, writeTakings } from './writeDeliveries.ts'

interface Known {
  /** Base units that its lines ask for, and those that bills have taken. */
  ordered: PricedQuantities
  delivered: Map<Goods, Map<Price, number>>
  /** As stored: what it counts for against the debtor's limit, and its backorders; undefined when they must be stored. */
  counted: number
  backorders?: string
}

/**
 * Some parties' orders while bills deliver them, one after the other. Each takes from those for its own delivery
 * address, then from the others, of both first those at its own price: the one of which it brings just what is left, then
 * the oldest that are dated no later than itself, last those that wait for a decision. One that bears an open order's
 * reference is for that job alone. A changed one takes only what it sells more than before, and puts back what it took
 * last where it sells less. What it sells at another price, or sends elsewhere, stays with its order unless another one
 * fits better.
 */
export class OpenOrders {
  readonly #all = new Map<OpenOrder, Known>()
  /** By party and goods, in the order in which they are delivered; an order leaves when it has nothing left of them. */
  readonly #queues = new Map<string, OpenOrder[]>()
  /** What bills have taken, each in its order. */
  readonly #taken = new Map<Bill, readonly Taking[]>()
  /** The stored takings that no longer hold. */
  readonly #dropped: { bill: Bill; no: number }[] = []
  readonly #moved = new Set<OpenOrder>()
  /** The references that the parties' orders bear. */
  readonly #jobs = new Set<string>()

  /** Reads, under the books' lock, what these bills may deliver, and what changed ones have taken so far. */
  static async of(db: Db, bills: readonly Bill[]): Promise<OpenOrders> {
    const orders = new OpenOrders()
    const changed = bills.filter(({ header }) => header.hd_transno)
    const [open, takings] = await Promise.all([
      readOpenOrders(db, bills),
      Promise.all(changed.map(({ header }) => readTakings(db, header))),
    ])
    const known = new Map<string, OpenOrder>()
    for (const { lines, delivered, key, ...header } of open) {
      const order = { header, lines }
      known.set(key, order)
      orders.add(order, sumPriced(delivered), writeBackorders(lines))
    }
    for (const [place, bill] of changed.entries())
      orders.#taken.set(
        bill,
        takings[place]!.map(({ orderKey, ...taking }) => ({ ...taking, order: known.get(orderKey) })),
      )
    return orders
  }

  /** Adds an order of which so much is `delivered`, and the `backorders` as which it is stored. */
  add(order: OpenOrder, delivered: Known['delivered'] = new Map(), backorders?: string): void {
    const { hd_type1, hd_undelivered: counted = 0 } = order.header
    const ordered = priceGoods(hd_type1, order.lines)
    this.#all.set(order, { ordered, delivered, counted, backorders })
    this.#jobs.add(jobOf(order.header))
    followDeliveries(order, delivered)
    for (const goods of ordered.keys()) this.#enqueue(order, goods)
  }

  deliver(bill: Bill): void {
    const sold = priceGoods(bill.header.hd_type1, bill.lines)
    const former = this.#taken.get(bill) ?? []
    // Another party has got nothing of what the former one had.
    const own = former.filter(({ customer }) => customer === bill.header.hd_customer)
    const fitting = new Map(
      own.map((taking) => {
        const { customer, address, order } = taking
        const isMeant = isTo(bill, customer, address) && (!order || this.#isOfJob(bill, order))
        return [taking, isMeant ? fit(sold, taking) : 0]
      }),
    )
    const loose = own.flatMap((taking) => {
      const quantity = subtract(taking.quantity, fitting.get(taking))
      return quantity ? { ...taking, quantity } : []
    })
    this.#putBack(bill, (taking) => subtract(taking.quantity, fitting.get(taking)))
    const ended = this.#findEnded(bill, sold)
    const taken = [...sold].flatMap(([goods, prices]) => {
      const before = loose.filter((taking) => taking.goods === goods)
      let missing = sumOf(prices)
      return [...prices].flatMap(([price, quantity]) => {
        let wanted = Math.max(Math.min(quantity, missing), 0)
        missing = subtract(missing, wanted)
        const moved = before.flatMap((taking) => {
          const part = Math.min(wanted, taking.quantity)
          taking.quantity = subtract(taking.quantity, part)
          wanted = subtract(wanted, part)
          return part ? this.#take(bill, goods, price, part, { before: taking }) : []
        })
        return wanted ? [...moved, ...this.#take(bill, goods, price, wanted, { ended })] : moved
      })
    })
    this.#taken.set(bill, [...this.#taken.get(bill)!, ...taken])
    this.#follow()
  }

  /** Puts back what a bill has taken. */
  putBack(bill: Bill): void {
    this.#putBack(bill, ({ quantity }) => quantity)
    this.#follow()
  }

  /** What a bill has taken, each in its order. */
  takingsOf = (bill: Bill): readonly Taking[] => this.#taken.get(bill) ?? []

  /** By how much less a debtor's orders count against his limit than they do as stored. */
  reliefOf(debtor: number): number {
    const own = [...this.#all].filter(
      ([{ header }]) => header.hd_customer === debtor && (header.hd_active === 1 || header.hd_counted_id),
    )
    const relief = own.reduce(
      (sum, [order, { counted }]) => sum.plus(counted).minus(order.header.hd_undelivered!),
      zero,
    )
    return toPlaces(relief, 2)
  }

  /**
   * The statements that store what the bills, numbered by now, have taken, and how the orders stand. Each holds some
   * hundreds, and is made when its turn comes.
   */
  *write(): Generator<Sql> {
    if (this.#dropped.length) yield dropTakings(this.#dropped)
    const taken = [...this.#taken].flatMap(([bill, takings]) => takings.map((taking) => ({ bill, ...taking })))
    for (const some of inParts(taken.filter(({ no }) => !no))) yield writeTakings(some)
    const changed = [...this.#all].filter(([order, { backorders }]) => writeBackorders(order.lines) !== backorders)
    for (const some of inParts(changed)) yield writeOrderStates(some.map(([order]) => order))
  }

  /**
   * Takes goods for a bill out of the orders, and the rest without one. Those that it had taken `before`, for another
   * address, price or job, only leave their order for one that fits better.
   */
  #take(
    bill: Bill,
    goods: Goods,
    price: Price,
    quantity: number,
    { before, ended }: { before?: Taking; ended?: ReadonlySet<OpenOrder> },
  ): Taking[] {
    const { header, savedAt } = bill
    const queue = this.#queueOf(header, goods)
    const taken: Taking[] = []
    const note = (of: number, order?: OpenOrder) =>
      taken.push({ order, customer: header.hd_customer, address: header.hd_delto ?? null, goods, price, quantity: of })
    // What nobody had ordered when it was sold delivers nothing that was ordered since.
    if (before && !before.order) {
      note(quantity)
      return taken
    }
    const likely = before?.order ? [before.order] : ended?.size ? queue.filter((order) => ended.has(order)) : []
    const lastDay = lastDayOf(header, goods)
    let wanted = quantity
    for (const [isOfJob, isOwn, isAtPrice] of preferences)
      for (let place = -likely.length; wanted && place < queue.length; ) {
        const order = place < 0 ? likely.at(place)! : queue[place]!
        const { hd_trandate, hd_sys_add_date, hd_customer, hd_delto } = order.header
        const isBarred =
          order !== before?.order &&
          ((!isOfJob && lastDay !== 'infinity') || hd_trandate > lastDay || (savedAt && hd_sys_add_date > savedAt))
        const isNext =
          !isBarred && this.#isOfJob(bill, order) === isOfJob && isTo(bill, hd_customer, hd_delto) === isOwn
        const part = isNext ? Math.min(wanted, this.#leftOf(order, goods, isAtPrice ? price : undefined)) : 0
        if (part) {
          this.#move(order, goods, price, part)
          note(part, order)
          wanted = subtract(wanted, part)
        }
        if (place < 0 || this.#leftOf(order, goods)) place++
        else queue.splice(place, 1)
      }
    // A supplier's bill is never changed, so nobody asks what it brought besides.
    if (wanted && header.hd_type1 === 'AR') note(wanted)
    return taken
  }

  /**
   * The orders of which a bill sells just what they have left, of all their goods: it was written for them, though an older
   * one may have the same goods to deliver for months.
   */
  #findEnded({ header }: Bill, sold: PricedQuantities): ReadonlySet<OpenOrder> {
    const lastDay = lastDayOf({ ...header, hd_early: null }, 0)
    const orders = new Set([...sold.keys()].flatMap((goods) => this.#queueOf(header, goods)))
    const isEnded = (order: OpenOrder) =>
      order.header.hd_active === 1 &&
      order.header.hd_trandate <= lastDay &&
      [...this.#all.get(order)!.ordered.keys()].every((goods) => {
        const left = this.#leftOf(order, goods)
        return !left || left === sumOf(sold.get(goods))
      })
    return new Set([...orders].filter(isEnded))
  }

  /** Puts back so much of each thing that a bill has taken, the last taken first. */
  #putBack(bill: Bill, backOf: (taking: Taking) => number) {
    const kept = (this.#taken.get(bill) ?? []).toReversed().flatMap((taking) => {
      const { order, goods, price, quantity } = taking
      const back = backOf(taking)
      if (!back) return taking
      if (taking.no) this.#dropped.push({ bill, no: taking.no })
      if (order) {
        this.#move(order, goods, price, -back)
        this.#enqueue(order, goods)
      }
      return back < quantity ? { ...taking, no: undefined, quantity: subtract(quantity, back) } : []
    })
    this.#taken.set(bill, kept.reverse())
  }

  /** Whether an order is of the same job; all are where none bears the bill's reference. */
  #isOfJob({ header }: Bill, order: OpenOrder): boolean {
    const reference = referenceOf(header)
    return !reference || !this.#jobs.has(jobOf(header)) || referenceOf(order.header) === reference
  }

  #queueOf({ hd_type1, hd_customer }: Bill['header'], goods: Goods): OpenOrder[] {
    const key = `${hd_type1} ${hd_customer} ${goods}`
    const queue = this.#queues.get(key) ?? []
    this.#queues.set(key, queue)
    return queue
  }

  #enqueue(order: OpenOrder, goods: Goods) {
    if (order.header.hd_active === 9 || !this.#leftOf(order, goods)) return
    const queue = this.#queueOf(order.header, goods)
    if (queue.includes(order)) return
    const place = queue.findLastIndex((other) => isBefore(other, order))
    queue.splice(place + 1, 0, order)
  }

  #move(order: OpenOrder, goods: Goods, price: Price, quantity: number) {
    addTo(this.#all.get(order)!.delivered, goods, price, quantity)
    this.#moved.add(order)
  }

  /** What an order has still to deliver of some goods, or of those that it has at one price. */
  #leftOf(order: OpenOrder, goods: Goods, price?: Price): number {
    const [ordered, delivered] = [this.#all.get(order)!.ordered.get(goods), this.#all.get(order)!.delivered.get(goods)]
    const left = Math.max(subtract(sumOf(ordered), sumOf(delivered)), 0)
    if (price === undefined || !left) return left
    return Math.min(left, Math.max(subtract(ordered?.get(price), delivered?.get(price)), 0))
  }

  /** Notes in the orders what was taken or put back, in each once: both may have thousands of lines. */
  #follow() {
    for (const order of this.#moved) followDeliveries(order, this.#all.get(order)!.delivered)
    this.#moved.clear()
  }
}

/** What a bill takes first: of its own job or not, of its own address or not, at its own price or any. */
const preferences = [true, false].flatMap((isOfJob) =>
  [true, false].flatMap((isOwn) => [true, false].map((isAtPrice) => [isOfJob, isOwn, isAtPrice] as const)),
)

/** Takes off what is sold so much as a taking has of it at its price, or at any where that isn't known; answers that. */
function fit(sold: ReturnType<typeof priceGoods>, { goods, price, quantity }: Taking): number {
  let left = quantity
  for (const [at, pieces] of sold.get(goods) ?? []) {
    const part = price === null || price === at ? Math.min(left, pieces) : 0
    if (part) addTo(sold, goods, at, -part)
    left = subtract(left, part)
  }
  return subtract(quantity, left)
}

const jobOf = (header: Bill['header']) => `${header.hd_type1} ${header.hd_customer} ${referenceOf(header)}`

/** Whether a bill's goods go to this address of this party; without one to his own. */
const isTo = ({ header }: Pick<Bill, 'header'>, customer: number, address: number | null = null) =>
  header.hd_customer === customer && (header.hd_delto || 0) === (address || 0)

function* inParts<Item>(list: readonly Item[], length = 500): Generator<readonly Item[]> {
  for (let first = 0; first < list.length; first += length) yield list.slice(first, first + length)
}

const writeBackorders = (lines: OpenOrder['lines']) => lines.map(({ dt_backorder }) => dt_backorder).join(' ')

/** Confirmed orders are delivered first; of one day's the one that was saved first. */
function isBefore({ header: one }: OpenOrder, { header: other }: OpenOrder) {
  const placeOf = ({ hd_active, hd_trandate, hd_sys_add_date }: OpenOrder['header']) =>
    `${1 - hd_active} ${hd_trandate} ${hd_sys_add_date}`
  return placeOf(one) <= placeOf(other)
}
