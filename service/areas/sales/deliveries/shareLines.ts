import type { Bill, OpenOrder } from './delivery.ts'
import { type Goods, goodsOf, isBack, isUnpriced, type Line, type Price, priceGoods, sumOf } from './goods.ts'

/** What a bill has for one of the orders that it tells. */
export interface Share {
  order: OpenOrder
  goods: Goods
  price: Price
  quantity: number
}

/**
 * Whoever tells several orders, and has as many lines of the same goods at one price as they have together, writes both
 * in one sequence: an agency is charged once a month for all its customers. `told` has those orders as the bill names them.
 */
export function shareLines({ header, lines }: Bill, told: readonly OpenOrder[]): Share[] {
  if (told.length < 2) return []
  const goodsIn = (line: Line) => goodsOf(header.hd_type1, line)
  const alike = new Map<string, Line[]>()
  // What was taken off by a 0 keeps its place, so that the others keep theirs.
  for (const line of lines) {
    const key = `${line.dt_prdcode} ${line.dt_price}`
    if (line.dt_qty >= 0 && !isBack(line.dt_price)) alike.set(key, [...(alike.get(key) ?? []), line])
  }
  return [...alike.values()].flatMap((some) => {
    const sold = some.find(({ dt_qty }) => dt_qty)
    if (!sold) return []
    const [goods, price] = [goodsIn(sold), sold.dt_price ?? null]
    const isWanted = (line: Line) =>
      line.dt_qty > 0 && (goodsIn(line) === goods || (isUnpriced(line) && line.dt_prdcode === Math.abs(goods)))
    const wanting = told.flatMap((order) => order.lines.filter(isWanted).map((line) => ({ order, line })))
    const fitting = wanting.filter(({ line }) => line.dt_price === price)
    const ordered = fitting.length ? fitting : wanting
    const orders = new Set(ordered.map(({ order }) => order))
    if (orders.size < 2 || ordered.length !== some.length) return []
    return [...orders].map((order) => {
      const own = some.filter((_, at) => ordered[at]!.order === order)
      return { order, goods, price, quantity: sumOf(priceGoods(header.hd_type1, own).get(goods)) }
    })
  })
}
