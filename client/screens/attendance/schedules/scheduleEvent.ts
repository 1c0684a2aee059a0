/*
 * Turns a month row into a calendar event and writes its shifts as text. `toEvent` puts the row's
 * clock times on one minute scale, so that a night keeps its end after its start, and the event
 * carries the whole row in `data`.
 */
import type { ScheduleCalendarRow } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { minutesOf, minutesOfDay, type Span } from '../../../../common/rules/placeShifts.ts'
import type { EventColor } from './eventColors.ts'

/** One employee's day in a month calendar. */
export interface ScheduleCalendarEvent {
  title: string
  empId: number
  workDate: string
  /** A night ends on the next day. */
  span: Span
  color: EventColor
  data: ScheduleCalendarRow
}

/** The event of a month row. */
export function toEvent(data: ScheduleCalendarRow, title: string, color: EventColor): ScheduleCalendarEvent {
  const [start, end] = [minutesOf(data.start_time), minutesOf(data.end_time)]
  // Without a second shift this is the first start again. With starts at 08:00 and 20:00 and an
  // end of 09:00, only the comparison with 20:00 shows that the end belongs to the next day.
  const lastStart = minutesOf(data.start_time2 ?? data.start_time)
  const span = { start, end: end < lastStart || end < start ? end + minutesOfDay : end }
  return { title, empId: data.emp_id, workDate: data.work_date, span, color, data }
}

/** "08:00-16:00/16:30-22:00". */
export const showShifts = (row: ScheduleCalendarRow): string =>
  [
    [row.start_time1, row.end_time1],
    [row.start_time2, row.end_time2],
  ]
    .flatMap(([start, end]) => (start && end ? [`${start.slice(0, 5)}-${end.slice(0, 5)}`] : []))
    .join('/')
