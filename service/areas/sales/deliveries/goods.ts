import { sumQuantities } from '../../../../common/rules/sumQuantities.ts'
import { exact, toPlaces } from '../../../../common/rules/decimal.ts'
import { raw } from '../../../database/sql.ts'

/** A product by its number, or below 0 its free pieces: these are goods of their own. */
export type Goods = number

/** The price of a base unit before any discount; null where an older version didn't note it. */
export type Price = number | null

/** What comes back, such as an old part in exchange for a new one, delivers nothing that was ordered. */
export const isBack = (price?: Price): boolean => (price ?? 0) < 0

/** Base units by goods and price. */
export type PricedQuantities = ReadonlyMap<Goods, ReadonlyMap<Price, number>>

/** A line of a sales document or, on the side "AP", of a supplier's, where nothing counts as free. */
export interface Line {
  dt_prdcode: number | null
  /** Its product's name. */
  dt_desc?: string | null
  dt_qty: number
  dt_amount?: number
  dt_price?: number | null
  /** Its list price. */
  dt_rec_price?: number | null
}

export const goodsOf = (side: string, { dt_prdcode, dt_amount }: Omit<Line, 'dt_qty'>): Goods =>
  side === 'AR' && dt_amount === 0 ? -(dt_prdcode ?? 0) : (dt_prdcode ?? 0)

/** The same of a stored line. */
export const storedGoods = raw(`case when dt_type1 = 'AR' and dt_amount = 0 then -dt_prdcode else dt_prdcode end`)

export const sumGoods = (side: string, lines: readonly Line[]): Map<Goods, number> =>
  sumQuantities(lines.map((line) => ({ dt_prdcode: goodsOf(side, line), dt_qty: line.dt_qty })))

/** What an order takes back of earlier ones: its lines below 0. */
export const takenBack = <Own extends Line>(lines: readonly Own[]): Own[] =>
  lines.flatMap((line) => (line.dt_qty < 0 ? { ...line, dt_qty: -line.dt_qty } : []))

export const priceGoods = (side: string, lines: readonly Line[]) =>
  sumPriced(lines.map((line) => ({ goods: goodsOf(side, line), price: line.dt_price ?? null, quantity: line.dt_qty })))

export function sumPriced(parts: readonly { goods: Goods; price: Price; quantity: number }[]) {
  const sums = new Map<Goods, Map<Price, number>>()
  for (const { goods, price, quantity } of parts) if (goods) addTo(sums, goods, price, quantity)
  return sums
}

/**
 * Lets what an order had no price for yet, such as a book that is still to be printed, count both as free and as
 * charged: it costs nothing there, but is no gift.
 */
export function joinUnpriced(lines: readonly Line[], sums: Map<Goods, Map<Price, number>>) {
  const priced = new Set(lines.flatMap((line) => (isUnpriced(line) ? [] : line.dt_prdcode)))
  for (const product of new Set(lines.map(({ dt_prdcode }) => dt_prdcode))) {
    if (!product || priced.has(product)) continue
    for (const [price, quantity] of sums.get(product) ?? []) addTo(sums, -product, price, quantity)
    const all = sums.get(-product) ?? new Map<Price, number>()
    sums.set(-product, all).set(product, all)
  }
  return sums
}

export const isUnpriced = ({ dt_amount, dt_price, dt_rec_price }: Line) =>
  dt_amount === 0 && dt_price === 0 && dt_rec_price === 0

/** The same of a stored line. */
export const storedUnpriced = raw(`(dt_type1 = 'AR' and dt_amount = 0 and dt_price = 0 and dt_rec_price = 0)`)

/** What costs its list price in some lines, as `goods price`: nobody has typed that, so it only follows the day. */
export const findListed = (side: string, lines: readonly Line[]): ReadonlySet<string> =>
  new Set(
    lines.flatMap((line) =>
      line.dt_price && line.dt_price === line.dt_rec_price ? `${goodsOf(side, line)} ${line.dt_price}` : [],
    ),
  )

export function addTo(sums: Map<Goods, Map<Price, number>>, goods: Goods, price: Price, quantity: number): void {
  const prices = sums.get(goods) ?? new Map<Price, number>()
  sums.set(goods, prices.set(price, subtract(prices.get(price), -quantity)))
}

/** Base units at all prices. */
export const sumOf = (prices: ReadonlyMap<Price, number> = new Map()): number =>
  [...prices.values()].reduce((sum, quantity) => subtract(sum, -quantity), 0)

export const subtract = (one = 0, other = 0): number => toPlaces(exact(one).minus(other), 6)
