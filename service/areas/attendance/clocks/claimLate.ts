import { dayAt } from '../../../../common/rules/wallClock.ts'
import { type Clock, fillShift, findOpenIn, hour } from './fillShift.ts'
import { clocksOf, type WorkedShift } from './handOver.ts'

/** How long after an in its out is looked for beyond the reach of its shift. */
const longestDay = 16 * hour

/**
 * Gives clocks out of every shift's reach to the last shift before them: the out that it lacks, or both clocks of who
 * was called back during the night before another shift. A day without a shift keeps its own pairs.
 */
export function claimLate(unclaimed: readonly Clock[], worked: readonly WorkedShift[], zone: string): void {
  const planned = new Set(worked.map(({ shift }) => shift.date))
  const left = new Set(unclaimed)
  for (const clock of unclaimed) {
    const last = worked.findLast(({ clocks }) => clocks.length > 0 && clocks[0]!.at < clock.at)
    if (!last || !left.has(clock) || clock.setOn || clock.at - last.clocks.at(-1)!.at > longestDay) continue
    const day = dayAt(zone, clock.at)
    const isFree = !planned.has(day)
    const ofDay = [...left].filter(({ at }) => dayAt(zone, at) === day)
    if (isFree && ofDay.length % 2 === 0) continue

    const own = clocksOf(last)
    const lacking = findOpenIn(own, clock, last.shift)
    const next = ofDay[ofDay.indexOf(clock) + 1]
    const taken =
      lacking && clock.at - lacking.at <= longestDay
        ? [clock]
        : next &&
            !isFree &&
            fillShift([...own, clock, next], last.shift)[`time_ot_checkin${last.shift.ending}`] === clock
          ? [clock, next]
          : []
    last.clocks.push(...taken)
    for (const one of taken) left.delete(one)
  }
}
