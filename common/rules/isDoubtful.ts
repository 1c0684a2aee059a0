import { isUncounted } from './isUncounted.ts'
import { lengthOf, within } from './sheetHours.ts'
import { type CheckField, type HoursField, pairs } from './sheetPairs.ts'
import type { Period, TimedShift } from './timedShifts.ts'

const minute = 60_000
const halfHour = 30 * minute
const hour = 2 * halfHour
/** Clocks that lie nearer to each other are one touch. */
const touchSpan = 10 * minute
/** Nights are seldom worked for longer, but spent at home between two days. */
const longestNight = 9 * hour
/** From the end of a day's first shift: whoever seems to be there for so long has slept at home, and come again. */
const nextMorning = 11 * hour
/** Hardly anybody is there for longer, from one clock to the next. */
const longestDay = 13 * hour
/** Whoever has left late and comes early, as in place of a colleague, is at home for at least this long. */
const shortestNight = 6.5 * hour
/** From the first clock of a day that nobody planned: whoever was there by day has gone home by then, and slept. */
const nightOver = 19 * hour
/** Whoever comes and leaves so much later than planned has worked another shift. */
const otherShift = 3 * hour

/**
 * Whether a day's clocks may tell other hours than those that are paid, as one does that no pair counts. Each in taken
 * with the next out, and without the planned rests, they then give over an hour and a half less, as of somebody who was
 * at home in between. Or they tell over an hour more than was counted. Whoever else clocks his rests may have worked
 * through one that is far longer than a lunch, and whoever has clocked an hour's work within one is paid for none of
 * it. And whoever is called several times in a night, or on a Sunday, is there for well under half of the time from the
 * first call to the last, and only his longest time at home is taken off: at customers, and on the way to them, people
 * are for longer. Nor does anybody work before and after his shift, and none of it, or come for less than a quarter of
 * it: he may have clocked at the yard and at a customer's, and forgotten it later. And whoever seems to come as his
 * shift ends, or for a short evening one, and to leave the next morning, may have left before, come early for the next
 * day, and forgotten the clocks around it; so may he who seems to have stayed for a whole night after a late shift.
 * Whoever has changed his early shifts with a colleague's nights, or these with his, was at home for as long as two
 * shifts. Where nobody has planned, whoever seems to have worked by day and all night has rather forgotten two clocks
 * in one week: in between, his mornings and evenings change places. Nor is it sure that somebody came late or left
 * early who has an odd touch: he may have waited for the rain to end, and forgotten his first or last clock. Or he
 * clocked twice then: out of one flat, and in to that next door. And whoever works the late shift while he is still
 * planned for the early one has most of it as overtime, where some is planned. All times are whole minutes in
 * milliseconds since 1970, the clocks in order.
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
  if (clocks.some((clock) => isUncounted(clock, times))) return true

  const isLeftOut = shifts.some(({ ending, work }) => {
    const [came, left] = [times[`time_checkin${ending}`]!, times[`time_checkout${ending}`]!]
    const isAround = left <= work.start && times[`time_ot_checkin${ending}`]! >= work.end
    return isAround || left - came < (work.end - work.start) / 4
  })
  if (isLeftOut) return true

  // Whoever clocks his dinner, but not the pause between the day's two shifts, is paid for that: he may have been at home.
  // Whoever has his pause later is away for about as long.
  const [first, second] = shifts
  const pause = second && { start: first!.work.end, end: second.work.start }
  const away = times.time_checkin2! - times.time_checkout! || 0
  const isPausePaid =
    pause &&
    pause.end - pause.start > Math.max(hour, away + halfHour) &&
    pairs.some(({ start, end }) => times[start]! < pause.start && times[end]! > pause.end)
  if (isPausePaid) return true

  const isOtherShift = shifts.some(({ ending, work }) => {
    const [came, left] = [times[`time_checkin${ending}`]!, times[`time_checkout${ending}`]!]
    const isMoved = Math.min(came - work.start, left - work.end) > otherShift
    return isMoved && Number(hours[`time_ot_roundedtime${ending}`] ?? 0) > 0
  })
  if (isOtherShift) return true

  const isAtHome = pairs.some(({ ending, start, end }) => {
    const shift = shifts.find((one) => one.ending === ending)
    if (!shift) return false
    const { work, early = work, overtime = work } = shift
    const [came, left] = [times[start]!, times[end]!]
    const isNight = left - came > longestNight && left > shifts[0]!.work.end + nextMorning
    return Math.max(early.start - came, left - overtime.end) > shortestNight && (isNight || left - came > longestDay)
  })
  if (isAtHome) return true

  const paid = pairs.reduce((sum, { rounded }) => sum + Number(hours[rounded] ?? 0), 0)
  if (!shifts.length && paid > 12 && clocks.at(-1)! - clocks[0]! > nightOver) return true

  const drives = shifts.flatMap((shift) => findDrives(clocks, times, shift))
  const others = clocks.filter((clock) => !drives.includes(clock))
  const touches = joinTouches(others)
  // Without a shift nobody knows whether he was at work between his pairs, or at home between two calls.
  if (!shifts.length && areDrives(touches)) return true

  const isCalled = pairs.some(({ kind, start, end, rounded }) => {
    const own = joinTouches(others.filter((clock) => clock >= times[start]! && clock <= times[end]!))
    const share = kind === 'regular' && shifts.length ? 1 / 3 : 0.45
    return areDrives(own, share) && Number(hours[rounded] ?? 0) - lengthOf(staysOf(own)) / 60 > 1
  })
  if (isCalled) return true

  if (touches.length < 2) return false
  // Whoever clocks more often does so at each customer, as he comes or as he leaves, unless he was away for a long time.
  const isAway = ([clock]: readonly number[], place: number) =>
    place > 0 && place % 2 === 0 && clock! - touches[place - 1]!.at(-1)! > 2 * hour
  if (touches.length > 6 && (touches.length % 2 || !touches.some(isAway))) return false
  // Of a break people may clock one end only, but a stretch far longer than its shift may be two with an odd touch.
  const isLong = pairs.some(({ ending, rounded }) => {
    const work = shifts.find((shift) => shift.ending === ending)?.work
    return Number(hours[rounded] ?? 0) > 2 + (work ? (work.end - work.start) / hour : 8)
  })
  // Two clocks in a row are one touch, or a short break. One clock may end a shift and begin the next.
  const shared = filled.filter((time, place) => filled.indexOf(time) < place)
  const single = [...new Set(others), ...shared].toSorted((one, other) => one - other).map((clock) => [clock])
  // A driver who clocks each run ends one and begins the next by such two: what lies between them was work.
  const isTurn = ([clock]: readonly number[], place: number) =>
    place % 2 === 0 || clock! - single[place - 1]![0]! >= touchSpan
  const goesOn = single.length % 2 === 0 && single.every(isTurn)
  // When he came over an hour late, or left as early.
  const cutShort = shifts.flatMap(({ ending, work }) => {
    const [came, left] = [times[`time_checkin${ending}`]!, times[`time_checkout${ending}`]!]
    return [came > work.start + hour ? came : [], left < work.end - hour ? left : []].flat()
  })
  // Without a plan, a third clock of who clocks his rests tells that the fourth is missing.
  const isMissed = clocksRests && !shifts.length && touches.length === 3
  const isPlain = !isLong && !cutShort.length && !goesOn && !isMissed && !isBackLate(touches, shifts)
  if (touches.length % 2 && isPlain) return false

  const rests = shifts.flatMap((shift) => shift.rests)
  const isOther = (ends: readonly number[][]) => {
    if (ends.length % 2) return true
    const stays = staysOf(ends)
    const clocked = lengthOf(stays) / 60
    const worked = clocked - lengthOf(stays.flatMap((stay) => within(stay, rests))) / 60
    const isThrough = clocksRests && clocked - paid > (ends.length > 4 ? 1 : 2.5)
    return paid - worked > 1.5 || worked - paid > 1 || isThrough
  }
  // Where each touch is two, as at a gate and at a desk, none is missing.
  const isNextDoor =
    single.length % 2 > 0 &&
    touches.some((touch) => touch.length > 1 && touch.some((clock) => cutShort.includes(clock)))
  return isOther(single) && (goesOn || isNextDoor || isOther(touches))
}

/**
 * Whether somebody may only have driven within his pairs, since he clocks at the yard and at each customer's, as he arrives
 * there and as he leaves: they make less than this `share` of his day.
 */
function areDrives(touches: readonly number[][], share = 1 / 3): boolean {
  if (touches.length <= 2 || touches.length % 2) return false
  return lengthOf(staysOf(touches)) * minute < share * (touches.at(-1)!.at(-1)! - touches[0]![0]!)
}

/**
 * The clocks at customers' of somebody who only drove within his pairs, but came for his shift and stayed until about its
 * end, or that of its overtime: it is sure that he was at work between them.
 */
function findDrives(
  clocks: readonly number[],
  times: Partial<Record<CheckField, number>>,
  { ending, work, overtime = work }: TimedShift,
): number[] {
  const [came, left] = [times[`time_checkin${ending}`]!, times[`time_checkout${ending}`]!]
  const isWhole = came <= work.start + hour && left >= work.end - 2 * hour && left <= overtime.end + 2 * hour
  const touches = joinTouches(clocks.filter((clock) => clock >= came && clock <= left))
  return isWhole && areDrives(touches) ? touches.slice(1, -1).flat() : []
}

/**
 * Whether somebody clocked as his shift ended, and once more later on: he may have left then, and worked at a customer's in
 * the evening until nobody knows when. Who leaves as his planned overtime ends was there for it; who clocks long after that
 * may have come for the next day.
 */
function isBackLate(touches: readonly number[][], shifts: readonly TimedShift[]): boolean {
  const { work, overtime } = shifts.at(-1) ?? {}
  const late = touches.flatMap(([clock]) => (work && clock! > work.end - halfHour ? clock! : []))
  const [left = 0, last = 0] = late
  const isOvertime = overtime && last > overtime.end - halfHour && last < overtime.end + hour
  return late.length === 2 && last - left > halfHour && !isOvertime
}

/** From when to when somebody was there who came with each odd touch and left with the next one. */
const staysOf = (touches: readonly number[][]): Period[] =>
  touches.flatMap((touch, place) => (place % 2 ? [{ start: touches[place - 1]![0]!, end: touch.at(-1)! }] : []))

function joinTouches(clocks: readonly number[]): number[][] {
  const touches: number[][] = []
  for (const [place, clock] of clocks.entries())
    if (place && clock - clocks[place - 1]! < touchSpan) touches.at(-1)!.push(clock)
    else touches.push([clock])
  return touches
}
