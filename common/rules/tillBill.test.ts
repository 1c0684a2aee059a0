/*
 * Checks that a discount still counts, in totals and tax, on a till bill whose sale and return
 * cancel out.
 */
import { expect, it } from 'vitest'
import { totalTillBill } from './tillBill.ts'

it('takes a discount off an even exchange, which the till shows until it refuses it', () => {
  const tax = { vat_no: 1, vat_type: 'Exclude', vat_rate: 6 }
  const { totals } = totalTillBill(
    [
      { amount: 10, ...tax },
      { amount: -10, ...tax },
    ],
    '1.05',
  )
  // Tax: 0.537 − 0.6 = −0.063; due: −1.05 − 0.06 = −1.11.
  expect(totals).toEqual({ subTotal: 0, discount: 1.05, tax: -0.06, rounding: 0.01, total: -1.1 })
})
