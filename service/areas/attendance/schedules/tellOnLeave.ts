import type { Noticed } from '../../../../common/actions/replies.ts'
import { findLeave } from '../../../../common/rules/findLeave.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { nameWithDays } from './nameWithDays.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { employeesOf } from './storedPlans.ts'

/**
 * Names those whose approved leave covers new days off, each with his first and last one. It takes these too, but counts
 * in reports and in what is paid only where they would have worked. Their planner has left them out for that leave, or
 * has copied a week that knows nothing of it, and their days off could lie elsewhere.
 */
export async function tellOnLeave(call: Call, plans: readonly Plan[]): Promise<Noticed> {
  const daysOff = plans.filter(({ ws_day_type1 }) => ws_day_type1 === dayTypes.dayOff)
  if (!daysOff.length) return {}
  const dates = daysOff.map(({ ws_date }) => ws_date).sort()
  const leaves = await readApprovedLeave(call, employeesOf(daysOff), dates[0]!, dates.at(-1)!)
  const covered = daysOff.filter((day) => findLeave(leaves, day))
  if (!covered.length) return {}
  return { notice: [{ text: areOnLeave, values: { names: await nameWithDays(call.db, covered) } }] }
}

const areOnLeave =
  'Days off that approved leave covers, and takes all the same: {{names}}. Who would have worked, or gets other days off, needs a shift there: only then it counts as leave.'
