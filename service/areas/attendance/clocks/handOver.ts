import type { Period, TimedShift } from '../../../../common/rules/timedShifts.ts'
import { type Clock, distance, hour, isAtRest } from './fillShift.ts'

/** A shift from its first planned minute to its last, with the clocks that count for it. */
export interface WorkedShift extends Period {
  shift: TimedShift
  clocks: Clock[]
  /** Ends that it shares with the shift beside it, or that nobody clocked. */
  from?: Clock
  until?: Clock
}

/** A shift's clocks with the ends that it has from elsewhere. */
export const clocksOf = ({ from, clocks, until }: WorkedShift): Clock[] =>
  [from, ...clocks, until].filter((clock) => clock !== undefined)

/** Whether somebody has set this time by hand for this shift. */
export const isSetFor = ({ setOn, field }: Clock, shift: TimedShift): boolean =>
  setOn === shift.date && field?.endsWith('2') === (shift.ending === '2')

/**
 * Divides the clocks of two shifts that meet, so that each counts what was worked of it. Whoever goes from one straight
 * to the other clocks out and in, both early or both late. One touch is both, also in one minute with its repeat;
 * without any, the planned times stand in.
 */
export function handOver(earlier: WorkedShift, later: WorkedShift, repeats: readonly Clock[]): void {
  const meeting = { start: earlier.end, end: later.start }
  if (meeting.end - meeting.start > hour) return
  const isRest = (clock: Clock) =>
    [earlier, later].some(
      ({ shift }) => isAtRest(clock, shift) && distance(clock, shift.rest!) < distance(clock, meeting),
    )
  const isNear = (clock: Clock) => distance(clock, meeting) <= hour
  const clocked = [...clocksOf(earlier), ...later.clocks].filter((clock) => !isRest(clock))
  const near = clocked.filter(isNear)
  const before = clocked.filter((clock) => !isNear(clock) && clock.at < meeting.start).length
  const after = clocked.length - near.length - before

  if (!near.length) {
    if (!before || !after || (before % 2 === 0 && after % 2 === 0)) return
    earlier.until = { at: meeting.start }
    later.from = { at: meeting.end }
  }
  const [only] = near
  if (!only || clocked.length === 1) return
  const all = [...earlier.clocks, ...later.clocks]
  if (near.length === 1 && before % 2) {
    const repeat = repeats.filter((clock) => clock.at > only.at && isNear(clock)).slice(0, 1)
    near.push(...repeat)
    all.push(...repeat)
  }
  const isShared = near.length === 1 && before && after && before % 2 === after % 2
  if (isShared) later.from = only
  const isTorn = (clock: Clock, isAfter: boolean) => isSetFor(clock, (isAfter ? earlier : later).shift)
  const begin = isShared ? only.at + 1 : findBegin(near, before, after, meeting, isTorn)
  all.sort((one, other) => one.at - other.at)
  earlier.clocks = all.filter(({ at }) => at < begin)
  later.clocks = all.filter(({ at }) => at >= begin)
}

/**
 * When the later shift begins: so that both are whole, and are handed over near their meeting. `isTorn` tells whether a
 * clock would leave the shift for which it was set.
 */
function findBegin(
  near: readonly Clock[],
  before: number,
  after: number,
  meeting: Period,
  isTorn: (clock: Clock, isAfter: boolean) => boolean,
): number {
  const isWhole = (place: number) => (before + place) % 2 === 0 || (near.length - place + after) % 2 === 0
  // A shift without any clock beyond the meeting may not have been worked at all.
  const faults = [...near, undefined].map(
    (into, place) =>
      48 * hour * near.filter((clock, index) => isTorn(clock, index >= place)).length +
      (isWhole(place) ? 0 : 24 * hour) +
      (place ? distance(near[place - 1]!, meeting) : before ? hour : hour / 2) +
      (into ? distance(into, meeting) : after ? hour : hour / 2),
  )
  return near[faults.indexOf(Math.min(...faults))]?.at ?? near.at(-1)!.at + 1
}
