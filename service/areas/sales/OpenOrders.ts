import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import type { Db } from '../../database/database.ts'
import type { Sql } from '../../database/sql.ts'
import type { Delivery, Invoice, OpenOrder } from './delivery.ts'
import { type Delivered, followDeliveries } from './followDeliveries.ts'
import { readOpenOrders } from './readOpenOrders.ts'
import { writeDeliveries, writeOrderStates } from './writeDeliveries.ts'

interface Known {
  order: OpenOrder
  /** Base units by product that its lines ask for. */
  ordered: ReadonlyMap<number, number>
  /** Those that invoices have taken. */
  delivered: Map<number, number>
  /** As stored: what it counts for against the debtor's limit, and its backorders; undefined when they must be stored. */
  counted: number
  backorders?: string
}

/**
 * Some debtors' orders while tax invoices deliver them, one after the other. Each takes its base units, free ones too,
 * from the oldest orders that are dated no later than itself.
 */
export class OpenOrders {
  readonly #all = new Map<OpenOrder, Known>()
  /** By debtor and product, the oldest first; an order leaves when it has nothing left of the product. */
  readonly #queues = new Map<string, OpenOrder[]>()
  /** Invoices that were stored already, and now deliver anew. */
  #again: readonly Invoice[] = []
  #deliveries: Delivery[] = []

  /** Reads, under the books' lock, what these invoices may deliver. What they have delivered so far is taken back. */
  static async of(db: Db, invoices: readonly Invoice[]): Promise<OpenOrders> {
    const orders = new OpenOrders()
    orders.#again = invoices.filter(({ header }) => header.hd_transno)
    for (const { lines, delivered, ...header } of await readOpenOrders(db, invoices))
      orders.add({ header, lines }, new Map(delivered), writeBackorders(lines))
    return orders
  }

  /** Adds an order of which so much is `delivered`. `backorders` are the ones that it is stored with. */
  add(order: OpenOrder, delivered: Delivered = new Map(), backorders?: string): void {
    this.#all.set(order, {
      order,
      ordered: sumQuantities(order.lines),
      delivered: new Map(delivered),
      counted: order.header.hd_undelivered ?? 0,
      backorders,
    })
    followDeliveries(order, delivered)
    for (const { dt_prdcode } of order.lines) this.#enqueue(order, dt_prdcode)
  }

  deliver(invoice: Invoice): void {
    const { header, lines } = invoice
    const before = this.#deliveries.length
    for (const { dt_prdcode: product, dt_qty } of lines) {
      const queue = product ? this.#queueOf(header.hd_customer, product) : []
      for (let wanted = dt_qty; wanted > 0; ) {
        const [order] = queue
        if (!order || order.header.hd_trandate > header.hd_trandate) break
        const quantity = Math.min(wanted, this.#leftOf(order, product!))
        this.#take(order, product!, quantity)
        this.#deliveries.push({ invoice, order, product: product!, quantity })
        if (!this.#leftOf(order, product!)) queue.shift()
        wanted = toPlaces(exact(wanted).minus(quantity), 6)
      }
    }
    this.#follow(this.#deliveries.slice(before))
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

  /** The statements that store what the invoices, numbered by now, have taken, and how the orders stand. */
  write(): Sql[] {
    const changed = [...this.#all.values()].filter(
      ({ order, backorders }) => writeBackorders(order.lines) !== backorders,
    )
    return [...writeDeliveries(this.#again, this.#deliveries), ...writeOrderStates(changed.map(({ order }) => order))]
  }

  #queueOf(debtor: number, product: number): OpenOrder[] {
    const key = `${debtor} ${product}`
    const queue = this.#queues.get(key) ?? []
    this.#queues.set(key, queue)
    return queue
  }

  #enqueue(order: OpenOrder, product: number | null) {
    if (!product || !this.#leftOf(order, product)) return
    const queue = this.#queueOf(order.header.hd_customer, product)
    if (queue.includes(order)) return
    const place = queue.findLastIndex((other) => isOlder(other.header, order.header))
    queue.splice(place + 1, 0, order)
  }

  #take(order: OpenOrder, product: number, quantity: number) {
    const { delivered } = this.#all.get(order)!
    delivered.set(product, toPlaces(exact(delivered.get(product)).plus(quantity), 6))
  }

  /** What an order has still to deliver of a product. */
  #leftOf(order: OpenOrder, product: number): number {
    const { ordered, delivered } = this.#all.get(order)!
    return Math.max(toPlaces(exact(ordered.get(product)).minus(delivered.get(product) ?? 0), 6), 0)
  }

  /** Notes in the orders what was taken or put back, in each once: both may have thousands of lines. */
  #follow(taken: readonly Delivery[]) {
    for (const order of new Set(taken.map((delivery) => delivery.order)))
      followDeliveries(order, this.#all.get(order)!.delivered)
  }
}

const writeBackorders = (lines: OpenOrder['lines']) => lines.map(({ dt_backorder }) => dt_backorder).join(' ')

/** Of one day's orders the one that was saved first is the oldest. */
const isOlder = (one: OpenOrder['header'], other: OpenOrder['header']) =>
  one.hd_trandate === other.hd_trandate
    ? one.hd_sys_add_date <= other.hd_sys_add_date
    : one.hd_trandate < other.hd_trandate
