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
  const plans = await readPlans(call, [employee], start!, end!)
  const count = plans.filter(({ ws_day_type1 }) => free.has(ws_day_type1)).length
  if (count) demandYes(call, 'takesFreeDays', takesFreeDays, { days, free: count })
}

const takesFreeDays =
  'This leave takes {{days}} days, {{free}} of which are days off or holidays. Enter it all the same?'
