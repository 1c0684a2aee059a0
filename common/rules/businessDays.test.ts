/*
 * Checks the reckoning of weeks and days on dates written "yyyy-mm-dd": from a date to its week
 * and back to the Monday, and from a moment to the day at a place.
 */
import { expect, test, vi } from 'vitest'
import { addDays, mondayOf, todayIn, weekOf } from './businessDays.ts'

// A week belongs to the year that holds its Thursday: 30 December 2024 begins week 1 of 2025, and
// 3 January 2027 still lies in week 53 of 2026.
test.each([
  ['2024-01-01', 1, 2024, '2024-01-01'],
  ['2024-12-30', 1, 2025, '2024-12-30'],
  ['2026-01-01', 1, 2026, '2025-12-29'],
  ['2026-03-01', 9, 2026, '2026-02-23'],
  ['2026-12-31', 53, 2026, '2026-12-28'],
  ['2027-01-03', 53, 2026, '2026-12-28'],
  ['2027-01-04', 1, 2027, '2027-01-04'],
])('%s lies in week %i of %i, which begins on %s', (date, week, year, monday) => {
  expect(weekOf(date)).toEqual({ week, year })
  expect(mondayOf({ week, year })).toBe(monday)
})

test('weeks follow each other without a gap through forty years', () => {
  let before = weekOf('2000-01-02')
  // Dates are compared as text: "2040-01-02" is greater than "2040", so the last Monday is in
  // 2039.
  for (let monday = '2000-01-03'; monday < '2040'; monday = addDays(monday, 7)) {
    const week = weekOf(monday)
    expect(week).toEqual(weekOf(addDays(monday, 6)))
    expect(week).toEqual(
      week.week === 1 ? { week: 1, year: before.year + 1 } : { week: before.week + 1, year: before.year },
    )
    before = week
  }
})

test('a day begins at midnight of the place', () => {
  // This is 23:59:59 in Kuala Lumpur, a second before its next day, and still morning in Lima.
  const evening = new Date('2026-12-25T15:59:59Z')
  expect([
    todayIn('Asia/Kuala_Lumpur', evening),
    todayIn('Asia/Kuala_Lumpur', new Date('2026-12-25T16:00:00Z')),
    todayIn('America/Lima', evening),
  ]).toEqual(['2026-12-25', '2026-12-26', '2026-12-25'])
})

test('a day is the same in browsers that write dates otherwise', () => {
  const written: { format: unknown } = Intl.DateTimeFormat.prototype
  // `format` is a getter that hands out a function, hence the spy on "get". The faked text names
  // another day than the expected one, so a result read from it would fail.
  const format = vi.spyOn(written, 'format', 'get').mockReturnValue(() => '12/25/2026')
  expect(todayIn('Asia/Bangkok', new Date('2026-11-07T17:00:00Z'))).toBe('2026-11-08')
  format.mockRestore()
})
