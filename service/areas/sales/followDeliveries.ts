import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'
import { goodsOf, type Quantities } from './goods.ts'

/** What says how far an order is delivered. */
export interface OrderState {
  header: { hd_type1: string; hd_amount: number; hd_order_done?: number; hd_undelivered?: number }
  lines: { dt_prdcode: number | null; dt_qty: number; dt_amount: number; dt_backorder: number }[]
}

/**
 * Notes in an order what bills have left of it. The first lines of the same goods go first; lines without a product and
 * those below 0 never count.
 */
export function followDeliveries({ header, lines }: OrderState, delivered: Quantities = new Map()): void {
  const left = new Map(delivered)
  let [amount, undelivered] = [zero, zero]
  for (const line of lines) {
    const { dt_qty, dt_amount } = line
    const goods = goodsOf(header.hd_type1, line)
    const part = goods && dt_qty > 0 ? Math.min(dt_qty, left.get(goods) ?? 0) : dt_qty
    if (goods && dt_qty > 0) left.set(goods, subtract(left.get(goods), part))
    line.dt_backorder = subtract(dt_qty, part)
    amount = amount.plus(dt_amount)
    if (line.dt_backorder) undelivered = undelivered.plus(exact(dt_amount).times(line.dt_backorder).div(dt_qty))
  }
  header.hd_order_done = Number(lines.every(({ dt_backorder }) => !dt_backorder))
  header.hd_undelivered = amount.eq(0) ? 0 : toPlaces(undelivered.times(header.hd_amount).div(amount), 2)
}

export const subtract = (one = 0, other = 0): number => toPlaces(exact(one).minus(other), 6)
