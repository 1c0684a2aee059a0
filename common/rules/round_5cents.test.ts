import { expect, test } from 'vitest'
import { round_5cents } from './round_5cents.ts'

test.each([
  ['12.30', 0],
  ['12.31', -0.01],
  ['12.32', -0.02],
  ['12.33', 0.02],
  ['12.34', 0.01],
  ['12.35', 0],
  ['12.36', -0.01],
  ['12.37', -0.02],
  ['12.38', 0.02],
  ['12.39', 0.01],
  // The digit alone decides, also below zero.
  ['-12.34', 0.01],
  ['', 0],
  ['free', 0],
  ['12. ', 0],
])('%j is paid with an adjustment of %d', (amount, adjustment) => {
  expect(round_5cents(amount)).toBe(adjustment)
})
