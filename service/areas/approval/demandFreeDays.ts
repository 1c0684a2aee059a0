import { daysBetween } from '../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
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
  const count = await countFree(call, employee, start!, end!)
  if (count) demandYes(call, 'takesFreeDays', takesFreeDays, { days, free: count })
}

/**
 * Asks an approver before leave takes nothing but days off and holidays. A planner may have left its employee out already,
 * and then it would count neither in reports nor in what is paid.
 */
export async function demandWorkDay(call: Call, leave: Leave): Promise<void> {
  const { aprq_emp_request: employee, aprq_start_date: start, aprq_end_date: end } = leave
  if (!call.answers) return
  const isFree = (await countFree(call, employee, start!, end!)) > daysBetween(start!, end!)
  if (isFree) demandYes(call, 'isFree', coversFreeDays, {})
}

async function countFree(call: Call, employee: number, start: string, end: string): Promise<number> {
  const plans = await readPlans(call, [employee], start, end)
  return plans.filter(({ ws_day_type1 }) => free.has(ws_day_type1)).length
}

const coversFreeDays = 'All days of this leave are days off or holidays. Approve it all the same?'

const takesFreeDays =
  'This leave takes {{days}} days, {{free}} of which are days off or holidays. Enter it all the same?'
