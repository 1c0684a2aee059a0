import type { Call } from '../../../core/call.ts'
import { followEmployment } from './followEmployment.ts'
import { restorePlans } from './savePlans.ts'
import { lockEmployees, readPlans } from './storedPlans.ts'

/**
 * Makes leave of the work days of a period that approved leave covers, and work days again of those that none covers any
 * more. Called once the request is stored with its new status. A shift that was generated is still renewed beneath its
 * leave, so that cancelled leave gives back the present one. Whoever is inactive already keeps only days of leave.
 */
export async function settleLeave(call: Call, employeeId: number, from: string, to: string): Promise<void> {
  await lockEmployees(call, [employeeId])
  const plans = await readPlans(call, [employeeId], from, to)
  await restorePlans(
    call,
    plans.filter(({ ws_normal_start1 }) => ws_normal_start1),
  )
  await followEmployment(call, [employeeId])
}
