import { dayAt } from '../../../../common/rules/wallClock.ts'
import { type Clock, distance, fillShift, findOpenIn, hour } from './fillShift.ts'
import { clocksOf, type WorkedShift } from './handOver.ts'

/** How long after an in its out is looked for beyond the reach of its shift. */
const longestDay = 16 * hour

/**
 * Gives clocks out of every shift's reach to the last shift before them: the out that it lacks, or both clocks of who
 * was called back before another shift. A day without a shift keeps its own pairs. So is given what only seems to begin
 * the next shift, since its in comes after it.
 */
export function claimLate(unclaimed: readonly Clock[], worked: readonly WorkedShift[], zone: string): void {
  const early = takeEarly(worked)
  const left = new Set([...unclaimed, ...early.keys()].toSorted((one, other) => one.at - other.at))
  const planned = new Set(worked.map(({ shift }) => shift.date))
  const isFree = (clock: Clock) => !planned.has(dayAt(zone, clock.at))
  const isOfDay = (clock: Clock, day: string) => !early.has(clock) && dayAt(zone, clock.at) === day
  const isPaired = (clock: Clock) =>
    isFree(clock) && [...left].filter((one) => isOfDay(one, dayAt(zone, clock.at))).length % 2 === 0
  const lastBefore = ({ at }: Clock) => worked.findLast(({ clocks }) => clocks.length > 0 && clocks[0]!.at < at)

  for (const clock of left) {
    const last = lastBefore(clock)
    if (!last || clock.setOn || clock.at - last.clocks.at(-1)!.at > longestDay || isPaired(clock)) continue
    const own = clocksOf(last)
    const lacking = findOpenIn(own, clock, last.shift)
    const isBack = (out: Clock) =>
      !isFree(clock) &&
      !out.setOn &&
      !isPaired(out) &&
      lastBefore(out) === last &&
      out.at - clock.at <= longestDay &&
      fillShift([...own, clock, out], last.shift)[`time_ot_checkin${last.shift.ending}`] === clock
    const next = [...left].find(({ at }) => at > clock.at)
    const taken = lacking && clock.at - lacking.at <= longestDay ? [clock] : next && isBack(next) ? [clock, next] : []
    last.clocks.push(...taken)
    for (const one of taken) left.delete(one)
  }
  for (const [clock, shift] of [...early].toReversed()) if (left.has(clock)) shift.clocks.unshift(clock)
}

/**
 * Takes from each shift the clock that lies long before its start, if another lies about the start. Between two shifts of
 * one day there may be more, and it is also told by a clock too many.
 */
function takeEarly(worked: readonly WorkedShift[]): Map<Clock, WorkedShift> {
  const taken = new Map<Clock, WorkedShift>()
  for (const [place, later] of worked.slice(1).entries()) {
    const { clocks, start, shift } = later
    const early = clocks.filter(({ at, setOn }) => !setOn && start - at > hour)
    const arrival = clocks[early.length]
    const isReached = arrival !== undefined && distance(arrival, { start, end: shift.work.start }) <= hour
    const isOfDay = worked[place]!.shift.date === shift.date
    if (isOfDay ? !isReached && clocks.length % 2 === 0 : !isReached || early.length > 1) continue
    for (const clock of early) taken.set(clock, later)
    later.clocks = clocks.slice(early.length)
  }
  return taken
}
