import { exact, toPlaces, zero } from '../../../../common/rules/decimal.ts'
import { goodsOf, type Line, type PricedQuantities, subtract, sumOf } from './goods.ts'

/** What says how far an order is delivered. */
export interface OrderState {
  header: { hd_type1: string; hd_amount: number; hd_order_done?: number; hd_undelivered?: number }
  lines: (Line & { dt_amount: number; dt_backorder: number })[]
}

/**
 * Notes in an order what bills have left of it. Of the same goods the lines at the price of the bill go first, then the
 * first ones; lines without a product and those below 0 never count. Where several have one price, those come before
 * them of which a line that its bills have `sold` brings just as much: of six rails the two that were fitted.
 */
export function followDeliveries(
  { header, lines }: OrderState,
  delivered: PricedQuantities = new Map(),
  sold: readonly Line[] = [],
): void {
  const left = new Map([...delivered].map(([goods, prices]) => [goods, new Map(prices)]))
  const likenessOf = (line: Line) => [goodsOf(header.hd_type1, line), line.dt_price, line.dt_qty].join(' ')
  const alike = new Map<string, number>()
  for (const line of sold) alike.set(likenessOf(line), (alike.get(likenessOf(line)) ?? 0) + 1)
  const deliverAtPrice = (line: OrderState['lines'][number]) => {
    const prices = left.get(goodsOf(header.hd_type1, line))
    const price = line.dt_price ?? null
    if (prices?.has(price)) prices.set(price, deliver(line, prices.get(price)!))
  }
  for (const line of lines) {
    line.dt_backorder = line.dt_prdcode && line.dt_qty > 0 ? line.dt_qty : 0
    const count = alike.get(likenessOf(line))
    if (!count) continue
    alike.set(likenessOf(line), count - 1)
    deliverAtPrice(line)
  }
  for (const line of lines) deliverAtPrice(line)
  const others = new Map([...left].map(([goods, prices]) => [goods, sumOf(prices)]))
  let [amount, undelivered, worth, worthLeft] = [zero, zero, zero, zero]
  for (const line of lines) {
    const goods = goodsOf(header.hd_type1, line)
    if (others.get(goods)) others.set(goods, deliver(line, others.get(goods)!))
    const { dt_qty, dt_amount, dt_backorder } = line
    const rest = dt_backorder ? exact(dt_amount).times(dt_backorder).div(dt_qty) : zero
    amount = amount.plus(dt_amount)
    undelivered = undelivered.plus(rest)
    worth = worth.plus(exact(dt_amount).abs())
    worthLeft = worthLeft.plus(rest.abs())
  }
  header.hd_order_done = Number(lines.every(({ dt_backorder }) => !dt_backorder))
  // Its taxes and discount go by what the lines are worth: full kegs and the empties that come back may sum up to nothing.
  const added = worth.eq(0) ? zero : exact(header.hd_amount).minus(amount).times(worthLeft).div(worth)
  header.hd_undelivered = toPlaces(undelivered.plus(added), 2)
}

/** Takes so much off what a line has still to deliver, and answers what is over. */
function deliver(line: OrderState['lines'][number], quantity: number): number {
  const part = Math.min(line.dt_backorder, quantity)
  line.dt_backorder = subtract(line.dt_backorder, part)
  return subtract(quantity, part)
}
