import type { WeekPlan } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { findLeave } from '../../../../common/rules/findLeave.ts'
import type { Call } from '../../../core/call.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { readPeriod } from './periods.ts'
import { readPlans } from './storedPlans.ts'

/** An employee's plans from the first to the last date of `weeks`, each with the leave that covers it. */
export async function readWeekOf(call: Call, employeeId: number, weeks: readonly unknown[]): Promise<WeekPlan[]> {
  const period = readPeriod(weeks)
  const plans = await readPlans(call, [employeeId], ...period)
  const leaves = await readApprovedLeave(call, [employeeId], ...period)
  return plans.map((plan) => ({ ...plan, ApprovalRequestHeader: findLeave(leaves, plan) ?? null }))
}
