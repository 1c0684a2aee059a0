/*
 * Checks the way from a wall clock to an instant and back where clocks change: days must join
 * without a gap, and an hour shown twice must resolve to one instant.
 */
import { expect, it } from 'vitest'
import { datesBetween } from './businessDays.ts'
import { dayAt, instantAt, instantOfMinute, minuteAt } from './wallClock.ts'

// In some places the clocks are changed at midnight, so that a day begins at one, or has two midnights.
it.each(['Europe/Lisbon', 'America/New_York', 'America/Santiago', 'America/Havana', 'Africa/Cairo', 'Asia/Bangkok'])(
  'every day of %s begins where the one before it ends',
  (zone) => {
    for (const date of datesBetween('2026-01-02', '2026-12-31')) {
      const midnight = instantAt(zone, date, 0)
      expect([dayAt(zone, midnight - 1), dayAt(zone, midnight)], date).toEqual([
        dayAt(zone, midnight - 3_600_000),
        date,
      ])
      // The second of two midnights would pass the check above, as the hour before it has the same
      // date; only this one refuses it. ISO dates sort as text.
      expect(dayAt(zone, midnight - 1) < date).toBe(true)
    }
  },
)

it.each([
  ['Europe/Lisbon', '2026-10-25 01:30', '2026-10-25T00:30Z', '2026-10-25T01:30Z'],
  ['America/New_York', '2026-11-01 01:30', '2026-11-01T05:30Z', '2026-11-01T06:30Z'],
])('in %s, %s means the first of two, unless the second is known', (zone, shown, first, second) => {
  const [one, other] = [Date.parse(first), Date.parse(second)]
  expect([one, other].map((at) => minuteAt(zone, at))).toEqual([shown, shown])
  expect(instantOfMinute(zone, shown)).toBe(one)
  // NaN, a missing time, matches nothing and is passed over.
  expect(instantOfMinute(zone, shown, [Number.NaN, other])).toBe(other)
  // The first wins if known, wherever it stands in the list.
  expect(instantOfMinute(zone, shown, [other, one])).toBe(one)
})
