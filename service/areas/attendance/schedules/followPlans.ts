import type { Call } from '../../../core/call.ts'
import type { Day } from './storedPlans.ts'

/** What follows when the plans of some days were saved or deleted: up to 20,000 days, their employees locked. */
export function followPlans(_call: Call, _days: readonly Day[]): Promise<void> {
  return Promise.resolve()
}
