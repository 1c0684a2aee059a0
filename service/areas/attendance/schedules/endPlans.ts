/*
 * Removes the plans ahead of employees who have become inactive or are not employed on the planned
 * day. `employmentRule` starts this when a saved record differs in one of the `deciding` fields;
 * today's plan and those before it stay.
 */
import { todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import { type Employment, isEmployed } from './isEmployed.ts'
import { removePlans } from './savePlans.ts'
import { type Day, lockEmployees } from './storedPlans.ts'

/** Deletes the plans, from tomorrow on, of days on which some employees no longer work here: nobody misses them then. */
export async function endPlans(call: Call, employeeIds: readonly number[]): Promise<void> {
  // Locked before the plans are read, so that the list to remove is drawn up under the lock.
  await lockEmployees(call, employeeIds)
  const ahead = await call.db.rows<Day & Employment & { emp_active: number }>(sql`
    select ws_employee, ws_date, emp_active, emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined
    from thp_workschedule join thp_employee on emp_id = ws_employee
    where ws_employee = any(${employeeIds}) and ws_date > ${todayIn(call.session.company.timeZone)}
      and ws_sys_delete_flag = 0`)
  await removePlans(
    call,
    ahead.filter((day) => !day.emp_active || !isEmployed(day, day.ws_date)),
  )
}

const deciding = ['emp_active', 'emp_datejoined', 'emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Who leaves is no longer planned. */
export const employmentRule: SavingRule = {
  async follow(call, after, before) {
    const hasChanged = (field: string) => (after as Row)[field] !== (before as Row)[field]
    // A new or a deleted record has just one of the two sides, and so ends no plans here.
    if (after && before && deciding.some(hasChanged)) await endPlans(call, [after.emp_id as number])
  },
}
