import { datesBetween, todayIn } from '../../../../common/rules/businessDays.ts'
import { isOverlapping, placeShifts, type Span } from '../../../../common/rules/placeShifts.ts'
import { dayTypes, type Plan, shiftFields, shiftFromPattern } from '../../../../common/rules/plan.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { activeHolidays } from './holidays.ts'
import { type Employment, isEmployed, isExpected } from '../../../../common/rules/isEmployed.ts'
import { savePlans } from './savePlans.ts'
import { origins } from './settlePlans.ts'
import { keyOf, lockEmployees } from './storedPlans.ts'

/** What the generation reads of an employee. */
export interface Worker extends Employment {
  emp_id: number
  emp_code: string
  emp_firstname: string | null
  emp_lastname: string | null
  emp_nicname: string | null
  emp_branchid: number | null
  emp_holiday_scheme: number | null
  emp_workpattern_day: number | null
  emp_workpattern_day2: number | null
}

const weekdays = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday']

/**
 * Plans the days of active employees from their week patterns: those that have no plan, and anew its own from tomorrow
 * on. Answers who got a day written and who has no week pattern.
 */
export async function generatePlans(call: Call, employeeIds: readonly number[], from: string, to: string) {
  await lockEmployees(call, employeeIds)
  const { workers, weeks, holidays, stored } = await readBasis(call, employeeIds, from, to)
  const today = todayIn(call.session.company.timeZone)
  const dates = datesBetween(from, to)
  const plans: Plan[] = []
  for (const worker of workers) {
    const week = weeks.get(worker.emp_workpattern_day)
    if (!week) continue
    const secondWeek = weeks.get(worker.emp_workpattern_day2)
    const shifts = weekdays.map((_, weekday) => joinShifts(worker, week[weekday], secondWeek?.[weekday]))
    const ownHolidays = holidays.filter(({ scheme }) => scheme === worker.emp_holiday_scheme)
    for (const date of dates) {
      const day = { ws_employee: worker.emp_id, ws_date: date }
      const isPlanned = stored.has(keyOf(day))
      if (isPlanned && (date <= today || stored.get(keyOf(day)) !== origins.generated)) continue
      if (!isExpected(worker, date)) continue
      plans.push({
        ...day,
        ws_location1: worker.emp_branchid,
        ws_schedule: worker.emp_workpattern_day,
        ...(ownHolidays.some(({ first, last }) => first <= date && date <= last)
          ? { ws_day_type1: dayTypes.holiday }
          : shifts[new Date(date).getUTCDay()]),
      })
    }
  }
  await savePlans(call, plans, origins.generated)
  const written = new Set(plans.map((plan) => plan.ws_employee))
  return {
    generated: workers.filter((worker) => written.has(worker.emp_id)),
    withoutPattern: workers.filter(
      (worker) => !weeks.has(worker.emp_workpattern_day) && dates.some((date) => isEmployed(worker, date)),
    ),
  }
}

/**
 * A weekday from the time patterns of its shifts, without the overtime that would run into the other shift. Where only
 * the second week has a shift, that is the day's regular one.
 */
function joinShifts(worker: Worker, first: Row | undefined, second: Row | undefined): Partial<Plan> {
  const regular = first ?? second
  if (!regular) return { ws_day_type1: dayTypes.dayOff }
  const day: Partial<Plan> = { ws_day_type1: dayTypes.work, ...shiftFromPattern(shiftFields[0], regular) }
  if (!first) return { ...day, ws_schedule: worker.emp_workpattern_day2 }
  if (!second) return day
  Object.assign(day, shiftFromPattern(shiftFields[1], second), {
    ws_schedule2: worker.emp_workpattern_day2,
    ws_location2: worker.emp_branchid,
  })
  const placed = placeShifts(day)
  const taken: Span[] = placed.map((shift) => shift!.regular)
  shiftFields.forEach(({ ranges }, place) => {
    for (const range of ['early', 'ot'] as const) {
      const span = placed[place]![range]
      if (!span) continue
      if (!taken.some((other) => other !== placed[place]!.regular && isOverlapping(span, other))) taken.push(span)
      else for (const field of ranges[range]) day[field] = null
    }
  })
  return day
}

async function readBasis({ db }: Call, employeeIds: readonly number[], from: string, to: string) {
  const [workers, weeks, patterns, holidays, stored] = await Promise.all([
    db.rows<Worker>(sql`select emp_id, emp_code, emp_firstname, emp_lastname, emp_nicname, emp_branchid,
        emp_holiday_scheme, emp_workpattern_day, emp_workpattern_day2,
        emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined
      from thp_employee where emp_id = any(${employeeIds}) and emp_active = 1 and emp_sys_delete_flag = 0
      order by emp_code`),
    db.rows(sql`select * from thp_workpattern_day where wpd_sys_delete_flag = 0`),
    db.rows(sql`select * from thp_workpattern_time where wpt_sys_delete_flag = 0`),
    db.rows<{ scheme: number; first: string; last: string }>(
      sql`select * from ${activeHolidays} holidays where first <= ${to} and last >= ${from}`,
    ),
    db.rows<Plan>(sql`select ws_employee, ws_date, ws_pattern from thp_workschedule
      where ws_employee = any(${employeeIds}) and ws_date between ${from} and ${to} and ws_sys_delete_flag = 0`),
  ])
  const patternsOf = (week: Row) => weekdays.map((day) => patterns.find(({ wpt_id }) => wpt_id === week[`wpd_${day}`]))
  return {
    workers,
    holidays,
    weeks: new Map(weeks.map((week) => [week.wpd_id, patternsOf(week)])),
    stored: new Map(stored.map((plan) => [keyOf(plan), plan.ws_pattern])),
  }
}
