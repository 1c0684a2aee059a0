/*
 * Runs each counter through both functions: the reference generated from it must be recognised as
 * its own, and a near miss refused.
 */
import { expect, it } from 'vitest'
import { generateCashBookRefNo, isOfCounter } from './generateCashBookRefNo.ts'

const counterOf = (sref_cur: number, format: string | null, sref_flag_custom = 1) => ({
  sref_type2: 'BANK',
  sref_cur,
  sref_flag_custom,
  sref_custom_format: format,
})

// After 123 comes 124, so 125 is too far on. A seventh digit is fine, a trailing "/2" is not, and
// the dot in "PV." matches only itself.
it.each([
  [counterOf(123, '{YY}-{RUNNUM}', 0), 'BANK000124', 'CASH000124'],
  [counterOf(123, null), 'BANK000124', 'BANK124'],
  [counterOf(123, null), 'BANK000124', 'BANK000125'],
  [counterOf(999_999, null), 'BANK1000000', 'BANK1000000/2'],
  [counterOf(41, '{YYYY}{MM}-{RUNNUM}'), '202603-000042', '2026-000042'],
  [counterOf(41, 'PV.({DD}/{YY}){RUNNUM}'), 'PV.(07/26)000042', 'PVx(07/26)000042'],
])('makes of %j the reference %s, and knows it from %s', (counter, reference, other) => {
  expect(generateCashBookRefNo(counter, '2026-03-07')).toBe(reference)
  expect([isOfCounter(counter, reference), isOfCounter(counter, other)]).toEqual([true, false])
})
