/*
 * Builds the rows of two weeks of plans and of the leave budgets from one list of employees, and
 * returns them as records without storing anything. For a plan, a holiday is looked up first, then
 * the shift that the person's weekly pattern names for that weekday.
 */
import type { Row } from '../../core/call.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { employees } from '../masterdata/employees.ts'
import { entitlementOf, timePatterns, weeklyPatterns } from './workTime.ts'

const [workDay, dayOff, holiday] = [93, 254, 98]
/**
 * In the order of getUTCDay, which counts Sunday as 0; another order would give people the shifts
 * of the wrong weekday.
 */
const weekdays = [
  'wpd_sunday',
  'wpd_monday',
  'wpd_tuesday',
  'wpd_wednesday',
  'wpd_thursday',
  'wpd_friday',
  'wpd_saturday',
]

/** The plan of this week and the next for everyone. */
function schedules(today: string, staff: readonly Row[], holidays: readonly Row[]): Row[] {
  // Adding 6 modulo 7 turns the weekday into days since Monday: Monday gives 0 and Sunday 6, so a
  // Sunday still belongs to the week that began six days earlier.
  const monday = addDays(today, -((new Date(today).getUTCDay() + 6) % 7))
  const days = Array.from({ length: 14 }, (_, place) => addDays(monday, place))
  return staff.flatMap((person) =>
    days.map((date): Row => {
      const plan = {
        ws_employee: person.emp_code,
        ws_date: date,
        ws_location1: person.emp_branchid,
        ws_schedule: person.emp_workpattern_day,
      }
      // Dates are compared as text, which works because year, month and day stand in that order
      // with leading zeros. The first and the last day both count.
      const isHoliday = holidays.some(
        (day) =>
          day.hol_scheme_id === person.emp_holiday_scheme &&
          String(day.hol_datehols) <= date &&
          date <= String(day.hol_datehols_to),
      )
      if (isHoliday) return { ...plan, ws_day_type1: holiday }
      const shift = shiftOn(date, person.emp_workpattern_day)
      // The first pattern decides: without a shift in it the day is off, whatever the second
      // pattern holds.
      if (!shift) return { ...plan, ws_day_type1: dayOff }
      const second = shiftOn(date, person.emp_workpattern_day2)
      return {
        ...plan,
        ws_day_type1: workDay,
        ws_timepattern_regular: shift.wpt_code,
        ws_normal_start1: shift.wpt_start_time_start,
        ws_normal_end1: shift.wpt_start_time_end,
        ws_rest_start: shift.wpt_rest_time_start,
        ws_rest_end: shift.wpt_rest_time_end,
        ...(second && {
          ws_day_type2: workDay,
          ws_timepattern_double: second.wpt_code,
          ws_normal_start2: second.wpt_start_time_start,
          ws_normal_end2: second.wpt_start_time_end,
          ws_rest_start2: second.wpt_rest_time_start,
          ws_rest_end2: second.wpt_rest_time_end,
        }),
      }
    }),
  )
}

/**
 * A week that is not found, or a day with null in it, matches no shift and gives undefined, which
 * the caller reads as no work.
 */
function shiftOn(date: string, week: unknown): Row | undefined {
  const pattern = weeklyPatterns.find(({ wpd_code }) => wpd_code === week)?.[weekdays[new Date(date).getUTCDay()]!]
  return timePatterns.find(({ wpt_code }) => wpt_code === pattern)
}

/** Annual leave of this year and the next; medical leave has no period. */
function budgets(today: string, staff: readonly Row[]): Row[] {
  const year = Number(today.slice(0, 4))
  return staff.flatMap((person) => {
    const budget = (type: string, period: Row = {}): Row => {
      // Service is counted in days up to today, for next year's budget too. Someone who joined
      // today has 0 days, below the first step of 1, and so gets a budget of 0.
      const service = (Date.parse(today) - Date.parse(String(person.emp_datejoined))) / 86_400_000
      const days = entitlementOf(String(person.emp_leavescheme), type, service)
      return {
        budget_emp_no: person.emp_code,
        budget_approval_no: type,
        budget_number: days,
        budget_balance: days,
        ...period,
      }
    }
    return [
      ...[year, year + 1].map((each) =>
        budget('AL', { budget_start_date: `${each}-01-01`, budget_end_date: `${each}-12-31` }),
      ),
      budget('ML'),
    ]
  })
}

/** Plans and leave of the employees, and the department that has the last word on leave. */
export function planRecords(today: string, holidays: readonly Row[]): Records {
  const staff = employees(today)
  return {
    WorkSchedule: schedules(today, staff, holidays),
    ApprovalBudget: budgets(today, staff),
    ApprovalApproverControlMap: [{ apvctrl_no: 1, apvctrlm_order: 2, apvctrlm_by_emp_defines: ['E018', 'E019'] }],
  }
}
