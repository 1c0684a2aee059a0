import { toHours, roundPaid } from './roundHours.ts'
import { type CheckField, type HoursField, pairs, type RestField, shiftEndings } from './sheetPairs.ts'
import { type DayPlan, type Period, type TimedShift, timedShifts } from './timedShifts.ts'
import { startOfMinute } from './wallClock.ts'

/** Instants as ISO texts or in milliseconds; anything unreadable is no time. */
export type SheetTimes = Partial<Record<CheckField | RestField, string | number | null>>

const minute = 60_000

/**
 * The raw and rounded hours of a time sheet, by the plan of its day in the company's zone. Each minute counts once. The
 * planned rests aren't paid; on a day without a shift, and before or after one, that is the one that was clocked.
 */
export function sheetHours(
  sheet: SheetTimes,
  plan: DayPlan | null | undefined,
  zone: string,
): Record<HoursField, number> {
  const shifts = workedShifts(sheet, plan, zone)
  const counted = countOnce(splitTimes(sheet, shifts))
  for (const shift of shifts) countOvertime(counted, shift)
  const clocked = { start: startOfMinute(sheet.time_rest_checkin), end: startOfMinute(sheet.time_rest_checkout) }
  const hours = pairs.flatMap(({ kind, raw, rounded, ending }, place) => {
    const planned = shifts.find((shift) => shift.ending === ending)?.rests ?? []
    const rests = shifts.length && kind === 'regular' ? planned : [...planned, clocked]
    const periods = counted[place]!
    const minutes = lengthOf(periods)
    const paid = minutes - lengthOf(periods.flatMap((period) => within(period, rests)))
    return [[raw, toHours(minutes)] as const, [rounded, roundPaid(paid / 60)] as const]
  })
  return Object.fromEntries(hours) as Record<HoursField, number>
}

/**
 * From when to when each of the six pairs reaches, in whole minutes; a missing time is NaN. Planned overtime that was
 * not clocked by itself, or only where it meets the shift, is cut out of a regular pair that reaches over it.
 */
export const pairPeriods = (sheet: SheetTimes, plan: DayPlan | null | undefined, zone: string): Period[] =>
  splitTimes(sheet, workedShifts(sheet, plan, zone))

/**
 * The planned shifts. Whoever has changed one with a colleague, and so was there for as long at another time of the day,
 * has no overtime by it.
 */
const workedShifts = (sheet: SheetTimes, plan: DayPlan | null | undefined, zone: string): TimedShift[] =>
  timedShifts(plan, zone).map((shift) => {
    const [start, end] = (['in', 'out'] as const).map((side) =>
      startOfMinute(sheet[`time_check${side}${shift.ending}`]),
    )
    const stay = { start: start!, end: end! }
    const isChanged =
      lengthOf([stay]) >= lengthOf([shift.work]) - 60 && lengthOf(within(stay, [shift.work]).filter(isPeriod)) <= 60
    return isChanged ? { ...shift, early: undefined, overtime: undefined } : shift
  })

function splitTimes(sheet: SheetTimes, shifts: readonly TimedShift[]): Period[] {
  return shiftEndings.flatMap((ending) => {
    const own = pairs.filter((pair) => pair.ending === ending)
    const clocked = own.map(({ start, end }) => ({
      start: startOfMinute(sheet[start]),
      end: startOfMinute(sheet[end]),
    }))
    return splitOvertime(
      clocked as Clocked,
      shifts.find((shift) => shift.ending === ending),
    )
  })
}

type Clocked = [early: Period, regular: Period, overtime: Period]

function splitOvertime([early, regular, overtime]: Clocked, shift?: TimedShift): Clocked {
  if (!shift) return [early, regular, overtime]
  const { start, end } = regular
  const { work } = shift
  if (shift.early && Number.isNaN(early.start)) {
    const until = early.end || Math.min(shift.early.end, work.start)
    if (start < until) early = { start, end: Math.min(end, until) }
    regular = { ...regular, start: Math.max(start, work.start) }
  }
  if (shift.overtime && Number.isNaN(overtime.end)) {
    const from = overtime.start || Math.max(shift.overtime.start, work.end)
    if (end > from) {
      overtime = { start: Math.max(start, from), end }
      regular = { ...regular, end: Math.min(end, work.end) }
    }
  }
  return [early, regular, overtime]
}

/** What each pair counts of its period. What lies in an overtime pair is no regular time. */
function countOnce(periods: readonly Period[]): Period[][] {
  const counted: Period[][] = []
  const isRegular = (place: number) => Number(pairs[place]!.kind === 'regular')
  for (const place of [...periods.keys()].sort((one, other) => isRegular(one) - isRegular(other)))
    counted[place] = without(periods[place]!, counted.flat())
  return counted
}

/** Who worked through his planned overtime, and came back once more, has both as overtime. */
function countOvertime(counted: Period[][], { ending, work, overtime }: TimedShift) {
  if (!overtime) return
  const [regular, ot] = (['regular', 'ot'] as const).map((kind) =>
    pairs.findIndex((pair) => pair.ending === ending && pair.kind === kind),
  ) as [number, number]
  const planned = [{ start: Math.max(overtime.start, work.end), end: Infinity }]
  const worked = counted[regular]!.flatMap((period) => within(period, planned)).filter(isPeriod)
  if (!worked.length) return
  counted[ot]!.push(...worked)
  counted[regular] = counted[regular]!.flatMap((period) => without(period, [{ start: work.end, end: Infinity }]))
}

/** Their minutes in all. */
export const lengthOf = (periods: readonly Period[]): number =>
  periods.reduce((minutes, { start, end }) => minutes + (end - start) / minute, 0)

const isPeriod = ({ start, end }: Period) => end > start

/** What is left of a period when others are taken out of it. */
const without = (period: Period, taken: readonly Period[]): Period[] =>
  taken.reduce(
    (left, { start, end }) =>
      left
        .flatMap((one) => [
          { start: one.start, end: Math.min(one.end, start) },
          { start: Math.max(one.start, end), end: one.end },
        ])
        .filter(isPeriod),
    [period].filter(isPeriod),
  )

/** The parts of a period that lie in rests. Where two rests overlap they count once. */
export const within = (period: Period, rests: readonly Period[]): Period[] =>
  rests.flatMap((rest, place) =>
    without({ start: Math.max(period.start, rest.start), end: Math.min(period.end, rest.end) }, rests.slice(0, place)),
  )
