import { type Period, type DayPlan, type TimedShift, timedShifts } from './timedShifts.ts'

/** The three pairs of times of a shift, as they begin the names of a time sheet's columns. */
const pairs = ['time_ot_early_', 'time_', 'time_ot_'] as const
type Pair = (typeof pairs)[number]

/** Ends the names of the first shift's columns and of the second's. */
export const shiftEndings = ['', '2'] as const
type Ending = (typeof shiftEndings)[number]

/** One of the twelve times of a sheet. */
export type CheckField = `${Pair}check${'in' | 'out'}${Ending}`
export type HoursField = `${Pair}${'raw' | 'rounded'}time${Ending}`

export const checkFields: readonly CheckField[] = shiftEndings.flatMap((ending) =>
  pairs.flatMap((pair) => [`${pair}checkin${ending}`, `${pair}checkout${ending}`] as const),
)

/** Instants as ISO texts or in milliseconds; anything unreadable is no time. */
export type SheetTimes = Partial<Record<CheckField, string | number | null>>

const minute = 60_000

/** The raw and rounded hours of a time sheet, by the plan of its day in the company's zone. */
export function sheetHours(
  sheet: SheetTimes,
  plan: DayPlan | null | undefined,
  zone: string,
): Record<HoursField, number> {
  const shifts = plan ? timedShifts(plan, zone) : []
  const hours = {} as Record<HoursField, number>
  for (const ending of shiftEndings) {
    const shift = shifts.find((one) => one.ending === ending)
    const clocked = pairs.map((pair) => ({
      start: toMinute(sheet[`${pair}checkin${ending}`]),
      end: toMinute(sheet[`${pair}checkout${ending}`]),
    })) as Worked
    splitOvertime(clocked, shift).forEach((period, place) => {
      const minutes = lengthOf(period)
      const paid = minutes && minutes - covered(period, shift?.rests ?? [])
      hours[`${pairs[place]!}rawtime${ending}`] = Math.round((minutes * 100) / 60) / 100
      hours[`${pairs[place]!}roundedtime${ending}`] = Math.round(paid / 15) / 4
    })
  }
  return hours
}

/** A missing time is NaN, and so is all that is worked out from it. */
type Worked = [early: Period, regular: Period, overtime: Period]

const toMinute = (time: string | number | null | undefined) =>
  Math.floor(new Date(time ?? Number.NaN).getTime() / minute) * minute

const isEmpty = ({ start, end }: Period) => Number.isNaN(start) && Number.isNaN(end)

const lengthOf = ({ start, end }: Period) => (end > start ? (end - start) / minute : 0)

/** Planned overtime that was not clocked by itself is cut out of the regular pair. */
function splitOvertime([early, regular, overtime]: Worked, shift?: TimedShift): Worked {
  const { start, end } = regular
  if (shift?.early && isEmpty(early)) {
    early = { start, end: Math.min(end, shift.early.end) }
    regular = { ...regular, start: Math.max(start, shift.work.start) }
  }
  if (shift?.overtime && isEmpty(overtime) && end > shift.overtime.start) {
    overtime = { start: Math.max(start, shift.overtime.start), end }
    regular = { ...regular, end: shift.work.end }
  }
  return [early, regular, overtime]
}

/** Minutes of a period that lie in rests; where two rests overlap they count once. */
function covered({ start, end }: Period, rests: readonly Period[]): number {
  let [minutes, from] = [0, start]
  for (const rest of rests.toSorted((one, other) => one.start - other.start)) {
    minutes += lengthOf({ start: Math.max(from, rest.start), end: Math.min(end, rest.end) })
    from = Math.max(from, rest.end)
  }
  return minutes
}
