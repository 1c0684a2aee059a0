import type { Period, TimedShift } from '../../../../common/rules/timedShifts.ts'
import {
  type Clock,
  countAhead,
  distance,
  fillShift,
  halfHour,
  hour,
  isArrival,
  isAtEnd,
  isPauseLong,
  isStaying,
  isWorked,
  joinFreeDay,
  joinShift,
  joinTouches,
} from './fillShift.ts'

/** A shift from its first planned minute to its last, or what a day without one has to itself. */
export interface Stint extends Period {
  date: string
  /** The end of that day. */
  midnight: number
  shift?: TimedShift
  /** A quarter past four on a day without a shift: whoever comes later has come for that day, as cleaners on a Sunday. */
  morning?: number
}

/** How long after a shift all clocks count for it. */
export const reachAfter = 6 * hour
/**
 * From when on all clocks count for a stint: whoever is called in four hours ahead comes some minutes before that. Whoever
 * comes so long before the second shift of a day has come for the first.
 */
export const reachedFrom = ({ start, shift }: Pick<Stint, 'start' | 'shift'>): number =>
  start - (shift?.ending ? 4 : 4.25) * hour
/**
 * How long after an in its out is looked for beyond that, and after an out the return of who is called back: two shifts of
 * eight hours in a row, with some minutes before and after them.
 */
const longest = 17 * hour
/**
 * The same for who came on a day without a shift: twelve hours, and some more until he is relieved. From an evening's out
 * to the next morning's in it is mostly longer.
 */
export const longestNight = 14 * hour
/**
 * Whoever worked his shift and came back has left after twelve hours and some minutes: with a clock of the next morning he
 * has rather come for that day, such as a free Saturday, and forgotten to clock out of it.
 */
const longestReturn = 12.5 * hour
/** Until a quarter past four at night people are there from the day before; those who begin at half past come later. */
export const smallHours = 4.25 * hour
/** A shift that ends by five is an evening's, and no night's. */
const lateEvening = 5 * hour
/** Whoever has been away for a night's rest, by day too, is not called back but has come for the new day. */
const dailyRest = 11 * hour

/**
 * What speaks against a division, in hours by which the first and last clock of a shift miss its planned times. Without a
 * shift they are those between the two: people work for a shorter time than they are away.
 */
const against = {
  /** A clock that counts for another shift than the one for which it was set by hand. */
  misplaced: 5000,
  /** A clock that counts nowhere: worse than an open pair, but not than one that is open for the sake of an unlikely one. */
  lost: 1015,
  /** An in without its out, or the other way round. */
  open: 1000,
  /**
   * A pair by night or before a shift, that is rather a call-back of the last one, or a call-back after a night at home,
   * that is rather the new day's; a second shift without its in, or a night without it.
   */
  unlikely: 30,
  /** A night without a shift, where a day is as long. */
  overnight: 2,
  /** A touch too many: of a break only one end was clocked. Or one too few: it serves two shifts. */
  spare: 2,
}

/** One way to divide the clocks up to a place among the stints so far. */
interface Way extends Cut {
  taken: (readonly Clock[])[]
  faults: number
}

/** Where the clocks of one stint end and those of the next begin. */
interface Cut {
  place: number
  /** The end of the one and the begin of the other that nobody clocked, or the touch that both share. */
  until?: Clock
  from?: Clock
}

/**
 * Gives each stint the clocks that count for it. Both stand in order, so that only the cut between two neighbours has to
 * be chosen: of all ways the one that leaves whole pairs, as near to the planned times as can be.
 */
export function divideClocks(given: readonly Clock[], stints: readonly Stint[]): (readonly Clock[])[] {
  const clocks = given.toSorted((one, other) => orderOf(one, stints) - orderOf(other, stints))
  let ways: Way[] = [{ place: 0, taken: [], faults: 0 }]
  for (const [index, stint] of stints.entries()) {
    const best = new Map<string, Way>()
    for (const way of ways) {
      const before = stints[index - 1]?.shift
      const unended = before && !way.taken.at(-1)!.some((clock) => isAtEnd(clock, before)) ? before : undefined
      const isFirstMissed = before?.date === stint.date && !way.taken.at(-1)!.length
      for (const cut of findCuts(clocks, way.place, stint, stints[index + 1])) {
        const left = before && way.taken.at(-1)!.at(-1)
        const { taken, faults } = take(stint, clocks.slice(way.place, cut.place), way.from, cut, left, before, unended)
        // Whoever forgot to clock in to the first of a day's two shifts begins with its out, unless the second ends next.
        const touches = isFirstMissed ? joinTouches(taken) : []
        const isSecondDone = touches[1]?.some((clock) => isAtEnd(clock, stint.shift!))
        const lacking = touches.length > 1 && touches.length % 2 && !isSecondDone ? against.open : 0
        const sum = way.faults + faults + lacking + (cut.from && !cut.from.isPlanned ? against.spare : 0)
        const key = `${cut.place} ${cut.from?.at}`
        if (sum < (best.get(key)?.faults ?? Infinity))
          best.set(key, { ...cut, faults: sum, taken: [...way.taken, taken] })
      }
    }
    ways = [...best.values()]
  }
  const { taken } = ways.reduce((one, other) => (other.faults < one.faults ? other : one))
  return taken.map((own) => own.toSorted((one, other) => one.at - other.at))
}

/** A time that was typed for a shift stands among its clocks, also where the next one had begun by then. */
function orderOf(clock: Clock, stints: readonly Stint[]): number {
  const home = clock.isTyped ? stints.findIndex((stint) => isSetFor(clock, stint)) : -1
  const [before, next] = home < 0 ? [] : [stints[home - 1], stints[home + 1]]
  return Math.min(Math.max(clock.at, before?.end ?? 0), next?.start ?? Infinity)
}

/** Where the clocks of a stint may end that begin at a place. */
function findCuts(clocks: readonly Clock[], first: number, stint: Stint, next: Stint | undefined): Cut[] {
  if (!next) return [{ place: clocks.length }]
  const [{ shift: own }, { shift }] = [stint, next]
  const meeting = { start: stint.end, end: next.start }
  // Whoever goes from one shift straight to the next may clock only once between them, or not at all.
  const isMeeting = own !== undefined && shift !== undefined && meeting.end - meeting.start <= hour
  // Overtime until the next day's shift is also planned for who waits at home for a call: he clocks when he comes and goes.
  const isStraight = isMeeting && (own.date === shift.date || shift.work.start - own.work.end <= hour)
  const left: Clock = { at: meeting.start, isPlanned: true }
  const back: Clock = { at: meeting.end, isPlanned: true }
  // Whoever clocks only one end of a lunch between a day's two shifts has had it all the same. Half an hour may be worked.
  const hasLunch = isMeeting && own.date === shift.date && meeting.end - meeting.start > halfHour
  const near = clocks.filter((clock) => {
    const outer = isMeeting ? [own.work.start, shift.work.end] : []
    return isMeeting && distance(clock, meeting) <= Math.min(hour, ...outer.map((end) => Math.abs(clock.at - end)))
  })
  // Whoever has left a shift, and comes again as the next one begins, has come for that. Where the pause between the two
  // shifts of a day is short, he clocks nearer to that begin than to his own end.
  const isNearer = ({ at }: Clock) =>
    !isMeeting || (own.date === shift.date && Math.abs(at - next.start) < Math.abs(at - stint.end))
  const arrival = clocks.findLast((clock) => own && shift && isNearer(clock) && isArrival(clock, shift, halfHour))
  const isBack = (place: number) =>
    isPauseLong(own!, next.start) || isWorked(joinTouches(clocks.slice(first, place)).slice(0, -1))
  // So has whoever has begun the next day's shift, or ended the next one.
  const isOfNext = (clock: Clock, place: number) =>
    shift !== undefined &&
    (isAtEnd(clock, shift) ||
      (!isMeeting && next.date !== stint.date && isArrival(clock, shift)) ||
      (clock === arrival && isBack(place)))
  // Nobody comes for a shift on the day before, unless for a colleague's night that ends as it begins.
  const came = Math.min(next.midnight - 24 * hour, next.start - 12 * hour)
  const earliest = Math.min(Math.max(stint.end, came), reachedFrom(next))
  const latest = shift ? Math.max(stint.end + reachAfter, next.start) : stint.end + longest

  // What was set by hand ends its own day, however late.
  const isMeant = (clock: Clock) => clock.setOn !== undefined && isSetFor(clock, stint)
  const cuts: Cut[] = []
  for (let place = first; place <= clocks.length; place++) {
    const [last, following] = [place > first ? clocks[place - 1] : undefined, clocks[place]]
    if (last && !isMeant(last) && (last.at > latest || isOfNext(last, place))) break
    if (following && following.at < earliest) continue
    if (!isMeeting && last && following && isRepeat(last, following)) continue
    const isWorked = last && last.at >= reachedFrom(stint) && following
    if (isStraight && !near.length && isWorked && last.at < meeting.start && following.at > meeting.end)
      cuts.push({ place, until: left, from: back })
    cuts.push({ place })
    if (near.length !== 1) continue
    if (near[0] === last) cuts.push({ place, from: hasLunch ? back : last })
    else if (near[0] === following && hasLunch) cuts.push({ place, until: left })
  }
  return cuts
}

/** Whether somebody touched twice, who neither leaves nor comes at the second one: between two stints he is away. */
const isRepeat = (one: Clock, other: Clock): boolean =>
  !one.setOn && !other.setOn && joinTouches([one, other]).length === 1

/** Which clocks count for a stint, and what speaks against giving it these. */
function take(
  stint: Stint,
  given: readonly Clock[],
  from: Clock | undefined,
  cut: Cut,
  left?: Clock,
  before?: TimedShift,
  unended?: TimedShift,
) {
  const { shift, start, end, midnight } = stint
  const within = shift ? { start: reachedFrom(stint), end: end + reachAfter } : stint
  const isMisplaced = (clock: Clock) => clock !== cut.from && !isSetFor(clock, stint)
  const all = [from, ...given, cut.until].filter((clock) => clock !== undefined)
  // Whoever ends the shift before, which still lacks its out, has not come for this one.
  const isEnding = unended && all[0] && isAtEnd(all[0], unended)
  const ahead = shift && !isEnding ? countAhead(all, shift) : 0
  const reached = all.filter((clock, place) => place < ahead || distance(clock, within) === 0)
  const isTogether = shift ? !isEnding && isMadeWhole(all, shift, stint) : isWorkedOver(all, reached, stint)
  const counted = reached.length < all.length && isTogether ? all : reached
  // What was set by hand stays, wherever it lies.
  const taken = counted.length ? all.filter((clock) => clock.setOn || counted.includes(clock)) : []
  let faults = against.lost * (all.length - counted.length) + against.misplaced * given.filter(isMisplaced).length
  const [first, last] = [counted[0], counted.at(-1)]
  if (!first || !last) return { taken, faults }

  const isPaired = shift ? isWhole(counted, shift) : joinFreeDay(counted).length % 2 === 0
  if (!isPaired) faults += against.open
  else if (!isWhole(counted)) faults += against.spare
  const touches = shift ? joinShift(counted, shift) : []
  const isCalledAhead = shift && countAhead(counted, shift) && !(left && isNewDay(before!, first, midnight - 24 * hour))
  const isUnlikely = shift
    ? isCalledAhead || isStaying(touches, shift)
    : (first.at < stint.morning! && !(left && first.at - left.at >= dailyRest)) || first.at > end
  if (isUnlikely) faults += against.unlikely
  if (shift) {
    const [late, early] = [
      distance(first, { start, end: shift.work.start }),
      distance(last, { start: shift.work.end, end }),
    ]
    faults += (joinTouches(counted).length === 1 ? Math.min(late, early) : late + early) / hour
  } else faults += (last.at - first.at) / hour + (last.at > end ? against.overnight : 0)
  return { taken, faults }
}

/** Whether somebody comes in the morning after an evening's shift, and so for the new day, however late he had left. */
export const isNewDay = ({ work }: TimedShift, came: Clock, midnight: number): boolean =>
  work.end <= midnight + lateEvening && came.at >= midnight + smallHours

/** Whether nobody has set a time in a clock's place for another shift. */
const isSetFor = ({ setOn, field }: Clock, { date, shift }: Stint): boolean =>
  setOn === undefined || (setOn === date && (!shift || field?.endsWith('2') === (shift.ending === '2')))

/**
 * Whether no in lacks its out. Of an odd number of touches one may be too many, before the shift has its out; after it only
 * whole pairs follow, or the out of who has stayed for another one as long.
 */
function isWhole(clocks: readonly Clock[], shift?: TimedShift): boolean {
  if (!shift) return joinTouches(clocks).length % 2 === 0
  const [first, last] = [clocks[0], clocks.at(-1)]
  // Two touches within half an hour are those of who comes.
  if (first && last && last.at - first.at < halfHour && !isAtEnd(last, shift)) return false
  const touches = joinShift(clocks, shift)
  if (touches.length % 2 === 0 || isStaying(touches, shift)) return true
  const atEnd = touches.flatMap((touch, place) => (place && touch.some((clock) => isAtEnd(clock, shift)) ? place : []))
  const outs = atEnd.length ? atEnd : [touches.findIndex(([clock]) => clock!.at > shift.work.end)]
  return outs.some((out) => out > 0 && out % 2 === 0)
}

/**
 * Whether somebody who came on a day without a shift left after its midnight. Whoever was there at midnight may have
 * worked elsewhere on that day too: the night itself has its longest length, and both together theirs, or the nights of who
 * forgot a clock would be work and his days a pause. Who forgot to clock in has only his out.
 */
function isWorkedOver(clocks: readonly Clock[], reached: readonly Clock[], { midnight }: Stint): boolean {
  const [first] = reached
  if (!first) {
    const isNight = ({ at }: Clock) => at >= midnight && at < midnight + smallHours
    return joinTouches(clocks).length === 1 && clocks.every(isNight)
  }
  if (first !== clocks[0] || !isWhole(clocks)) return false
  const before = joinTouches(reached)
  const [came] = before.length % 2 ? before.at(-1)! : before[0]!
  const worked = joinTouches(clocks).reduce((sum, all, place) => sum + (place % 2 ? all.at(-1)!.at : -all[0]!.at), 0)
  return clocks.at(-1)!.at - came!.at <= longestNight && worked <= longest
}

/**
 * Whether clocks beyond a shift's reach give it the out that it lacks, both clocks of who was called back before the next
 * morning, or those of who worked another shift that day, until his own began, or had ended. Whoever comes as a night ends
 * has come for the next day.
 */
function isMadeWhole(clocks: readonly Clock[], shift: TimedShift, stint: Stint): boolean {
  const { midnight } = stint
  const times = fillShift(clocks, shift)
  const ends = [
    times[`time_ot_early_checkin${shift.ending}`],
    times[`time_ot_early_checkout${shift.ending}`],
    times[`time_checkin${shift.ending}`],
    times[`time_checkout${shift.ending}`],
    times[`time_ot_checkin${shift.ending}`],
    times[`time_ot_checkout${shift.ending}`],
  ]
  const [, , begin, , back, home] = ends
  if (!begin || !isWhole(clocks, shift)) return false
  // Whoever bakes from the small hours on comes the evening before where there is more to do.
  const day = midnight - 24 * hour
  const earliest = shift.work.start < day + smallHours ? day - 4 * hour : day + smallHours
  // A time that was typed tells nothing of the clocks beside it.
  const isEarlier = begin.at >= earliest && !begin.isTyped && joinShift(clocks, shift).length % 2 === 0
  return (
    (begin.at >= reachedFrom(stint) || isEarlier) &&
    begin.at < Math.max(midnight, shift.work.end - halfHour) &&
    !(back && (isNewDay(shift, back, midnight) || (home && home.at - back.at > longestReturn))) &&
    ends.filter(Boolean).every((clock, place, all) => !place || clock!.at - all[place - 1]!.at <= longest)
  )
}
