import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import type { Db } from '../../database/database.ts'
import type { Sql } from '../../database/sql.ts'
import type { Delivery, Invoice, OpenOrder } from './delivery.ts'
import { type Delivered, followDeliveries } from './followDeliveries.ts'
import { readOpenOrders, type Taken } from './readOpenOrders.ts'
import { writeDeliveries, writeOrderStates } from './writeDeliveries.ts'

interface Known {
  order: OpenOrder
  /** Base units by product that its lines ask for. */
  ordered: ReadonlyMap<number, number>
  /** Those that invoices have taken. */
  delivered: Map<number, number>
  /** What changed invoices have taken of it before. */
  taken: readonly Taken[]
  /** As stored: what it counts for against the debtor's limit, and its backorders; undefined when they must be stored. */
  counted: number
  backorders?: string
}

/**
 * Some debtors' orders while tax invoices deliver them, one after the other. Each takes its base units, free ones too,
 * from the oldest orders that are dated no later than itself. A changed one takes only what it sells more than before,
 * and puts back only what it no longer covers.
 */
export class OpenOrders {
  readonly #all = new Map<OpenOrder, Known>()
  /** By debtor and product, the oldest first; an order leaves when it has nothing left of the product. */
  readonly #queues = new Map<string, OpenOrder[]>()
  #deliveries: Delivery[] = []

  /** Reads, under the books' lock, what these invoices may deliver, and what changed ones have delivered so far. */
  static async of(db: Db, invoices: readonly Invoice[]): Promise<OpenOrders> {
    const orders = new OpenOrders()
    for (const { lines, delivered, taken, ...header } of await readOpenOrders(db, invoices))
      orders.add({ header, lines }, new Map(delivered), { backorders: writeBackorders(lines), taken })
    return orders
  }

  /** Adds an order of which so much is `delivered`, and as what it is stored. */
  add(
    order: OpenOrder,
    delivered: Delivered = new Map(),
    { taken = [], backorders }: Partial<Pick<Known, 'taken' | 'backorders'>> = {},
  ): void {
    this.#all.set(order, {
      order,
      ordered: sumQuantities(order.lines),
      delivered: new Map(delivered),
      taken,
      counted: order.header.hd_undelivered ?? 0,
      backorders,
    })
    followDeliveries(order, delivered)
    for (const { dt_prdcode } of order.lines) this.#enqueue(order, dt_prdcode)
  }

  deliver(invoice: Invoice): void {
    const { header, before, savedAt } = invoice
    const first = this.#deliveries.length
    const sold = sumQuantities(invoice.lines)
    if (before) this.#putBackExcess(invoice, sold)
    for (const [product, quantity] of sold) {
      const queue = this.#queueOf(header.hd_customer, product)
      let wanted = subtract(quantity, before?.get(product))
      for (let place = 0; wanted > 0; ) {
        const order = queue[place]
        if (!order || order.header.hd_trandate > header.hd_trandate) break
        if (savedAt && order.header.hd_sys_add_date > savedAt) {
          place++
          continue
        }
        const taken = Math.min(wanted, this.#leftOf(order, product))
        this.#move({ invoice, order, product, quantity: taken })
        if (!this.#leftOf(order, product)) queue.splice(place, 1)
        wanted = subtract(wanted, taken)
      }
    }
    this.#follow(this.#deliveries.slice(first))
  }

  /** Puts back what an invoice has just taken. */
  putBack(invoice: Invoice): void {
    const taken = this.#deliveries.filter((delivery) => delivery.invoice === invoice)
    for (const { order, product, quantity } of taken) {
      this.#take(order, product, -quantity)
      this.#enqueue(order, product)
    }
    this.#deliveries = this.#deliveries.filter((delivery) => delivery.invoice !== invoice)
    this.#follow(taken)
  }

  /** By how much less a debtor's orders count against his limit than they do as stored. */
  reliefOf(debtor: number): number {
    const own = [...this.#all.values()].filter(({ order }) => order.header.hd_customer === debtor)
    const relief = own.reduce((sum, { counted, order }) => sum.plus(counted).minus(order.header.hd_undelivered!), zero)
    return toPlaces(relief, 2)
  }

  /**
   * The statements that store what the invoices, numbered by now, have taken, and how the orders stand. Each holds some
   * hundreds, and is made when its turn comes.
   */
  *write(): Generator<Sql> {
    for (const some of inParts(this.#deliveries)) yield* writeDeliveries(some)
    for (const some of inParts([...this.#all.values()])) {
      const changed = some.filter(({ order, backorders }) => writeBackorders(order.lines) !== backorders)
      yield* writeOrderStates(changed.map(({ order }) => order))
    }
  }

  /** Leaves a changed invoice what it still covers of the oldest orders. Those of another debtor get all back. */
  #putBackExcess(invoice: Invoice, sold: Delivered) {
    const { hd_transno, hd_type2, hd_customer } = invoice.header
    const covered = new Map(sold)
    const delivering = [...this.#all.values()].sort((one, other) => (isOlder(one.order, other.order) ? -1 : 1))
    for (const { order, taken } of delivering)
      for (const { no, type, product, quantity } of taken) {
        if (no !== hd_transno || type !== hd_type2) continue
        const kept = order.header.hd_customer === hd_customer ? Math.min(quantity, covered.get(product) ?? 0) : 0
        covered.set(product, subtract(covered.get(product), kept))
        if (kept === quantity) continue
        this.#move({ invoice, order, product, quantity: subtract(kept, quantity) })
        this.#enqueue(order, product)
      }
  }

  #queueOf(debtor: number, product: number): OpenOrder[] {
    const key = `${debtor} ${product}`
    const queue = this.#queues.get(key) ?? []
    this.#queues.set(key, queue)
    return queue
  }

  /** What waits for a decision is delivered by nobody. */
  #enqueue(order: OpenOrder, product: number | null) {
    if (!product || order.header.hd_active === 0 || !this.#leftOf(order, product)) return
    const queue = this.#queueOf(order.header.hd_customer, product)
    if (queue.includes(order)) return
    const place = queue.findLastIndex((other) => isOlder(other, order))
    queue.splice(place + 1, 0, order)
  }

  #move(delivery: Delivery) {
    this.#take(delivery.order, delivery.product, delivery.quantity)
    this.#deliveries.push(delivery)
  }

  #take(order: OpenOrder, product: number, quantity: number) {
    const { delivered } = this.#all.get(order)!
    delivered.set(product, toPlaces(exact(delivered.get(product)).plus(quantity), 6))
  }

  /** What an order has still to deliver of a product. */
  #leftOf(order: OpenOrder, product: number): number {
    const { ordered, delivered } = this.#all.get(order)!
    return Math.max(subtract(ordered.get(product), delivered.get(product)), 0)
  }

  /** Notes in the orders what was taken or put back, in each once: both may have thousands of lines. */
  #follow(taken: readonly Delivery[]) {
    for (const order of new Set(taken.map((delivery) => delivery.order)))
      followDeliveries(order, this.#all.get(order)!.delivered)
  }
}

function* inParts<Item>(list: readonly Item[], length = 500): Generator<readonly Item[]> {
  for (let first = 0; first < list.length; first += length) yield list.slice(first, first + length)
}

const subtract = (one = 0, other = 0) => toPlaces(exact(one).minus(other), 6)

const writeBackorders = (lines: OpenOrder['lines']) => lines.map(({ dt_backorder }) => dt_backorder).join(' ')

/** Of one day's orders the one that was saved first is the oldest. */
const isOlder = ({ header: one }: OpenOrder, { header: other }: OpenOrder) =>
  one.hd_trandate === other.hd_trandate
    ? one.hd_sys_add_date <= other.hd_sys_add_date
    : one.hd_trandate < other.hd_trandate
