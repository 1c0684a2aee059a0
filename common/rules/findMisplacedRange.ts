import { minutesOfDay, type PlacedShift, placeShifts, type Span } from './placeShifts.ts'
import type { PlanTimes, RangeName } from './plan.ts'

export interface MisplacedRange {
  shift: 0 | 1
  name: RangeName
}

/** In the order in which they are looked at. */
const names: readonly RangeName[] = ['regular', 'rest', 'restBeforeLunch', 'restAfterLunch', 'ot', 'otRest', 'early']

/**
 * The first range of a plan that stands out of the order of a day: early overtime, start, rests, end, overtime, and then
 * the double shift. One that lacks a time is passed over.
 */
export function findMisplacedRange(plan: PlanTimes): MisplacedRange | undefined {
  const shifts = placeShifts(plan)
  return ([0, 1] as const)
    .flatMap((shift) => names.map((name) => ({ shift, name })))
    .find((range) => !isInOrder(range, shifts[range.shift], shifts[0]))
}

/** Whether one range stands out of that order, such as a rest beside its shift, where it counts nothing. */
export function isMisplaced(plan: PlanTimes, range: MisplacedRange): boolean {
  const shifts = placeShifts(plan)
  return !isInOrder(range, shifts[range.shift], shifts[0])
}

function isInOrder({ shift: place, name }: MisplacedRange, shift?: PlacedShift, first?: PlacedShift): boolean {
  const span = shift?.[name]
  if (!span) return true
  const { regular, ot } = shift
  if (span.end === span.start || (place === 1 && first && span.start < first.regular.end)) return false
  if (name === 'otRest') return !ot || isInside(span, ot)
  // Overtime that reaches round the clock into its own shift's hours is a slip, not a day of more than 24 hours.
  if (name === 'ot') return span.start >= regular.end && span.end <= regular.start + minutesOfDay
  if (name === 'early') return span.end <= regular.start && span.start >= regular.end - minutesOfDay
  return name === 'regular' || isInside(span, regular)
}

const isInside = (inner: Span, outer: Span) => outer.start < inner.start && inner.end < outer.end
