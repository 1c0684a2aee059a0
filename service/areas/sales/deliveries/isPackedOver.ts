import type { Bill, OpenOrder } from './delivery.ts'
import { type Goods, subtract, sumGoods } from './goods.ts'
import type { OpenOrders } from './OpenOrders.ts'
import { nearly } from './reviewDelivery.ts'
import { isDue } from './signs.ts'

/**
 * Whether a bill has some goods of an order only because they were packed a little over all of another one: that order
 * had been packed a little short, and nobody was promised its price for today's fish. A bill that brings just what was
 * missing is meant for it.
 */
export function isPackedOver(orders: OpenOrders, bill: Bill, order: OpenOrder, goods: Goods): boolean {
  const takings = orders.takingsOf(bill).filter((taking) => taking.goods === goods)
  const ordered = sumGoods('AR', order.lines).get(goods) ?? 0
  const before = takings.reduce(
    (left, taking) => (taking.order === order ? subtract(left, -taking.quantity) : left),
    orders.leftOf(order, goods),
  )
  const isBeside = takings.some(({ order: other }) => other && other !== order && !orders.leftOf(other, goods))
  const isExact =
    takings.every((taking) => taking.order) &&
    !orders.queueOf(bill.header, goods).some((other) => isDue(other, bill, goods))
  return isBeside && !isExact && subtract(ordered, before) >= nearly * ordered
}
