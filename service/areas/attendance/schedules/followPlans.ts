import type { Call } from '../../../core/call.ts'
import { refileDays } from '../clocks/refileDays.ts'
import type { Day } from './storedPlans.ts'

/** What follows when the plans of some days were saved or deleted: up to 20,000 days, their employees locked. */
export async function followPlans(call: Call, days: readonly Day[]): Promise<void> {
  await refileDays(
    call,
    days.map(({ ws_employee, ws_date }) => ({ employee: ws_employee, date: ws_date.slice(0, 10) })),
  )
}
