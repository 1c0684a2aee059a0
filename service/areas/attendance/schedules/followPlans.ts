import type { Call } from '../../../core/call.ts'
import { auditRefiled } from '../clocks/auditSheet.ts'
import { refileDays } from '../clocks/refileDays.ts'
import type { Day } from './storedPlans.ts'

/** Works out the time sheets anew of days whose plans were saved or deleted. */
export async function followPlans(call: Call, days: readonly Day[]): Promise<void> {
  const refiled = await refileDays(
    call,
    days.map(({ ws_employee, ws_date }) => ({ employee: ws_employee, date: ws_date.slice(0, 10) })),
  )
  await auditRefiled(call, refiled)
}
