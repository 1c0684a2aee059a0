import type { Noticed } from '../../../../common/actions/replies.ts'
import type { Plan } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { keyOf } from './storedPlans.ts'
import { tellApproved } from './tellApproved.ts'
import { tellOnLeave } from './tellOnLeave.ts'

/** What a planner should know of the days that he has stored. `before` are the plans that they had, by `keyOf`. */
export async function tellPlanned(
  call: Call,
  written: readonly Plan[],
  before?: ReadonlyMap<string, Plan>,
): Promise<Noticed> {
  const changed = written.filter((plan) => before?.get(keyOf(plan))?.ws_day_type1 !== plan.ws_day_type1)
  const told = [await tellApproved(call, written, before), await tellOnLeave(call, changed)]
  const notice = told.flatMap((one) => one.notice ?? [])
  return notice.length ? { notice } : {}
}
