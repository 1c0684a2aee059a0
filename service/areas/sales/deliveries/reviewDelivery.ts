import type { Bill, OpenOrder, Taking } from './delivery.ts'
import { type Goods, goodsOf, isBack, type Line, subtract, sumOf, sumPriced } from './goods.ts'
import type { OpenOrders } from './OpenOrders.ts'
import {
  areRemarkedOtherwise,
  isDue,
  isForOther,
  isNamed,
  isNumberedApart,
  isOfOtherParty,
  isToOtherPlace,
} from './signs.ts'

/** So much of an order, or of what a bill sells, counts as the whole: some is packed short, and some over. */
export const nearly = 0.8

/**
 * What whoever saves an invoice should know of its orders: which it delivers, if any wants what it sells, what it sells
 * beyond them, and those of them that are a guess, or that it may have missed.
 */
export function reviewDelivery(orders: OpenOrders, bill: Bill) {
  const takings = orders.takingsOf(bill)
  const delivered = [...new Set(takings.flatMap(({ order }) => order ?? []))]
  const isWanted = ({ goods, price }: Taking) =>
    !isBack(price) && orders.queueOf(bill.header, goods).some((order) => isDue(order, bill, goods))
  return {
    delivered: delivered.length || takings.some(isWanted) ? delivered : undefined,
    beyond: findBeyond(bill, takings),
    guessed: findGuessed(orders, bill),
    missed: findMissed(orders, bill),
  }
}

/** What a bill sells of ordered goods beyond their orders. A little may be packed over, and of other goods all is. */
function findBeyond({ header, lines }: Bill, takings: readonly Taking[]): string[] {
  const sold = sumPriced(takings.filter(({ price }) => !isBack(price)))
  return [...sumPriced(takings.filter(({ order }) => order))].flatMap(([goods, prices]) => {
    const [all, ordered] = [sumOf(sold.get(goods)), sumOf(prices)]
    const name = lines.find((line) => goodsOf(header.hd_type1, line) === goods)?.dt_desc
    return name && ordered < nearly * all ? `${subtract(all, ordered)} × ${name}` : []
  })
}

/**
 * The orders that a bill has delivered, if that was a guess. It is none where the bill names one for its own address, and
 * one where it bears another number of their series. Else it is none where all of them have its address, reference and
 * name, and either no other one wants these goods, or it brings just what they wanted and no other one that wants as much
 * is for something else: it has another reference, if these count, or other remarks, such as the house, or on these goods
 * a colour.
 */
function findGuessed(orders: OpenOrders, bill: Bill): readonly OpenOrder[] {
  const takings = orders.takingsOf(bill).filter(({ price }) => !isBack(price))
  const delivered = [...new Set(takings.flatMap(({ order }) => order ?? []))]
  // A mistyped number may be somebody else's, and a "PO No." may be that of all branches.
  const isElsewhere = (order: OpenOrder) => isOfOtherParty(order, bill.header) || isToOtherPlace(order, bill.header)
  if (delivered.some(orders.toldBy(bill))) return mayNameMore(orders, bill) ? delivered : delivered.filter(isElsewhere)
  if (delivered.some((order) => isNumberedApart(order, bill.header))) return delivered
  const header = orders.signsOf(bill)
  const wanting = new Set([...delivered, ...takings.flatMap(({ goods }) => orders.queueOf(header, goods))])
  const fitting = [...wanting].filter((order) => !isForOther(order, header))
  if (!delivered.every((order) => fitting.includes(order))) return delivered
  if (fitting.length === 1) return []

  const products = new Set(bill.lines.map(({ dt_prdcode }) => dt_prdcode))
  const taken = [...sumPriced(takings.filter(({ order }) => order))]
  const hadOf = (other: OpenOrder, of: Goods) =>
    takings.reduce(
      (had, { order, goods, quantity }) => (order === other && goods === of ? subtract(had, -quantity) : had),
      orders.leftOf(other, of),
    )
  const isMeantAsWell = (other: OpenOrder) =>
    taken.every(([goods, sold]) => hadOf(other, goods) >= sumOf(sold)) &&
    delivered.some((one) => isForOther(other, orders.signsOf(one)) || areRemarkedOtherwise(one, other, products))
  const isExact = ({ order, goods }: Taking) => order && !orders.leftOf(order, goods)
  const inexact = new Set(takings.flatMap((taking) => (isExact(taking) ? [] : taking.goods)))
  const areNearEnough = [...inexact].every((goods) => {
    const some = takings.filter((taking) => taking.goods === goods)
    return isNearEnough(orders, bill, some, fitting)
  })
  return areNearEnough && !fitting.some(isMeantAsWell) ? [] : delivered
}

/**
 * Whether a bill may mean more orders than those that it names by their numbers, as "SO000012-15" does: other figures
 * stand there too, and it has brought more of something than those wanted, for which others are still waiting.
 */
function mayNameMore(orders: OpenOrders, bill: Bill): boolean {
  const isWanted = ({ goods }: Taking) =>
    orders.queueOf(bill.header, goods).some((other) => !isNamed(other, bill.header) && isDue(other, bill, goods))
  const isNaming = orders.namedBy(bill).length > 0 && /\d\D+\d/.test(bill.header.hd_yourno!)
  return isNaming && orders.takingsOf(bill).some((taking) => !taking.order && isWanted(taking))
}

/**
 * Whether a bill that has brought a little more or less of some goods than was ordered speaks for these orders. It does
 * for one, or for all that wanted them, line for line: several jobs come to nearly as much as several others.
 */
function isNearEnough(
  orders: OpenOrders,
  bill: Bill,
  takings: readonly Taking[],
  fitting: readonly OpenOrder[],
): boolean {
  const { goods } = takings[0]!
  const completing = takings.filter(
    ({ order, quantity }) => order && quantity >= nearly * (quantity + orders.leftOf(order, goods)),
  )
  const [sold, brought] = [takings, completing].map((some) => sumOf(sumPriced(some).get(goods)))
  const whole = new Set(completing.map(({ order }) => order!))
  const isAll = fitting.every((order) => whole.has(order) || !orders.leftOf(order, goods))
  const count = (lines: readonly Line[]) =>
    lines.filter((line) => goodsOf(bill.header.hd_type1, line) === goods && !isBack(line.dt_price)).length
  const isLineForLine = count(bill.lines) === count([...whole].flatMap(({ lines }) => lines))
  return brought! >= nearly * sold! && (whole.size === 1 || isAll) && isLineForLine
}

/**
 * The orders at other prices that a bill would have delivered without its "Your Ref.", by which it delivers none: it
 * may still name last year's contract. Where the price is the same, a machine may only be kept for longer.
 */
function findMissed(orders: OpenOrders, bill: Bill): readonly OpenOrder[] {
  if (!bill.header.hd_yourno || orders.takingsOf(bill).some(({ order }) => order)) return []
  const unnamed = { ...bill, header: { ...bill.header, hd_yourno: null } }
  orders.deliver(unnamed)
  const missed = orders
    .takingsOf(unnamed)
    .flatMap(({ order, goods, price }) => (order && !orders.isOrderedAt(order, goods, price) ? order : []))
  orders.putBack(unnamed)
  return [...new Set(missed)]
}
