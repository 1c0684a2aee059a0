import { expect, it } from 'vitest'
import { totalTillBill } from './tillBill.ts'

it('takes a discount off an even exchange, whose lines have nothing to share it by', () => {
  const tax = { vat_no: 1, vat_type: 'Exclude', vat_rate: 6 }
  const { totals } = totalTillBill(
    [
      { amount: 10, ...tax },
      { amount: -10, ...tax },
    ],
    '1.05',
  )
  expect(totals).toEqual({ subTotal: 0, discount: 1.05, tax: 0, rounding: 0, total: -1.05 })
})
