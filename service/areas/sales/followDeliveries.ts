import { exact, toPlaces, zero } from '../../../common/rules/decimal.ts'

/** Base units by product that invoices have taken from an order. */
export type Delivered = ReadonlyMap<number, number>

/** What says how far an order is delivered. */
export interface OrderState {
  header: { hd_amount: number; hd_order_done?: number; hd_undelivered?: number }
  lines: { dt_prdcode: number | null; dt_qty: number; dt_amount: number; dt_backorder: number }[]
}

/** Notes in an order what is left of it. The first lines of a product go first; lines without one never count. */
export function followDeliveries({ header, lines }: OrderState, delivered: Delivered = new Map()): void {
  const taken = new Map(delivered)
  let [amount, undelivered] = [zero, zero]
  for (const line of lines) {
    const { dt_prdcode: product, dt_qty, dt_amount } = line
    const part = product ? Math.min(dt_qty, taken.get(product) ?? 0) : dt_qty
    if (product) taken.set(product, subtract(taken.get(product), part))
    line.dt_backorder = subtract(dt_qty, part)
    amount = amount.plus(dt_amount)
    if (line.dt_backorder) undelivered = undelivered.plus(exact(dt_amount).times(line.dt_backorder).div(dt_qty))
  }
  header.hd_order_done = Number(lines.every(({ dt_backorder }) => !dt_backorder))
  header.hd_undelivered = amount.eq(0) ? 0 : toPlaces(undelivered.times(header.hd_amount).div(amount), 2)
}

const subtract = (one = 0, other: number) => toPlaces(exact(one).minus(other), 6)
