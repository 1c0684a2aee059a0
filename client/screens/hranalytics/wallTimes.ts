/**
 * Plans and clocks are compared as the company's walls show them, so that the device's own zone and its summer time
 * change nothing. A wall time is in milliseconds since the midnight that begins a plan's day.
 */
import { minutesOf } from '../../../common/rules/placeShifts.ts'
import { startOfMinute, wallAt } from '../../../common/rules/wallClock.ts'
import { timeStampFormat } from '../../forms/timeStampFormat.ts'

export type WallTime = number | undefined

export const minute = 60_000
export const hour = 60 * minute
export const day = 24 * hour

/** A planned time, "HH:mm:ss", on the plan's own day. */
export const plannedAt = (time: string | null | undefined): WallTime => (time ? minutesOf(time) * minute : undefined)

/** A planned start and its end; an end before the start lies on the next day. */
export function plannedSpan(from: string | null | undefined, to: string | null | undefined): [WallTime, WallTime] {
  const [start, end] = [plannedAt(from), plannedAt(to)]
  return [start, start !== undefined && end !== undefined && end < start ? end + day : end]
}

/** The whole minute of a clock as a zone's walls show it, counted from the midnight of a day of the wire. */
export function clockedAt(instant: string | null | undefined, date: string, zone = '+00:00'): WallTime {
  const at = startOfMinute(instant)
  if (Number.isNaN(at)) return undefined
  const shown = wallAt(zone, at)
  return Date.parse(`${shown.date}T${shown.time}Z`) - Date.parse(date.slice(0, 10))
}

/** "HH:mm"; empty for a time that is missing. */
export const showTime = (time: WallTime): string =>
  time === undefined ? '' : new Date(time).toISOString().slice(11, 16)

/** "1h 30m"; empty for no minutes. */
export const showLength = (minutes: number | undefined): string => timeStampFormat.convertTo(minutes) ?? ''

/** Whole minutes from one time to another; nothing when one is missing. */
export const minutesBetween = (start: WallTime, end: WallTime): number | undefined =>
  start === undefined || end === undefined ? undefined : Math.trunc((end - start) / minute)

/** The whole hours of some minutes. */
export const wholeHours = (minutes = 0): number => Math.floor(minutes / 60)

/** A wall time as a local one, on a day on which no zone changes its clocks. */
export const asLocal = (time: WallTime): Date | null =>
  time === undefined ? null : new Date(2001, 5, 13, 0, 0, 0, time)
