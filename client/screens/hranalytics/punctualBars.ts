/*
 * Matches each planned day with its sheet and turns the clocks into bars on one common scale of
 * hours. Planned and clocked times of all days set the scale first, because a bar's start is
 * counted from the scale's first hour. Only then are the days with a check-in grouped, by date or
 * by employee, and drawn.
 */
import type { EmployeeAttendance } from '../../../common/actions/hranalytics/reportRows.ts'
import { t } from '../../core/translations.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { titlesOf } from '../../forms/employeeTitles.ts'
import { byDay, showDay } from './reportTable.ts'
import { clockedAt, hour, minute, minutesBetween, plannedSpan, showTime, wholeHours } from './wallTimes.ts'

/** Forgot to clock out, punctual, late, and too few hours. */
export type PunctualityEventType = 'default' | 'success' | 'warning' | 'danger'

export interface PunctualBar {
  title: string
  eventType: PunctualityEventType
  /** Minutes from the first hour of the scale, and its length. */
  startMins: number
  checkMins: number
}

const dayFormat = 'ddd DD/MM/YYYY'

/** A bar from check-in to check-out for each plan day that has a sheet, and the hours of their common scale. */
export function punctualBars(
  attendances: readonly EmployeeAttendance[],
  isByDate: boolean,
): { hours: string[]; groups: [title: string, bars: PunctualBar[]][] } {
  const titleOf = titlesOf(attendances)
  const days = attendances.flatMap((employee) =>
    (employee.WorkSchedules ?? []).map(({ ws_date, ws_normal_start1, ws_normal_end1 }) => {
      const [start, end] = plannedSpan(ws_normal_start1, ws_normal_end1)
      const sheet = employee.TimeSheets.find(({ time_checkdate }) => time_checkdate === ws_date)
      const into = clockedAt(sheet?.time_checkin, ws_date, employee.time_zone)
      // A check-out is read only when there is a check-in, so `out` never stands without `into`.
      const out = into === undefined ? undefined : clockedAt(sheet?.time_checkout, ws_date, employee.time_zone)
      return { employee, ws_date, start, end, into, out }
    }),
  )
  // Missing times drop out, while a time of 0 stays, since `??` replaces only null and undefined.
  const times = days.flatMap(({ start, end, into, out }) => [start, end, into, out].flatMap((time) => time ?? []))
  const seen = [...new Set(times.map((time) => Math.floor(time / hour)))]
  const first = Math.min(...seen)
  // With times from 07:55 to 17:30 the first hour is 7 and the length 17 - 7 + 1 = 11, which gives
  // "07" to "17". Without any times the length is minus infinity, which `Array.from` takes as 0,
  // so the scale is empty.
  const hours = Array.from({ length: Math.max(...seen) - first + 1 }, (_, step) =>
    showTime((first + step) * hour).slice(0, 2),
  )

  const barOf = ({ employee, ws_date, start, end, into, out }: (typeof days)[number]): PunctualBar => {
    // Without a check-out the bar runs to the planned end. It never gets a negative length.
    const checkMins = Math.max(0, minutesBetween(into, out ?? end) ?? 0)
    const planned = minutesBetween(start, end)
    // Only whole hours are compared: against 9 planned hours, 9h 0m is enough and 8h 45m is not. A
    // day without a planned span is never enough, so it ends up as 'danger' once clocked out.
    const isEnough = planned !== undefined && wholeHours(checkMins) >= wholeHours(planned)
    const outcome = `- ${showTime(out)} = ${wholeHours(checkMins)}h ${checkMins % 60}m`
    const who = isByDate ? titleOf(employee) : showDay(ws_date, dayFormat)
    // The order of the cases matters: a missing check-out wins over too few hours, and these win
    // over lateness. Being late by less than a minute still counts as punctual. `start` is known
    // by then, as `isEnough` needs the planned length.
    return {
      title: `${who} : ${showTime(into)} ${out === undefined ? `(${t('Forgot to clock-out')})` : outcome}`,
      eventType: out === undefined ? 'default' : !isEnough ? 'danger' : into! - start! < minute ? 'success' : 'warning',
      startMins: Math.floor(into! / minute) - first * 60,
      checkMins,
    }
  }
  // Days without a check-in get no bar, though their planned times have already widened the scale.
  const clocked = days.filter(({ into }) => into !== undefined)
  const groups = isByDate
    ? groupRows(clocked, ({ ws_date }) => ws_date)
        .sort(byDay)
        .map(([date, own]) => [showDay(date, dayFormat), own] as const)
    : groupRows(clocked, ({ employee }) => employee).map(([employee, own]) => [titleOf(employee), own] as const)
  return { hours, groups: groups.map(([title, own]) => [title, own.map(barOf)]) }
}
