/*
 * Follows one order twice, first with nothing delivered and then with one keg and all deposits
 * gone, and checks how much of its total stays undelivered.
 */
import { expect, it } from 'vitest'
import { followDeliveries } from './followDeliveries.ts'

/** Two kegs of 4200.00, with 7% tax, and their deposits. */
const [keg, deposit] = [1, 2]
const tax = 588

// With 7 empties the lines are worth 8400 + 3000 + 10500 = 21900 whatever their sign. The keg that
// is left is worth 4200, so 588 × 4200 / 21900 = 112.77 of the tax stays with it.
it.each([
  { empties: 0, amount: 11400, oneKegLeft: 4416.63 },
  { empties: 7, amount: 900, oneKegLeft: 4312.77 },
  { empties: 8, amount: -600, oneKegLeft: 4305.54 },
])('an order that takes back $empties empties counts what it has left', ({ empties, amount, oneKegLeft }) => {
  const line = (dt_prdcode: number, dt_qty: number, dt_price: number) => {
    return { dt_prdcode, dt_qty, dt_price, dt_amount: dt_qty * dt_price, dt_backorder: 0 }
  }
  const lines = [line(keg, 2, 4200), line(deposit, 2, 1500), line(deposit, empties, -1500)]
  const order = { header: { hd_type1: 'AR', hd_amount: amount + tax, hd_undelivered: 0 }, lines }
  followDeliveries(order)
  expect(order.header.hd_undelivered).toBe(amount + tax)
  const deposits = [
    [1500, 2],
    [-1500, empties],
  ] as const
  const delivered = [
    [keg, new Map([[4200, 1]])],
    [deposit, new Map(deposits)],
  ] as const
  // The same order can be followed again, as each call counts what is left anew from the
  // quantities of its lines.
  followDeliveries(order, new Map(delivered))
  expect(order.header.hd_undelivered).toBe(oneKegLeft)
})
