import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import type { Period, TimedShift } from '../../../../common/rules/timedShifts.ts'

export interface Clock {
  /** Milliseconds since 1970. */
  at: number
  /** Day of the sheet that it stays on, whatever the plans say; it fills nothing there. */
  heldOn?: string
  /** Day and field of the sheet in which somebody set this time by hand; a clock has none. */
  setOn?: string
  field?: CheckField
}

export type FilledField = CheckField | 'time_rest_checkin' | 'time_rest_checkout'

/** The times that clocks fill in a sheet. */
export type Times = Partial<Record<FilledField, Clock>>

export const minute = 60_000
export const hour = 60 * minute
const halfHour = 30 * minute

export const distance = ({ at }: Clock, { start, end }: Period): number => Math.max(start - at, at - end, 0)

/** Of two periods that are equally near, the first in the list. */
export const nearest = <P extends Period>(clock: Clock, periods: readonly P[]): P | undefined =>
  periods.toSorted((one, other) => distance(clock, one) - distance(clock, other))[0]

/** Whether a clock may begin or end the shift's rest. */
export const isAtRest = (clock: Clock, { rest }: TimedShift): boolean =>
  rest !== undefined && distance(clock, rest) <= halfHour

/** The times that a shift's clocks fill: the first is its in, the last its out. */
export function fillShift(clocks: readonly Clock[], shift: TimedShift): Times {
  const { ending, work } = shift
  const [first, last] = [clocks[0], clocks.at(-1)]
  if (!first) return {}
  if (first === last) {
    const isNearEnd = Math.abs(first.at - work.end) < Math.abs(first.at - work.start)
    const isOut = first.field ? first.field === `time_checkout${ending}` : isNearEnd
    return { [`time_check${isOut ? 'out' : 'in'}${ending}`]: first }
  }
  const before = shift.early && { start: shift.early.end, end: work.start }
  const after = shift.overtime && { start: work.end, end: shift.overtime.start }
  const breaks = [before, shift.rest, after].filter((period) => period !== undefined)
  const [early, rest, pause] = [before, shift.rest, after].map((period) => {
    const inside = clocks
      .slice(1, -1)
      .filter((clock) => period && nearest(clock, breaks) === period && distance(clock, period) <= halfHour)
    return inside.length > 1 ? { closes: inside[0], opens: inside.at(-1) } : undefined
  })
  const late = pause ?? findReturn(clocks, shift)
  return {
    [`time_checkin${ending}`]: early?.opens ?? first,
    [`time_checkout${ending}`]: late?.closes ?? last,
    ...(early && { [`time_ot_early_checkin${ending}`]: first, [`time_ot_early_checkout${ending}`]: early.closes }),
    ...(late && { [`time_ot_checkin${ending}`]: late.opens, [`time_ot_checkout${ending}`]: last }),
    ...(rest && !ending && { time_rest_checkin: rest.closes, time_rest_checkout: rest.opens }),
  }
}

/**
 * The out and the in after it, of who was called back and clocked out once more. Where nobody has set that out by hand,
 * it lies about the planned end.
 */
function findReturn(clocks: readonly Clock[], { ending, work: { end } }: TimedShift) {
  const isOut = ({ at, field }: Clock) => field === `time_checkout${ending}` || Math.abs(at - end) <= halfHour
  const place = clocks.findIndex(({ at }, index) => index > 1 && at > end && isOut(clocks[index - 1]!))
  return place > 0 && place < clocks.length - 1 ? { closes: clocks[place - 1], opens: clocks[place] } : undefined
}

/** The in whose out is missing, if a later clock could be that out. */
export function findOpenIn(clocks: readonly Clock[], later: Clock, shift: TimedShift): Clock | undefined {
  const last = clocks.at(-1)!
  if (clocks.length === 1) return fillShift(clocks, shift)[`time_checkin${shift.ending}`]
  if (fillShift([...clocks, later], shift)[`time_ot_checkin${shift.ending}`] === last) return last
  const isBackFromRest = clocks.length > 2 && [last, clocks.at(-2)!].every((clock) => isAtRest(clock, shift))
  return isBackFromRest ? clocks[0] : undefined
}
