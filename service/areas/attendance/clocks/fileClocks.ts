import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import type { TimedShift } from '../../../../common/rules/timedShifts.ts'
import { dayAt, startOfMinute } from '../../../../common/rules/wallClock.ts'
import { claimLate } from './claimLate.ts'
import { type Clock, fillShift, hour, minute, nearest, type Times } from './fillShift.ts'
import { clocksOf, handOver, isSetFor, type WorkedShift } from './handOver.ts'

/** A time that somebody has set by hand. It stands among the clocks, so that they find their places beside it. */
export interface SetTime extends Clock {
  setOn: string
  field: CheckField
}

/** The clocks of one time sheet, and the times that they fill. */
export interface FiledDay<C extends Clock> {
  clocks: C[]
  times: Times
}

/** Sorts one employee's clocks into days, by his shifts. The order of the lists doesn't matter. */
export function fileClocks<C extends Clock>(
  clocks: readonly C[],
  shifts: readonly TimedShift[],
  zone: string,
  set: readonly SetTime[] = [],
): Map<string, FiledDay<C>> {
  // A time that was chosen from the clocks stands there already, and overtime has no place to find.
  const clocked = new Set(clocks.flatMap((clock) => (clock.heldOn ? [] : startOfMinute(clock.at))))
  const added = set.filter(({ at, field }) => !field.includes('_ot_') && !clocked.has(startOfMinute(at)))
  const sorted: (C | SetTime)[] = [...added, ...clocks].toSorted((one, other) => one.at - other.at)
  const isRepeat = (clock: Clock, place: number) =>
    !clock.setOn && place > 0 && clock.at - sorted[place - 1]!.at < minute
  const repeats = new Set<Clock>(sorted.filter(isRepeat))
  const free = sorted.filter((clock) => !clock.heldOn)
  const worked = findWorked(
    free.filter((clock) => !repeats.has(clock)),
    free.filter((clock) => repeats.has(clock)),
    shifts,
    zone,
  )
  const dateOf = new Map(worked.flatMap(({ shift, clocks: own }) => own.map((clock) => [clock, shift.date] as const)))
  for (const clock of dateOf.keys()) repeats.delete(clock)

  const days = new Map(
    set.map(({ setOn }): [string, FiledDay<C> & { counted: Clock[] }] => [
      setOn,
      { clocks: [], times: {}, counted: [] },
    ]),
  )
  let date = ''
  for (const clock of sorted) {
    const filed = repeats.has(clock) ? date : (dateOf.get(clock) ?? dayAt(zone, clock.at))
    date = clock.setOn ?? clock.heldOn ?? filed
    if (!days.has(date)) days.set(date, { clocks: [], times: {}, counted: [] })
    const day = days.get(date)!
    if (!clock.setOn) day.clocks.push(clock as C)
    if (!clock.heldOn && !repeats.has(clock)) day.counted.push(clock)
  }
  const planned = new Set(shifts.map((shift) => shift.date))
  for (const [day, { times, counted }] of days)
    if (!planned.has(day) && counted.length)
      Object.assign(times, { time_checkin: counted[0], ...(counted.length > 1 && { time_checkout: counted.at(-1) }) })
  for (const one of worked) {
    const times = fillShift(clocksOf(one), one.shift)
    if (!Object.keys(times).length) continue
    if (!days.has(one.shift.date)) days.set(one.shift.date, { clocks: [], times: {}, counted: [] })
    Object.assign(days.get(one.shift.date)!.times, times)
  }
  return days
}

/** The shifts with the clocks that count for each. */
function findWorked(clocks: readonly Clock[], repeats: readonly Clock[], shifts: readonly TimedShift[], zone: string) {
  const worked = shifts
    .map(
      (shift): WorkedShift => ({
        shift,
        start: (shift.early ?? shift.work).start,
        end: (shift.overtime ?? shift.work).end,
        clocks: [],
      }),
    )
    .toSorted((one, other) => one.start - other.start)
  // Overtime ends at the latest when the next shift begins.
  for (const [place, later] of worked.slice(1).entries()) worked[place]!.end = Math.min(worked[place]!.end, later.start)

  const unclaimed = clocks.filter((clock) => {
    const { setOn } = clock
    const within = worked.filter(({ shift, start, end }) =>
      setOn ? setOn === shift.date : clock.at >= start - 4 * hour && clock.at <= end + 6 * hour,
    )
    const named = within.filter(({ shift }) => isSetFor(clock, shift))
    const found = nearest(clock, named.length ? named : within)
    found?.clocks.push(clock)
    return !found
  })
  for (const [place, later] of worked.slice(1).entries()) handOver(worked[place]!, later, repeats)
  claimLate(unclaimed, worked, zone)
  return worked
}
