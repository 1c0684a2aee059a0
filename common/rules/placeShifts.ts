import { type PlanTimes, type RangeName, type ShiftFields, shiftFields } from './plan.ts'

export const minutesOfDay = 1440

/** Minutes from the midnight that begins the plan's date: below 0 is the day before, from 1440 on the day after. */
export interface Span {
  start: number
  end: number
}

/** A shift with those of its ranges that have both times. */
export type PlacedShift = { regular: Span } & Partial<Record<RangeName, Span>>

/**
 * Lays the times of a plan out across midnight. Both shifts start on the plan's date. Early overtime lies before its
 * shift's start, all else after it, on the next day if need be. A shift without its two times is missing.
 */
export const placeShifts = (plan: PlanTimes): [first: PlacedShift | undefined, second: PlacedShift | undefined] => [
  placeShift(plan, shiftFields[0]),
  placeShift(plan, shiftFields[1]),
]

/** Minutes since midnight of "HH:mm" or "HH:mm:ss"; seconds are dropped. */
export const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5))

/** Do two spans share a minute? Those that only touch don't. */
export const isOverlapping = (one: Span, other: Span): boolean => one.start < other.end && other.start < one.end

function placeShift(plan: PlanTimes, { ranges }: ShiftFields): PlacedShift | undefined {
  const [from, to] = ranges.regular.map((field) => plan[field])
  if (!from || !to) return undefined
  const begin = minutesOf(from)
  const spans = Object.entries(ranges).flatMap(([range, fields]) => {
    const [first, last] = fields.map((field) => plan[field])
    if (!first || !last) return []
    const start = next(minutesOf(first), range === 'early' ? begin - minutesOfDay : begin)
    return [[range, { start, end: next(minutesOf(last), start) }]]
  })
  return Object.fromEntries(spans) as PlacedShift
}

/** The first moment from `earliest` on at which the wall clock shows a time. */
const next = (time: number, earliest: number) => time + minutesOfDay * Math.ceil((earliest - time) / minutesOfDay)
