import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import type { Period, TimedShift } from '../../../../common/rules/timedShifts.ts'
import { dayAt } from '../../../../common/rules/wallClock.ts'

export interface Clock {
  /** Milliseconds since 1970. */
  at: number
  /** Day of the sheet that it stays on, whatever the plans say; it fills nothing there. */
  heldOn?: string
}

export type FilledField = CheckField | 'time_rest_checkin' | 'time_rest_checkout'

/** The clocks of one time sheet, and the times that they fill. */
export interface FiledDay<C extends Clock> {
  clocks: C[]
  times: Partial<Record<FilledField, C>>
}

const minute = 60_000
const hour = 60 * minute

/** Sorts one employee's clocks into days, by his shifts. The order of the two lists doesn't matter. */
export function fileClocks<C extends Clock>(
  clocks: readonly C[],
  shifts: readonly TimedShift[],
  zone: string,
): Map<string, FiledDay<C>> {
  const sorted = clocks.toSorted((one, other) => one.at - other.at)
  const repeats = new Set(sorted.filter(({ at }, place) => place > 0 && at - sorted[place - 1]!.at < minute))
  const free = sorted.filter((clock) => !clock.heldOn)
  const shiftOf = findShifts(
    free.filter((clock) => !repeats.has(clock)),
    free.filter((clock) => repeats.has(clock)),
    spansOf(shifts),
  )
  for (const clock of shiftOf.keys()) repeats.delete(clock)

  const days = new Map<string, FiledDay<C>>()
  let date = ''
  for (const clock of sorted) {
    date = clock.heldOn ?? (repeats.has(clock) ? date : (shiftOf.get(clock)?.date ?? dayAt(zone, clock.at)))
    if (!days.has(date)) days.set(date, { clocks: [], times: {} })
    days.get(date)!.clocks.push(clock)
  }
  for (const [date, day] of days) {
    const own = day.clocks.filter((clock) => !clock.heldOn && !repeats.has(clock))
    const planned = shifts.filter((shift) => shift.date === date)
    if (!planned.length && own.length)
      day.times = { time_checkin: own[0], ...(own.length > 1 && { time_checkout: own.at(-1) }) }
    for (const shift of planned) {
      const ofShift = own.filter((clock) => shiftOf.get(clock) === shift)
      Object.assign(day.times, fillShift(ofShift, shift))
    }
  }
  return days
}

interface Span extends Period {
  shift: TimedShift
}

/** Each shift with its overtime, at most until the next one begins. */
const spansOf = (shifts: readonly TimedShift[]): Span[] =>
  shifts
    .map((shift) => ({ shift, start: (shift.early ?? shift.work).start, end: (shift.overtime ?? shift.work).end }))
    .toSorted((one, other) => one.start - other.start)
    .map((span, place, all) => ({ ...span, end: Math.min(span.end, all[place + 1]?.start ?? Infinity) }))

const distance = ({ at }: Clock, { start, end }: Period) => Math.max(start - at, at - end, 0)

/** Of two periods that are equally near, the first in the list. */
const nearest = <P extends Period>(clock: Clock, periods: readonly P[]): P | undefined =>
  periods.toSorted((one, other) => distance(clock, one) - distance(clock, other))[0]

/** The shift of each clock that counts, and of the repeats that count after all. */
function findShifts<C extends Clock>(clocks: readonly C[], repeats: readonly C[], spans: readonly Span[]) {
  const inReach = ({ at }: Clock) => spans.filter(({ start, end }) => at >= start - 4 * hour && at <= end + 6 * hour)
  const found = new Map<C, TimedShift | undefined>(
    clocks.map((clock) => [clock, nearest(clock, inReach(clock))?.shift]),
  )
  // Who goes from one shift straight to the next clocks out and in, both early or both late, and maybe in one minute.
  spans.slice(1).forEach((later, place) => {
    const earlier = spans[place]!
    if (later.start - earlier.end > hour) return
    const isNear = (clock: Clock) => distance(clock, { start: earlier.end, end: later.start }) <= 30 * minute
    const near = clocks.filter(isNear)
    const [only] = near
    if (near.length === 1) {
      const before = clocks.filter((clock) => clock.at < only!.at && found.get(clock) === earlier.shift).length
      const after = clocks.filter((clock) => clock.at > only!.at && found.get(clock) === later.shift).length
      if (before) near.push(...repeats.filter((clock) => clock.at > only!.at && isNear(clock)).slice(0, 1))
      // Who worked only one of the two has left that one without its out or its in.
      if (before % 2 !== after % 2) found.set(only!, (before % 2 ? earlier : later).shift)
    }
    if (near.length > 1) for (const clock of near) found.set(clock, (clock === near.at(-1) ? later : earlier).shift)
  })
  return found
}

function fillShift<C extends Clock>(clocks: readonly C[], shift: TimedShift): FiledDay<C>['times'] {
  const { ending, work } = shift
  const [first, last] = [clocks[0], clocks.at(-1)]
  if (!first) return {}
  if (first === last) {
    const isOut = Math.abs(first.at - work.end) < Math.abs(first.at - work.start)
    return { [`time_check${isOut ? 'out' : 'in'}${ending}`]: first }
  }
  const before = shift.early && { start: shift.early.end, end: work.start }
  const after = shift.overtime && { start: work.end, end: shift.overtime.start }
  const breaks = [before, shift.rest, after].filter((period) => period !== undefined)
  const [early, rest, late] = [before, shift.rest, after].map((period) => {
    const inside = clocks
      .slice(1, -1)
      .filter((clock) => period && nearest(clock, breaks) === period && distance(clock, period) <= 30 * minute)
    return inside.length > 1 ? { closes: inside[0], opens: inside.at(-1) } : undefined
  })
  return {
    [`time_checkin${ending}`]: early?.opens ?? first,
    [`time_checkout${ending}`]: late?.closes ?? last,
    ...(early && { [`time_ot_early_checkin${ending}`]: first, [`time_ot_early_checkout${ending}`]: early.closes }),
    ...(late && { [`time_ot_checkin${ending}`]: late.opens, [`time_ot_checkout${ending}`]: last }),
    ...(rest && !ending && { time_rest_checkin: rest.closes, time_rest_checkout: rest.opens }),
  }
}
