import { expect, it } from 'vitest'
import { DigitNumber } from './DigitNumber.ts'

it.each([
  [5, undefined, '00001'],
  [3, 41, '042'],
  [3, '009', '010'],
  [3, 999, '000'],
  [0, 41, '42'],
])('gives %i digits after %s as %s', (width, last, next) => {
  expect(DigitNumber.get(width, last)).toBe(next)
})
