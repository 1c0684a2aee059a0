import type { Bill, OpenOrder } from './delivery.ts'
import { type Goods, goodsOf, isBack, type Line, type Price } from './goods.ts'

/** What a bill has for one of the orders that it tells. */
export interface Share {
  order: OpenOrder
  goods: Goods
  price: Price
  quantity: number
}

/**
 * Whoever tells several orders, and has as many lines of the same goods at one price, writes both in the same order: an
 * agency is charged once a month for all its customers. `told` has those orders as the bill names them.
 */
export function shareLines(
  { header, lines }: Bill,
  told: readonly OpenOrder[],
  isOrderedAt: (order: OpenOrder, goods: Goods, price?: Price) => boolean,
): Share[] {
  if (told.length < 2) return []
  const alike = new Map<string, Line[]>()
  for (const line of lines) {
    const key = `${goodsOf(header.hd_type1, line)} ${line.dt_price}`
    if (line.dt_qty > 0 && !isBack(line.dt_price)) alike.set(key, [...(alike.get(key) ?? []), line])
  }
  return [...alike.values()].flatMap((some) => {
    const [goods, price] = [goodsOf(header.hd_type1, some[0]!), some[0]!.dt_price ?? null]
    const wanting = told.filter((order) => isOrderedAt(order, goods))
    const fitting = wanting.filter((order) => isOrderedAt(order, goods, price))
    const orders = fitting.length ? fitting : wanting
    return orders.length > 1 && orders.length === some.length
      ? orders.map((order, at) => ({ order, goods, price, quantity: some[at]!.dt_qty }))
      : []
  })
}
