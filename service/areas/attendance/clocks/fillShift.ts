import type { CheckField, RestField } from '../../../../common/rules/sheetPairs.ts'
import type { Period, TimedShift } from '../../../../common/rules/timedShifts.ts'

export interface Clock {
  /** Milliseconds since 1970. */
  at: number
  /** Day of the sheet that it stays on, whatever the plans say; it fills nothing there. */
  heldOn?: string
  /** Day and field of the sheet in which somebody has set this time by hand, or another in its place. */
  setOn?: string
  field?: CheckField
  /** It was typed where nobody had clocked. */
  isTyped?: true
  /** It is the very time that was set: typed, or chosen from the clocks. */
  isMeant?: boolean
  /** Nobody clocked it: it stands for what was planned. */
  isPlanned?: true
}

export type FilledField = CheckField | RestField

/** The times that clocks fill in a sheet. */
export type Times = Partial<Record<FilledField, Clock>>

export const minute = 60_000
export const hour = 60 * minute
export const halfHour = 30 * minute

export const distance = ({ at }: Clock, { start, end }: Period): number => Math.max(start - at, at - end, 0)

/** Clocks that lie nearer to each other are one touch, and who was away for less is paid for it. */
const touchSpan = 15 * minute

/** Clocks in order, those less than a quarter of an hour apart as one touch. */
export function joinTouches(clocks: readonly Clock[]): Clock[][] {
  const touches: Clock[][] = []
  for (const [place, clock] of clocks.entries())
    if (place && clock.at - clocks[place - 1]!.at < touchSpan) touches.at(-1)!.push(clock)
    else touches.push([clock])
  return touches
}

/** When the next shift ends, for which somebody stays whom nobody relieves: it is as long as his own. */
const endOfNext = ({ work, overtime }: TimedShift): number => 2 * (overtime ?? work).end - work.start

/**
 * Whether somebody touched only once between his shift and the next one, for which he stayed. Whoever touches shortly
 * before its end comes for the one after it.
 */
export function isStaying(touches: readonly Clock[][], shift: TimedShift): boolean {
  const late = touches.length > 1 && touches.length % 2 ? touches.at(-1)!.at(-1)!.at - endOfNext(shift) : -1
  return late >= 0 && late <= halfHour
}

/**
 * The touches of a shift. Whoever clocks out and at once in again as it begins or ends, since he works another one before
 * or after it, has touched twice: else one would be missing. After a short one that may be a whole day's.
 */
export function joinShift(clocks: readonly Clock[], shift: TimedShift): Clock[][] {
  const touches = joinTouches(clocks)
  const isTurn = (clock: Clock) => isAtEnd(clock, shift) || isArrival(clock, shift, halfHour)
  const place = touches.findIndex((touch, index) => index > 0 && touch.length > 1 && isTurn(touch[0]!))
  const [out, ...back] = touches[place] ?? []
  const next = touches[place + 1]?.[0]
  const isEndedBy = next && next.at <= Math.max(endOfNext(shift) + halfHour, shift.work.end + 9 * hour)
  if (out && isEndedBy && touches.length % 2) touches.splice(place, 1, [out], back)
  return touches
}

/**
 * Whether a clock lies about a shift's planned end, or that of its overtime: within half an hour, and nearer to it than to
 * the start.
 */
export const isAtEnd = ({ at }: Clock, { work, overtime }: TimedShift): boolean =>
  [work, overtime ?? work].some(({ end }) => Math.abs(at - end) <= Math.min(halfHour, (work.end - work.start) / 2))

/** Whether a clock begins a shift: unless told otherwise, no more than an hour before or after its planned start. */
export const isArrival = (clock: Clock, { early, work }: TimedShift, within = hour): boolean =>
  distance(clock, { start: (early ?? work).start, end: work.start }) <= within

/**
 * Whether so long a pause is planned after a shift that nobody stays until it ends, only to leave then: whoever clocks
 * there comes back. Whoever has worked all day may stay for some hours.
 */
export const isPauseLong = ({ work }: TimedShift, end: number): boolean =>
  end - work.end >= Math.max(2.5 * hour, (work.end - work.start) / 2)

/**
 * How many clocks a shift has ahead of the one that begins it, if they are whole pairs: he was called in before it, or worked
 * for a colleague. Leaving that in the hour before his own shift begins nothing.
 */
export function countAhead(clocks: readonly Clock[], shift: TimedShift): number {
  const touches = joinTouches(clocks)
  const arrival = touches.findIndex(([clock], place) => place % 2 === 0 && isArrival(clock!, shift))
  return touches.slice(0, Math.max(arrival, 0)).flat().length
}

/** The times that a shift's clocks fill: the first is its in, the last its out. */
export function fillShift(clocks: readonly Clock[], shift: TimedShift): Times {
  const { ending, work } = shift
  const [first, last] = [clocks[0], clocks.at(-1)]
  if (!first || !last) return {}
  const later = findLater(shift)
  // Whoever comes only for that was not there for the shift, unless somebody has set one of its own times.
  const isThere = clocks.some(({ field }) => field?.startsWith('time_check'))
  if (later && first.at >= later.start - halfHour && !isThere) {
    const isOut = first === last && first.at - later.start > later.end - first.at
    return {
      ...(!isOut && { [`time_ot_checkin${ending}`]: first }),
      ...((isOut || first !== last) && { [`time_ot_checkout${ending}`]: last }),
    }
  }
  if (joinTouches(clocks).length === 1) {
    const isNearEnd = Math.abs(first.at - work.end) < Math.abs(first.at - work.start)
    // A touch that serves two shifts may be set for the other.
    const isOwn = first.field?.endsWith('2') === Boolean(ending)
    const isOut = isOwn ? first.field === `time_checkout${ending}` : isNearEnd
    return { [`time_check${isOut ? 'out' : 'in'}${ending}`]: isOut ? last : first }
  }
  const ahead = countAhead(clocks, shift)
  if (ahead) {
    const between = findBreak(joinTouches(clocks.slice(0, ahead)))
    return {
      ...fillShift(clocks.slice(ahead), shift),
      ...(between && { time_rest_checkin: between.closes, time_rest_checkout: between.opens }),
      [`time_ot_early_checkin${ending}`]: first,
      [`time_ot_early_checkout${ending}`]: clocks[ahead - 1],
    }
  }
  const missing = findMissing(joinTouches(clocks), shift)
  if (missing) return fillAround(missing, clocks, (whole) => fillShift(whole, shift))
  const touches = joinShift(clocks, shift)
  const before = shift.early && { start: shift.early.end, end: work.start }
  const after = shift.overtime && { start: work.end, end: shift.overtime.start }
  // Whoever clocks in to his overtime may forget to clock out of it.
  const beginsOvertime = shift.overtime && Math.abs(last.at - shift.overtime.start) <= halfHour
  const breaks = [before, shift.rest, after].filter((period) => period !== undefined)
  const [early, rest, pause] = [before, shift.rest, after].map((period) => {
    const inside = touches
      .slice(1, period === after && beginsOvertime ? undefined : -1)
      .filter(([clock]) => period && nearest(clock!, breaks) === period && distance(clock!, period) <= halfHour)
    // Whoever was there for half an hour or more between shift and overtime is paid from then on.
    const back = inside.slice(1).find((touch) => period === after && isWorked(touches.slice(touches.indexOf(touch))))
    return inside.length > 1 ? { closes: inside[0]!.at(-1), opens: (back ?? inside.at(-1)!)[0] } : undefined
  })
  const late = pause ?? findReturn(touches, shift) ?? findBegun(touches, shift)
  const extra = late ? touches.slice(touches.findIndex((touch) => touch.includes(late.opens!))) : []
  // Whoever comes back more than once is away between as on a day without a shift.
  const away = findBreak(extra) ?? (ending ? undefined : rest)
  const ended = late ? undefined : findEnded(touches, shift)
  const out = late ? late.closes : (ended ?? last)
  return {
    [`time_checkin${ending}`]: early?.opens ?? first,
    ...(out && { [`time_checkout${ending}`]: out }),
    ...(early && { [`time_ot_early_checkin${ending}`]: first, [`time_ot_early_checkout${ending}`]: early.closes }),
    ...(late && { [`time_ot_checkin${ending}`]: late.opens }),
    ...((ended || extra.length > 1) && { [`time_ot_checkout${ending}`]: last }),
    ...(away && { time_rest_checkin: away.closes, time_rest_checkout: away.opens }),
  }
}

/** Makes two touches of one whose clocks may be those of a short break: they lie too near to each other to be told apart. */
const splitBreaks = (
  joined: readonly Clock[][],
  isBreak: (touch: readonly Clock[], away: number) => boolean,
  shortest = 10 * minute,
): readonly Clock[][] =>
  joined.flatMap((touch) => {
    const [closes, opens] = [touch[0]!, touch.at(-1)!]
    const away = opens.at - closes.at
    return away >= shortest && isBreak(touch, away) ? [[closes], [opens]] : [touch]
  })

/** How much lies between somebody's first two touches, and between his last two. */
const measureEnds = (touches: readonly Clock[][]) =>
  [touches.slice(0, 2), touches.slice(-2)].map(([one, other]) => other![0]!.at - one!.at(-1)!.at) as [number, number]

/** Whether somebody who had overtime before his shift clocks as that begins: he comes for it, or stays. */
const isBegin = ({ at }: Clock, { early, work }: TimedShift): boolean =>
  early !== undefined && Math.abs(at - work.start) <= Math.min(halfHour, Math.abs(at - early.end))

/** Whether a clock ends overtime before a shift, with a planned pause between the two. */
const isEarlyOut = ({ at }: Clock, { early, work }: TimedShift): boolean =>
  early !== undefined && early.end < work.start && Math.abs(at - early.end) <= halfHour

/**
 * When somebody was to clock who forgot it, as an odd number of touches tells: whoever is back from his break in the midst
 * of his shift still has to go, and whoever goes for it there had come. What lasts longer than a break, or than the planned
 * one with half an hour more, was work: he has left early, or come late. Whoever first clocks as his shift ends had come,
 * too, however long he is away before the evening.
 */
function findMissing(joined: readonly Clock[][], shift: TimedShift): number | undefined {
  const { work, rest } = shift
  // Before a break and after it people work for over an hour more than they are away, or for two. Who works for four hours
  // has his break an hour or two before he leaves.
  const isMidst = ({ at }: Clock, away: number) =>
    Math.min(at - work.start, work.end - at) >= Math.min(hour + away, 2 * hour, (work.end - work.start) / 4)
  const touches = splitBreaks(joined, (touch, away) => touch.every((clock) => isMidst(clock, away)))
  if (touches.flat().some(({ isPlanned }) => isPlanned)) return undefined
  // Whoever came long before that overtime has worked a colleague's shift, which ends as his own would begin.
  if (isBegin(touches.at(-1)!.at(-1)!, shift) && isArrival(touches[0]![0]!, shift)) return work.end
  if (touches.length % 2 === 0) return undefined
  if (isEarlyOut(touches[0]!.at(-1)!, shift) && isBegin(touches[1]![0]!, shift)) return shift.early!.start
  const longest = Math.max(2 * hour, rest ? rest.end - rest.start + halfHour : 0)
  const [first, last] = [touches[0]![0]!, touches.at(-1)!.at(-1)!]
  const [early, late] = measureEnds(touches)
  if (isMidst(last, late) && late <= longest) return work.end
  return isAtEnd(first, shift) || (isMidst(first, early) && early <= longest) ? work.start : undefined
}

/** What clocks fill beside one that is missing, whose own time stays open. */
function fillAround(at: number, clocks: readonly Clock[], fill: (whole: readonly Clock[]) => Times): Times {
  const missing: Clock = { at, isPlanned: true }
  const times = fill([...clocks, missing].toSorted((one, other) => one.at - other.at))
  return Object.fromEntries(Object.entries(times).filter(([, clock]) => clock !== missing))
}

/**
 * The touches of a day without a shift. Whoever goes out for some minutes clocks nearly as close together as who touches
 * twice: whole pairs tell it.
 */
export function joinFreeDay(clocks: readonly Clock[]): readonly Clock[][] {
  const joined = joinTouches(clocks)
  const isInner = (touch: readonly Clock[]) => touch !== joined[0] && touch !== joined.at(-1)
  const [likely, all] = [splitBreaks(joined, isInner), splitBreaks(joined, isInner, 3 * minute)]
  return likely.length % 2 && all.length % 2 === 0 ? all : likely
}

/** The times of a day without a shift: the first and last of its clocks, and the longest break between them. */
export function fillFreeDay(clocks: readonly Clock[]): Times {
  const [first, last] = [clocks[0]!, clocks.at(-1)!]
  const touches = joinFreeDay(clocks)
  if (touches.length === 1) return { time_checkin: first }
  // A missing one lies before a break that begins such a day, or after one that ends it.
  const [early, late] = measureEnds(touches)
  const shortest = Math.min(early, late)
  if (touches.length % 2 && shortest >= halfHour && shortest <= 2 * hour)
    return fillAround(shortest === late ? last.at + hour : first.at - hour, clocks, fillFreeDay)
  const rest = findBreak(touches)
  return {
    time_checkin: first,
    time_checkout: last,
    ...(rest && { time_rest_checkin: rest.closes, time_rest_checkout: rest.opens }),
  }
}

/**
 * Only whole pairs tell a break, and each lasts half an hour at least, as a doctor's call may: whoever touches twice as he
 * comes and twice as he leaves has worked all day.
 */
export const isWorked = (touches: readonly Clock[][]): boolean =>
  touches.length % 2 === 0 &&
  touches.every((touch, place) => place % 2 === 0 || touch.at(-1)!.at - touches[place - 1]![0]!.at >= halfHour)

/** The longest time that somebody was away between such pairs. */
function findBreak(touches: readonly Clock[][]) {
  if (!isWorked(touches)) return undefined
  const breaks = touches.slice(1, -1).flatMap((touch, place, inner) => {
    const [closes, opens] = [touch.at(-1)!, inner[place + 1]?.[0]]
    if (place % 2 || !opens || opens.at - closes.at < touchSpan) return []
    return [{ closes, opens, length: opens.at - closes.at }]
  })
  return breaks.toSorted((one, other) => other.length - one.length)[0]
}

/** Of two periods that are equally near, the first in the list. */
const nearest = (clock: Clock, periods: readonly Period[]) =>
  periods.toSorted((one, other) => distance(clock, one) - distance(clock, other))[0]

/** Overtime that is planned long after its shift. */
const findLater = (shift: TimedShift) =>
  shift.overtime && isPauseLong(shift, shift.overtime.start) ? shift.overtime : undefined

/** The in of who came back for such overtime and forgot to clock out of it, and the out before it, if he has one. */
function findBegun(touches: readonly Clock[][], shift: TimedShift) {
  const [before, opens] = [touches.at(-2)?.at(-1), touches.at(-1)![0]!]
  const later = findLater(shift)
  if (!later || !before || Math.abs(opens.at - later.start) > halfHour || opens.at - before.at < hour) return undefined
  if (touches.length === 2) return { closes: undefined, opens }
  return before.at >= shift.work.end - halfHour ? { closes: before, opens } : undefined
}

/** The out that somebody has set for a shift, where the last clock ends such overtime and nobody clocked its begin. */
function findEnded(touches: readonly Clock[][], shift: TimedShift): Clock | undefined {
  const [later, last] = [findLater(shift), touches.at(-1)!.at(-1)!]
  if (!later || last.at - later.start <= later.end - last.at) return undefined
  return touches.at(-2)?.findLast((clock) => isSetOut(clock, shift))
}

/** Whether somebody has set this very time as a shift's out. */
const isSetOut = (clock: Clock, { ending }: TimedShift): boolean =>
  Boolean(clock.isMeant) && clock.field === `time_checkout${ending}`

/**
 * The out and the in after it, of who was called back and clocked out once more. Where nobody has set that out, it lies
 * about the planned end. Where none does until he is back, whole pairs tell it: he had left long before that end, or stayed
 * for longer, and was away for longer than a break, two hours or half of a short shift. Whoever clocks at each customer
 * may do so more than once about that end: he is back after whole pairs.
 */
function findReturn(touches: readonly Clock[][], shift: TimedShift) {
  if (isStaying(touches, shift)) return undefined
  const longestBreak = Math.min(2 * hour, (shift.work.end - shift.work.start) / 2)
  const isOut = (touch: readonly Clock[]) => touch.some((clock) => isSetOut(clock, shift) || isAtEnd(clock, shift))
  // Whoever clocks at the yard and at a house, as he comes and as he leaves, has only driven within his pairs.
  const paired = touches.reduce((sum, touch, place) => sum + (place % 2 ? touch.at(-1)!.at : -touch[0]!.at), 0)
  const isDriving = paired < (shift.work.end - shift.work.start) / 3
  const hasPairs = (place: number) =>
    place % 2 === 0 && touches.length % 2 === 0 && !isDriving && !touches.slice(1, place + 1).some(isOut)
  // Whoever clocks before his whole shift and after it was there: on tour he does so at the coach and at the hall.
  const isAway = (place: number) => {
    const [left, back] = [touches[place - 1]!.at(-1)!.at, touches[place]![0]!.at]
    const between = left <= shift.work.start && back >= shift.work.end ? shift.work.end - shift.work.start : 0
    return back - left - between > longestBreak
  }
  // Whoever came for his shift, and has clocked at most one break in it, goes for a meal once it has ended.
  const isMeal = (place: number) =>
    place <= 4 && isArrival(touches[0]![0]!, shift) && touches[place - 1]![0]!.at > shift.work.end
  const isBack = (place: number) => isOut(touches[place - 1]!) || (hasPairs(place) && (isAway(place) || isMeal(place)))
  // Whoever stays for the next shift may clock out and in again just before his own ends. Other clocks so near are joined.
  const isTurn = (place: number) => touches[place]![0]!.at - touches[place - 1]!.at(-1)!.at < touchSpan
  const returns = [...touches.keys()]
    .slice(2, -1)
    .filter((place) => (touches[place]![0]!.at > shift.work.end || isTurn(place)) && isBack(place))
  const back = returns.find((place) => place % 2 === 0) ?? returns[0]
  return back ? { closes: touches[back - 1]!.at(-1), opens: touches[back]![0] } : undefined
}
