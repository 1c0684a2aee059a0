/*
 * Runs the one-second timer of followToday across midnight on a fake clock, with a record whose
 * three dates each meet a different rule.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Screen } from '../core/screen.ts'
import { followToday } from './followToday.ts'

afterEach(() => void vi.useRealTimers())

test('dates left overnight become those of the day, but not one that is ahead or that the form has set since', () => {
  vi.useFakeTimers({ now: new Date('2026-12-31T23:59:57') })
  const record = { start: '2026-12-31', end: '2027-03-05', paid: '2026-12-31' }
  followToday({ closed: false } as Screen, record, 'start', 'end', 'paid')
  vi.advanceTimersByTime(1000)
  record.paid = '2026-03-08'
  // The clock now reaches 00:00:01. The first tick, at 23:59:58, still found the old day and
  // changed nothing.
  vi.advanceTimersByTime(3000)
  expect(record).toEqual({ start: '2027-01-01', end: '2027-03-05', paid: '2026-03-08' })
})
