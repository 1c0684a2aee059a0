/*
 * Builds closing receipts with an amount in the millions, first print and reprint, and checks that
 * its line keeps every digit.
 */
import { expect, it } from 'vitest'
import { buildClosingReceipt } from './buildClosingReceipt.ts'
import type { PosClosingReceipt } from './readClosing.ts'

it.each(['feed', 'builtIn'] as const)("cuts no amount of a good day's closing (%s)", (form) => {
  // Label, colon, blank and amount make 20 + 2 + 10 = 32 characters, over the usual 30.
  const drawer = [['Without Float Amount', '1234567.80'] as const]
  const closing = { comp_name: 'Seraya', sections: [[['Closing No', 7]], [], drawer] } as unknown as PosClosingReceipt
  for (const isReprint of [false, true]) {
    const told = buildClosingReceipt(closing, form, isReprint).find(({ content }) => content?.amount)!.content!
    const text = told.text! + told.amount!
    expect(text).toMatch(/^Without Float Amount ?: ?1234567\.80$/)
    expect(text.length).toBeLessThanOrEqual(told.size ?? 32)
  }
})
