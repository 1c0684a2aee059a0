import { placeShifts, type Span } from './placeShifts.ts'
import type { PlanTimes } from './plan.ts'
import { instantAt } from './wallClock.ts'

const minute = 60_000

/** A plan's times with its date. */
export type DayPlan = PlanTimes & { ws_date: string }

/** From one instant to another, in milliseconds since 1970. */
export interface Period {
  start: number
  end: number
}

/** A planned shift as it lies in time. */
export interface TimedShift {
  /** The plan's date. */
  date: string
  /** Ends the names of its columns in a time sheet. */
  ending: '' | '2'
  early?: Period
  work: Period
  overtime?: Period
  /** The main rest, which people may clock. */
  rest?: Period
  /** Every rest, the overtime's too. */
  rests: Period[]
}

/**
 * The shifts of a plan in the company's zone; none on a day off, or without a plan. They end when the clocks say so, also
 * in the night in which these are changed. A rest is as long as planned: it neither gains that hour nor loses it.
 */
export function timedShifts(plan: DayPlan | null | undefined, zone: string): TimedShift[] {
  if (!plan) return []
  const date = plan.ws_date.slice(0, 10)
  const time = (span?: Span) =>
    span && { start: instantAt(zone, date, span.start), end: instantAt(zone, date, span.end) }
  const pause = ({ start, end }: Span): Period => {
    const from = instantAt(zone, date, start)
    return { start: from, end: from + (end - start) * minute }
  }
  return placeShifts(plan).flatMap((shift, place): TimedShift[] => {
    if (!shift) return []
    const { regular, early, ot, ...breaks } = shift
    const ending = place ? '2' : ''
    const rests = Object.fromEntries(Object.entries(breaks).map(([name, span]) => [name, pause(span)]))
    const periods = { early: time(early), work: time(regular)!, overtime: time(ot), rest: rests.rest }
    return [{ date, ending, ...periods, rests: Object.values(rests) }]
  })
}
