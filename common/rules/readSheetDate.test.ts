import { expect, test } from 'vitest'
import { readSheetDate } from './readSheetDate.ts'

test.each([
  [40507, '2010-11-25'],
  ['2010-11-25', '2010-11-25'],
  ['2010/11/25', '2010-11-25'],
  ['2010.1.5', '2010-01-05'],
  ['2010年1月5日', '2010-01-05'],
  ['25/11/2010', '2010-11-25'],
  ['5-1-2010', '2010-01-05'],
  ['๕.๑.๒๕๕๓', '2010-01-05'],
  ['28/12/69', '2026-12-28'],
  ['5/3/30', undefined],
  [2015, undefined],
  ['31/2/2010', undefined],
  ['2010/11/25 08:30', undefined],
  ['tomorrow', undefined],
])('a cell with %j says %s', (cell, date) => {
  expect(readSheetDate(cell)).toBe(date)
})
