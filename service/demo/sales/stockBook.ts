import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { SentLine } from '../../../common/rules/storedLines.ts'
import type { SentPurchase } from '../../areas/sales/composePurchase.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { Trade } from './readTrade.ts'

type Bought = SentPurchase['details'][number]

/** So many pieces of all that it sells a store always has beyond its orders. */
const spare = 24

/** What each store has while the past is written, so that nothing is delivered that was not there. */
export class StockBook {
  readonly #trade: Trade
  readonly #stock = new Map<string, number>()
  readonly #offered = new Map<number, readonly number[]>()
  /** What must arrive before the day's deliveries, by store and supplier. */
  readonly #wanted = new Map<string, Bought[]>()

  private constructor(trade: Trade) {
    this.#trade = trade
  }

  static async open({ db }: Call, trade: Trade): Promise<StockBook> {
    const book = new StockBook(trade)
    const rows = await db.rows<{ store: number; product: number; stock: number }>(sql`
      select summst_store_no as store, summst_prdt_no as product, summst_prdt_stock as stock
        from summary_prdt_movement_by_store where summst_prdt_stock > 0`)
    for (const { store, product, stock } of rows) book.#stock.set(`${store} ${product}`, stock)
    for (const store of trade.stores)
      book.#offered.set(
        store,
        trade.products.flatMap(({ prdt_no }, place) => (book.#stock.has(`${store} ${prdt_no}`) ? place : [])),
      )
    return book
  }

  /** Places of the products that a store keeps; those it never had stay sold out. */
  offeredBy(store: number): readonly number[] {
    return this.#offered.get(store)!
  }

  /** Takes goods out, or keeps them for an order, and orders more where few would be left to sell. */
  take(store: number, lines: readonly Pick<SentLine, 'dt_prdcode' | 'dt_qty'>[]): void {
    for (const { dt_prdcode, dt_qty } of lines) {
      const key = `${store} ${dt_prdcode}`
      const left = (this.#stock.get(key) ?? 0) - dt_qty
      const place = this.#trade.products.findIndex(({ prdt_no }) => prdt_no === dt_prdcode)
      const arriving = left < spare ? this.#order(store, place, dt_qty + Math.max(-left, 0)) : 0
      this.#stock.set(key, left + arriving)
    }
  }

  /** The purchases that the day's deliveries have made necessary, by store and supplier. */
  takeOrders(): { store: number; supplier: number; details: Bought[] }[] {
    const orders = [...this.#wanted].map(([key, details]) => {
      const [store, supplier] = key.split(' ').map(Number)
      return { store: store!, supplier: supplier!, details }
    })
    this.#wanted.clear()
    return orders
  }

  /** Some more of the first few products that a store has from a supplier. */
  replenish(store: number, supplier: number): Bought[] {
    const own = this.offeredBy(store).filter((place) => place % this.#trade.suppliers.length === supplier)
    return own.slice(0, 4).map((place) => this.#buy(place, 12))
  }

  #order(store: number, place: number, least: number): number {
    const line = this.#buy(place, least)
    const key = `${store} ${place % this.#trade.suppliers.length}`
    this.#wanted.set(key, [...(this.#wanted.get(key) ?? []), line])
    return line.dt_qty
  }

  /** Whole cartons for some weeks, at the supplier's price. */
  #buy(place: number, least: number): Bought {
    const product = this.#trade.products[place]!
    const carton = product.Repacks.find(({ repk_qty }) => repk_qty > 1)
    const size = carton?.repk_qty ?? 12
    const quantity = Math.ceil((least * 4 + 48) / size) * size
    return {
      dt_prdcode: product.prdt_no,
      dt_qty: quantity,
      dt_price: toPlaces(exact(product.prdt_price).times(0.72), 2),
      dt_vat_no: this.#trade.purchaseTaxes.get(product.prdt_no),
    }
  }
}
