import { lengthOf, within } from './sheetHours.ts'
import { type CheckField, type HoursField, pairs } from './sheetPairs.ts'
import type { Period, TimedShift } from './timedShifts.ts'

const minute = 60_000
const hour = 60 * minute

/**
 * Whether a day's clocks may tell other hours than those that are paid. Each in taken with the next out, and without the
 * planned rests, they then give over an hour and a half less, as of somebody who was at home in between. Or they tell over
 * an hour more than was counted. Whoever else clocks his rests may have worked through one that is far longer than a lunch.
 * And whoever is called several times in a night, or on a Sunday, is there for less than a third of the time from the first
 * call to the last: at customers, and on the way to them, people are for longer. Nor does anybody work before and after his
 * shift, and none of it. All times are whole minutes in milliseconds since 1970, the clocks in order.
 */
export function isDoubtful(
  clocks: readonly number[],
  times: Partial<Record<CheckField, number>>,
  hours: Partial<Record<HoursField, string | number | null>>,
  shifts: readonly TimedShift[],
  clocksRests: boolean,
): boolean {
  // A time that is missing is told as such, and whoever has typed one has looked at the day.
  const filled = Object.values(times)
  const isOpen = pairs.some(({ start, end }) => (times[start] === undefined) !== (times[end] === undefined))
  if (isOpen || filled.some((time) => !clocks.includes(time))) return false

  const isLeftOut = shifts.some(
    ({ ending, work }) =>
      times[`time_checkout${ending}`]! <= work.start && times[`time_ot_checkin${ending}`]! >= work.end,
  )
  if (isLeftOut) return true

  const isCalled = pairs.some(({ start, end, rounded }) => {
    const own = joinTouches(clocks.filter((clock) => clock >= times[start]! && clock <= times[end]!))
    const [there, paid] = [lengthOf(staysOf(own)) / 60, Number(hours[rounded] ?? 0)]
    return own.length > 2 && own.length % 2 === 0 && there < paid / 3 && paid - there > 1
  })
  if (isCalled) return true

  const touches = joinTouches(clocks)
  // Whoever clocks more often does so at each customer, as he comes or as he leaves.
  if (touches.length < 2 || touches.length > 6) return false
  const sum = (part: 'raw' | 'rounded') => pairs.reduce((all, pair) => all + Number(hours[pair[part]] ?? 0), 0)
  const [worked, paid] = [sum('raw'), sum('rounded')]
  // Of a break people may clock one end only, but a stretch far longer than its shift may be two with an odd touch.
  const isLong = pairs.some(({ ending, rounded }) => {
    const work = shifts.find((shift) => shift.ending === ending)?.work
    return Number(hours[rounded] ?? 0) > 2 + (work ? (work.end - work.start) / hour : 8)
  })
  if (touches.length % 2 && !isLong) return false

  const rests = shifts.flatMap((shift) => shift.rests)
  const isOther = (ends: readonly number[][]) => {
    if (ends.length % 2) return true
    const stays = staysOf(ends)
    const clocked = lengthOf(stays) / 60
    const rested = lengthOf(stays.flatMap((stay) => within(stay, rests))) / 60
    const isThrough = clocksRests && clocked - paid > 2.5
    return paid - (clocked - rested) > 1.5 || clocked - worked > 1 || isThrough
  }
  // Two clocks in a row are one touch, or a short break. One clock may end a shift and begin the next.
  const shared = filled.filter((time, place) => filled.indexOf(time) < place)
  const single = [...new Set(clocks), ...shared].toSorted((one, other) => one - other)
  return isOther(touches) && isOther(single.map((clock) => [clock]))
}

/** From when to when somebody was there who came with each odd touch and left with the next one. */
const staysOf = (touches: readonly number[][]): Period[] =>
  touches.flatMap((touch, place) => (place % 2 ? [{ start: touches[place - 1]![0]!, end: touch.at(-1)! }] : []))

/** Clocks less than ten minutes apart as one touch. */
function joinTouches(clocks: readonly number[]): number[][] {
  const touches: number[][] = []
  for (const [place, clock] of clocks.entries())
    if (place && clock - clocks[place - 1]! < 10 * minute) touches.at(-1)!.push(clock)
    else touches.push([clock])
  return touches
}
