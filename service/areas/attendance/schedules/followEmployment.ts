import { todayIn } from '../../../../common/rules/businessDays.ts'
import type { Plan } from '../../../../common/rules/plan.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import { type Employment, isEmployed } from '../../../../common/rules/isEmployed.ts'
import { removePlans, restorePlans, setAside } from './savePlans.ts'
import { lockEmployees } from './storedPlans.ts'

/**
 * Takes away the plans, from tomorrow on, of days on which some employees no longer work here: nobody misses them then.
 * Those of days on which they work after all, since a date was corrected, come back.
 */
export async function followEmployment(call: Call, employeeIds: readonly number[]): Promise<void> {
  await lockEmployees(call, employeeIds)
  const ahead = await call.db.rows<Plan & Employment & { emp_active: number }>(sql`
    select thp_workschedule.*, emp_active, emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined
    from thp_workschedule join thp_employee on emp_id = ws_employee
    where ws_employee = any(${employeeIds}) and ws_date > ${todayIn(call.session.company.timeZone)}
      and ws_sys_delete_flag in (0, ${setAside})`)
  const choose = (flag: number, isWorking: boolean) =>
    ahead.filter(
      (day) => day.ws_sys_delete_flag === flag && (day.emp_active === 1 && isEmployed(day, day.ws_date)) === isWorking,
    )
  await removePlans(call, choose(0, false), setAside)
  await restorePlans(call, choose(setAside, true))
}

const deciding = ['emp_active', 'emp_datejoined', 'emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Who leaves is no longer planned. */
export const employmentRule: SavingRule = {
  async follow(call, after, before) {
    const hasChanged = (field: string) => (after as Row)[field] !== (before as Row)[field]
    if (after && before && deciding.some(hasChanged)) await followEmployment(call, [after.emp_id as number])
  },
}
