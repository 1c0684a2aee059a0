import type { Noticed } from '../../../../common/actions/replies.ts'
import { showDay } from '../../../../common/rules/businessDays.ts'
import { findLeave } from '../../../../common/rules/findLeave.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { someOf } from '../../../core/someOf.ts'
import { sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { employeesOf } from './storedPlans.ts'

/**
 * Names those whose approved leave covers new days off, each with his first and last one. Their planner has left them out
 * for that leave, which counts in reports and in what is paid only where they would have worked.
 */
export async function tellOnLeave(call: Call, plans: readonly Plan[]): Promise<Noticed> {
  const daysOff = plans.filter(({ ws_day_type1 }) => ws_day_type1 === dayTypes.dayOff)
  if (!daysOff.length) return {}
  const dates = daysOff.map(({ ws_date }) => ws_date).sort()
  const leaves = await readApprovedLeave(call, employeesOf(daysOff), dates[0]!, dates.at(-1)!)
  const covered = daysOff.filter((day) => findLeave(leaves, day))
  if (!covered.length) return {}
  const people = await call.db.rows<{ id: number; name: string }>(sql`select emp_id as id, ${employeeName} as name
    from thp_employee where emp_id = any(${employeesOf(covered)}) order by emp_code`)
  const named = people.map(({ id, name }) => {
    const own = covered.flatMap(({ ws_employee, ws_date }) => (ws_employee === id ? ws_date : [])).sort()
    return `${name} ${[...new Set([own[0]!, own.at(-1)!])].map(showDay).join(' - ')}`
  })
  return { notice: [{ text: areOnLeave, values: { names: someOf(named).join(', ') } }] }
}

const areOnLeave =
  'Days off that approved leave covers: {{names}}. Who would have worked needs that shift: only then it counts as leave.'
