import {
  noRecord,
  type RawClock,
  type WaitingEmployee,
  type WaitingSheet,
} from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { isDoubtful } from '../../../common/rules/isDoubtful.ts'
import { isUncounted } from '../../../common/rules/isUncounted.ts'
import { dayTypes, type Plan } from '../../../common/rules/plan.ts'
import { roundPaid } from '../../../common/rules/roundHours.ts'
import { sheetHours } from '../../../common/rules/sheetHours.ts'
import {
  type CheckField,
  checkFields,
  type HoursField,
  type Pair,
  type PairKind,
  pairs,
  type RestField,
} from '../../../common/rules/sheetPairs.ts'
import { timedShifts } from '../../../common/rules/timedShifts.ts'
import { instantOfMinute, minuteAt, startOfMinute } from '../../../common/rules/wallClock.ts'

/** One employee's day on the board. */
export interface TimeCard {
  time_id: number
  time_version: string
  emp_code: string
  emp_name: string
  /** "YYYY-MM-DD". */
  day: string
  /** Zone in which the times are written, those of the plan too. */
  companyZone: string
  /** "YYYY-MM-DD HH:mm", or "No record". */
  times: Record<CheckField, string>
  /** All that was clocked for the day, written alike. */
  clocks: string[]
  /** The instants of these and of the sheet's times, in whole minutes: an hour may come twice. */
  known: number[]
  /** The break that was clocked, as the service tells it. */
  rest: Record<RestField, string | null>
  /** Whether he has clocked one about that time. */
  clocksRests: boolean
  /** As they are stored, with two decimals. */
  hours: Record<HoursField, string>
  /** Addresses of the clocks' photos by their time, so that each goes where its time is moved. */
  pictures: Record<string, string>
  /** Number of pairs of each kind. */
  counts: Record<PairKind, number>
  schedule: Plan | null
}

/** The cards of an answer, by employee and day. */
export const buildCards = (employees: readonly WaitingEmployee[], companyZone: string): TimeCard[] =>
  employees.flatMap((employee) =>
    employee.TimeSheets.map((sheet, place) =>
      buildCard(employee, sheet, employee.WorkSchedules[place] ?? null, companyZone),
    ),
  )

function buildCard(employee: WaitingEmployee, sheet: WaitingSheet, schedule: Plan | null, companyZone: string) {
  const planned = (kind: PairKind) => pairs.filter((pair) => pair.kind === kind && schedule?.[pair.planned[0]]).length
  const hasTwoWeeks = employee.emp_workpattern_day && employee.emp_workpattern_day2
  const card = {
    time_id: sheet.time_id,
    time_version: sheet.time_version,
    emp_code: employee.emp_code,
    emp_name: [employee.emp_firstname, employee.emp_lastname].filter(Boolean).join(' '),
    day: sheet.time_checkdate,
    companyZone,
    times: {},
    clocks: sheet.RawTimeSheets.map(({ dateTime }) => dateTime),
    known: [...sheet.RawTimeSheets.map(minuteOf), ...checkFields.map((field) => startOfMinute(sheet[field]))],
    rest: { time_rest_checkin: sheet.time_rest_checkin, time_rest_checkout: sheet.time_rest_checkout },
    clocksRests: sheet.clocks_rests,
    hours: {},
    pictures: {},
    counts: { early: planned('early'), regular: hasTwoWeeks ? 2 : Math.max(1, planned('regular')), ot: planned('ot') },
    schedule,
  } as TimeCard
  for (const field of checkFields) {
    const instant = Date.parse(sheet[field])
    const picture = sheet[field.replace(/check(in|out)/, 'picture_$1') as 'time_picture_in']
    card.times[field] = instant > 0 ? minuteAt(companyZone, instant) : noRecord
    if (typeof picture === 'string' && instant > 0)
      card.pictures[card.times[field]] = `data:image/jpg;base64,${picture}`
  }
  recalculate(card)
  for (const field of pairs.flatMap(({ raw, rounded }) => [raw, rounded]))
    card.hours[field] = showHours(sheet[field] || roundPaid(Number(card.hours[field])))
  return card
}

/** The minute in which a clock was made, in milliseconds since 1970. */
export const minuteOf = ({ clock_date, clock_time }: RawClock): number => startOfMinute(`${clock_date}T${clock_time}Z`)

/** Works a card's hours out from its times as its sheet would store them. */
export function recalculate({ times, rest, hours, schedule, companyZone, known }: TimeCard): void {
  const read = (field: CheckField) => instantOfMinute(companyZone, times[field], known)
  const instants = Object.fromEntries(checkFields.map((field) => [field, read(field)]))
  for (const [field, value] of Object.entries(sheetHours({ ...instants, ...rest }, schedule, companyZone)))
    hours[field as HoursField] = showHours(value)
}

const showHours = (hours: number) => hours.toFixed(2)

/** The pairs that a card shows. No time and no planned pair is hidden from who signs the sheet off. */
export const shownPairs = (card: TimeCard): Pair[] =>
  pairs.filter(
    (pair) =>
      (pair.kind === 'regular' && card.counts.regular >= pair.shift) ||
      card.schedule?.[pair.planned[0]] ||
      [pair.start, pair.end].some((field) => card.times[field] !== noRecord),
  )

/**
 * What a card's clocks tell to who decides on its hours: those that no pair counts, and all of them where they may mean
 * other hours, or some lie between the times that the pairs show.
 */
export function checkClocks({ times, clocks, hours, schedule, clocksRests, companyZone, known }: TimeCard) {
  const read = (time: string) => instantOfMinute(companyZone, time, known)
  const clocked = checkFields.filter((field) => times[field] !== noRecord)
  const instants = Object.fromEntries(clocked.map((field) => [field, read(times[field])]))
  const uncounted = clocks.filter((time) => isUncounted(read(time), instants))
  const shifts = timedShifts(schedule, companyZone)
  const isOther = !uncounted.length && isDoubtful(clocks.map(read), instants, hours, shifts, clocksRests)
  const isBetween = (time: string) => !Object.values(times).includes(time) && !uncounted.includes(time)
  return { uncounted, doubtful: isOther ? clocks : [], clocked: !isOther && clocks.some(isBetween) ? clocks : [] }
}

/** Whether leave was granted for the day, or half of it. Hours on it are paid beside that leave. */
export const isLeave = ({ schedule }: TimeCard): boolean => schedule?.ws_day_type1 === dayTypes.leave

/** Planned start and end of a pair as "HH:mm". */
export const plannedTimes = ({ schedule }: TimeCard, { planned }: Pair) =>
  planned.map((field) => schedule?.[field]?.slice(0, 5))

const names: Readonly<Record<PairKind, string>> = { early: 'OT Early', regular: 'Regular shift', ot: 'OT Shift' }

/** Translation key of a slot, e.g. "Regular shift 1 start". */
export const nameSlot = ({ kind, shift }: Pair, side: 'start' | 'end'): string => `${names[kind]} ${shift} ${side}`

/** Whether one time of a pair is missing, and nobody has entered its hours. */
export const lacksHours = ({ times, hours }: TimeCard): boolean =>
  pairs.some(
    ({ start, end, rounded }) => (times[start] === noRecord) !== (times[end] === noRecord) && !Number(hours[rounded]),
  )

/** True when a pair of the card ends before it starts. */
export const isOutBeforeIn = ({ times }: TimeCard): boolean =>
  pairs.some(({ start, end }) => times[start] !== noRecord && times[end] < times[start])
