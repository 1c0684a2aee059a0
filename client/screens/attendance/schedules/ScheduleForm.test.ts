/*
 * Checks that a leave date typed without a year gets the year that puts it near today, on either
 * side of New Year.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { completeTyped } from '../../../forms/dateValue.ts'
import { ScheduleForm } from './ScheduleForm.ts'
import type { CalendarEmployee } from './weekCalendar.ts'

afterEach(() => {
  vi.useRealTimers()
})

it.each([
  ['2026-12-21', '15/03', '15/03/2027'],
  ['2027-01-05', '28/12', '28/12/2026'],
])('takes leave that is entered on %s for "%s" as that of %s', (today, typed, meant) => {
  vi.setSystemTime(today)
  const employee = { empId: 1, shift: [] as const } as unknown as CalendarEmployee
  const form = new ScheduleForm(employee, { date: today, text: '' })
  // The leave columns are empty until a leave type is set, so the start date couldn't be found.
  form.dataSet.aprdt_objective = 1
  const from = form.leaveColumns.find(({ id }) => id === 'aprdt_start_date')!
  expect(completeTyped(typed, 'date', from.options)).toBe(meant)
})
