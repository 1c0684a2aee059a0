import { addDays } from './businessDays.ts'
import type { PlanTimes } from './plan.ts'
import { minutesOf, minutesOfDay, placeShifts, type Span } from './placeShifts.ts'
import { type CheckField, checkFields, pairs, shiftEndings } from './sheetPairs.ts'
import { instantAt, startOfMinute, wallAt } from './wallClock.ts'

export type DateField = CheckField extends `time_${infer Pair}check${infer Side}` ? `date_${Pair}clock${Side}` : never

/** The field that holds the date of a time. */
export const dateFieldOf = (field: CheckField): DateField =>
  field.replace('time_', 'date_').replace('check', 'clock') as DateField

/** Times of day "HH:mm:ss" and their dates, as a wall clock shows them. */
export type Adjustment = Partial<Record<CheckField | DateField, string | null>>

type Instants = Partial<Record<CheckField, string | null>>

/**
 * The instants that an adjustment names in a zone, as ISO texts; a time that it leaves out stays the sheet's. One without
 * a date lies on the sheet's day in the company's zone, or on the next: an out before its in, and an in after midnight of
 * a planned night shift, as well as its out where the in is missing. Overtime after a shift follows its out. `clocked`
 * are the instants of the day's clocks, one of which may have been chosen.
 */
export function readAdjustedTimes(
  sent: Adjustment,
  sheet: Instants & { time_checkdate: string },
  plan: PlanTimes | null | undefined,
  zone: string,
  companyZone: string,
  clocked: readonly number[] = [],
) {
  const times: Instants = {}
  const known = [...clocked, ...checkFields.map((field) => sheet[field])].map(startOfMinute)
  const [today, tomorrow] = [sheet.time_checkdate, addDays(sheet.time_checkdate, 1)]
  const shifts = placeShifts(plan ?? {})
  /** What the company's clocks show when the zone's show a time. */
  const atCompany = (time: string) => wallAt(companyZone, instantAt(zone, today, minutesOf(time))).time
  for (const [place, ending] of shiftEndings.entries()) {
    const read = (field: CheckField, day: string) => {
      const time = sent[field]
      if (!time) return time === null ? null : (sheet[field] ?? null)
      const date = sent[dateFieldOf(field)]
      const minute = date
        ? instantAt(zone, date, minutesOf(time), known)
        : instantAt(companyZone, day, minutesOf(atCompany(time)), known)
      return new Date(minute + Number(time.slice(6, 8)) * 1000).toISOString()
    }
    const shift = shifts[place]?.regular
    const [arrival, departure] = [sent[`time_checkin${ending}`], sent[`time_checkout${ending}`]]
    const isLate = isNextMorning(arrival && atCompany(arrival), shift)
    /** The first time of the two days that doesn't lie before another. */
    const readAfter = (field: CheckField, earlier: string | null | undefined) => {
      const at = read(field, today)
      return at && earlier && at < earlier ? read(field, tomorrow) : at
    }
    const start = read(`time_checkin${ending}`, isLate ? tomorrow : today)
    const isNextEnd = !start && isNearNextEnd(departure && atCompany(departure), shift)
    const end = isNextEnd ? read(`time_checkout${ending}`, tomorrow) : readAfter(`time_checkout${ending}`, start)
    times[`time_checkin${ending}`] = start
    times[`time_checkout${ending}`] = end
    for (const pair of pairs.filter(({ kind }) => kind !== 'regular'))
      if (pair.ending === ending) {
        times[pair.start] = readAfter(pair.start, pair.kind === 'ot' ? end : undefined)
        times[pair.end] = readAfter(pair.end, times[pair.start])
      }
  }
  return times
}

/** Whether a time lies in the part of a shift after midnight; half a day after its start, it means an early arrival. */
function isNextMorning(time: string | null | undefined, shift: Span | undefined): boolean {
  if (!time || !shift) return false
  const later = minutesOf(time) + minutesOfDay
  return later < shift.end && later - shift.start < minutesOfDay / 2
}

/** Whether a time lies nearer to the end of a shift on the next morning than to its start. */
function isNearNextEnd(time: string | null | undefined, shift: Span | undefined): boolean {
  if (!time || !shift || shift.end <= minutesOfDay) return false
  const at = minutesOf(time)
  return at + minutesOfDay - shift.end < shift.start - at
}
