import { afterEach, expect, test, vi } from 'vitest'
import type { Screen } from '../core/screen.ts'
import { noteEdit } from './edits.ts'
import { followDay } from './followDay.ts'

afterEach(() => void vi.useRealTimers())

test.each([
  // Left open over New Year, the last day and the first.
  ['2026-12-31', { from: '2026-12-31', to: '2026-12-31' }, '2027-01-03', { from: '2027-01-03', to: '2027-01-03' }],
  ['2026-12-31', { from: '2026-12-01', to: '2026-12-31' }, '2027-01-03', { from: '2027-01-01', to: '2027-01-31' }],
  ['2027-02-01', { from: '2027-02-01', to: '2027-02-28' }, '2027-02-02', { from: '2027-02-01', to: '2027-02-28' }],
  ['2027-02-01', { from: '2027-02-01', to: null }, '2027-02-02', { from: '2027-02-02', to: null }],
  // Of a range whose start was typed only the end moves on, and never the start before a typed end.
  ['2027-01-21', { from: '2026-09-01', to: '2027-01-31' }, '2027-02-03', { from: '2026-09-01', to: '2027-02-28' }],
  ['2027-01-21', { from: '2027-01-01', to: '2027-01-15' }, '2027-02-03', { from: '2027-01-01', to: '2027-01-15' }],
  // A day that the screen has looked up is none of that day's.
  ['2027-02-05', { from: '2027-01-05', to: '2027-02-05' }, '2027-02-06', { from: '2027-01-05', to: '2027-02-06' }],
])('dates chosen on %s that nobody has touched: %o are on %s those of the day', (since, values, now, expected) => {
  vi.useFakeTimers({ now: new Date(`${now}T08:00:00`) })
  const searched: Record<string, unknown> = { ...values }
  expect(followDay(undefined, searched, ['from', 'to'], since)).toBe(now)
  expect(searched).toEqual(expected)
})

test('a day that was typed stays, be it the same again', () => {
  vi.useFakeTimers({ now: new Date('2027-02-06T08:00:00') })
  const screen = { context: {} } as Screen
  const searched: Record<string, unknown> = { from: '2027-02-05', to: '2027-02-05' }
  noteEdit(screen, searched, 'from')
  followDay(screen, searched, ['from', 'to'], '2027-02-05')
  expect(searched).toEqual({ from: '2027-02-05', to: '2027-02-06' })
})
