import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import type { TimedShift } from '../../../../common/rules/timedShifts.ts'
import { dayAt, instantAt, startOfMinute } from '../../../../common/rules/wallClock.ts'
import { divideClocks, isNewDay, reachAfter, reachedFrom, smallHours, type Stint } from './divideClocks.ts'
import { type Clock, fillFreeDay, fillShift, hour, minute, type Times } from './fillShift.ts'

/** A time that somebody has set by hand where nobody had clocked. It stands among the clocks itself. */
export interface SetTime extends Clock {
  setOn: string
  field: CheckField
  isTyped: true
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
  // A time that was chosen from the clocks stands there already.
  const clocked = new Set(clocks.flatMap((clock) => (clock.heldOn ? [] : startOfMinute(clock.at))))
  const added = set.filter(({ at }) => !clocked.has(startOfMinute(at)))
  const sorted: (C | SetTime)[] = [...added, ...clocks].toSorted((one, other) => one.at - other.at)
  const isRepeat = (clock: Clock, place: number) =>
    !clock.setOn && place > 0 && clock.at - sorted[place - 1]!.at < minute
  const repeats = new Set<Clock>(sorted.filter(isRepeat))
  const counted = sorted.filter((clock) => !clock.heldOn && !repeats.has(clock))
  const stints = listStints(counted, shifts, zone)
  // What was set for a day without a shift, but lies before its own hours, has no place among the clocks.
  const isPlaced = (clock: Clock) =>
    !clock.setOn || stints.some(({ date, shift, start }) => date === clock.setOn && (shift || clock.at >= start))
  const taken = divideClocks(counted.filter(isPlaced), stints)
  const dateOf = new Map(stints.flatMap(({ date }, place) => taken[place]!.map((clock) => [clock, date] as const)))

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
    if (!clock.isTyped) day.clocks.push(clock as C)
    if (!clock.heldOn && !repeats.has(clock)) day.counted.push(clock)
  }
  for (const [place, { date: worked, shift }] of stints.entries()) {
    const own = taken[place]!
    if (!own.length) continue
    if (!days.has(worked)) days.set(worked, { clocks: [], times: {}, counted: [] })
    Object.assign(days.get(worked)!.times, shift ? fillShift(own, shift) : fillFreeDay(own))
  }
  // A day on whose shift nobody clocked in and out is filled like one without a shift.
  for (const [date, day] of days) {
    const used = stints.reduce((sum, stint, place) => sum + (stint.date === date ? taken[place]!.length : 0), 0)
    if (used < 2 && used < day.counted.length) day.times = fillFreeDay(day.counted)
  }
  return days
}

/** The shifts, and between them the days without one on which somebody clocked. */
function listStints(clocks: readonly Clock[], shifts: readonly TimedShift[], zone: string): Stint[] {
  const worked = shifts
    .map((shift): Stint => {
      const { date, early, work, overtime } = shift
      return {
        date,
        midnight: instantAt(zone, date, 1440),
        shift,
        start: (early ?? work).start,
        end: (overtime ?? work).end,
      }
    })
    .toSorted((one, other) => one.start - other.start)
  // Overtime ends at the latest when the next shift begins.
  for (const [place, later] of worked.slice(1).entries()) worked[place]!.end = Math.min(worked[place]!.end, later.start)

  const planned = new Set(worked.map(({ date }) => date))
  const dates = new Set(clocks.flatMap(({ at }) => [dayAt(zone, at - smallHours), dayAt(zone, at)]))
  const off = [...dates].flatMap((date): Stint[] => {
    if (planned.has(date)) return []
    const [midnight, next] = [instantAt(zone, date, 0), instantAt(zone, date, 1440)]
    const before = worked.findLast((one) => one.start < midnight)
    const after = worked.find((one) => one.start >= midnight)
    // Overtime that is planned after a night doesn't reach into the afternoon for which somebody is called in.
    const ended = before?.shift!.work.end ?? 0
    const reached = before
      ? Math.max(before.end + (ended > midnight ? 0 : reachAfter), ended + reachAfter) + 1
      : midnight
    // After an evening people sleep at home: whoever comes in the morning has come for this day, and isn't called back. But
    // a lone clock within an hour of the planned end is that of who leaves.
    const isRested = before && isNewDay(before.shift!, { at: reached }, midnight)
    const start = Math.max(midnight, isRested ? Math.max(midnight + smallHours, before.end + hour) : reached)
    const end = Math.min(next, after ? reachedFrom(after) : next) - 1
    return start < end
      ? [{ date, midnight: next, start, end, morning: instantAt(zone, date, smallHours / minute) }]
      : []
  })
  return [...worked, ...off].toSorted((one, other) => one.start - other.start)
}
