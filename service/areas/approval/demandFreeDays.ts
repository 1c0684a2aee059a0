import { datesBetween, daysBetween } from '../../../common/rules/businessDays.ts'
import { dayTypes, type Plan } from '../../../common/rules/plan.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { keepHolidays } from '../attendance/schedules/holidays.ts'
import { type OwnWeeks, planWeekday, readWeeks } from '../attendance/schedules/readWeeks.ts'
import { readPlans } from '../attendance/schedules/storedPlans.ts'
import type { Leave } from './checkLeave.ts'

const free = new Set<unknown>([dayTypes.dayOff, dayTypes.holiday])

/**
 * Asks a planner before somebody's leave takes days off and holidays too. His calendar shows it on work days alone, and no
 * number of days.
 */
export async function demandFreeDays(call: Call, leave: Leave): Promise<void> {
  const { aprq_emp_request: employee, aprq_start_date: start, aprq_end_date: end, aprq_sum_date_nums: days } = leave
  if (!call.answers) return
  const plans = await readPlans(call, [employee], start!, end!)
  const planned = new Set(plans.map(({ ws_date }) => ws_date))
  // People ask for holidays months ahead, before anybody has planned them.
  const open = datesBetween(start!, end!).filter((date) => !planned.has(date))
  const count = countFree([...plans, ...(await draftPlans(call, employee, open))])
  if (count) demandYes(call, 'takesFreeDays', takesFreeDays, { days, free: count })
}

/**
 * Asks an approver before leave takes nothing but days off and holidays. A planner may have left its employee out already,
 * and then it would count neither in reports nor in what is paid.
 */
export async function demandWorkDay(call: Call, leave: Leave): Promise<void> {
  const { aprq_emp_request: employee, aprq_start_date: start, aprq_end_date: end } = leave
  if (!call.answers) return
  const isFree = countFree(await readPlans(call, [employee], start!, end!)) > daysBetween(start!, end!)
  if (isFree) demandYes(call, 'isFree', coversFreeDays, {})
}

const countFree = (plans: readonly Plan[]): number => plans.filter(({ ws_day_type1 }) => free.has(ws_day_type1)).length

/** Somebody's days as his week and his holidays would plan them; without a week, only holidays are known. */
async function draftPlans(call: Call, employee: number, dates: readonly string[]): Promise<Plan[]> {
  const days = dates.map((ws_date): Plan => ({ ws_employee: employee, ws_date }))
  const [weeks, keep] = [await readWeeks(call.db), await keepHolidays(call, days)]
  const worker = (await call.db.row<OwnWeeks>(sql`select emp_branchid, emp_workpattern_day, emp_workpattern_day2
    from thp_employee where emp_id = ${employee}`))!
  const isKnown = weeks.has(worker.emp_workpattern_day)
  return days.map((day) =>
    keep({ ...day, ...(isKnown && planWeekday(weeks, worker, new Date(day.ws_date).getUTCDay())) }),
  )
}

const coversFreeDays = 'All days of this leave are days off or holidays. Approve it all the same?'

const takesFreeDays =
  'This leave takes {{days}} days, {{free}} of which are days off or holidays. Enter it all the same?'
