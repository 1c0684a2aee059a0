import { expect, test } from 'vitest'
import { findRangeFault } from './ExtLeavePatternAdjustmentEntryCtrl.ts'

const reversed = 'Days From cannot greater than or equal Days to'

test.each([
  ['5', 5, reversed],
  ['9', '10', undefined],
  [10, 9, reversed],
  ['', 3, 'Invalid data'],
  [null, 3, 'Invalid data'],
  [0, 5, undefined],
  [3, null, undefined],
  ['5', '0', reversed],
  [0, 0, undefined],
])('days %o to %o', (from, to, fault) => {
  expect(findRangeFault(from, to)).toBe(fault)
})
