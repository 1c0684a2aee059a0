import { addDays, todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import { tellOffice } from '../../access/tellOffice.ts'
import { origins } from './settlePlans.ts'

/** Whoever hasn't been planned for longer works without a plan on purpose. */
const daysBack = 60

const isGenerated = sql`ws_pattern = ${origins.generated} and ws_schedule is not null`

/**
 * Tells HR who works without a plan though his week makes plans: whoever had generated them has left or forgets the next
 * ones, or somebody has begun since. His rests would be paid, and nobody would miss him. Whose planner goes on by hand
 * may have free days without a plan.
 */
export async function tellWithoutPlans(call: Call): Promise<void> {
  const today = todayIn(call.session.company.timeZone)
  const since = addDays(today, -daysBack)
  const found = await call.db.rows<{ name: string }>(sql`
    with planned as materialized (
      select ws_employee, max(ws_date) as last, max(ws_date) filter (where ${isGenerated}) as generated,
        array_agg(distinct ws_schedule) filter (where ${isGenerated}) as weeks
      from thp_workschedule where ws_date >= ${since} and ws_sys_delete_flag = 0 group by ws_employee
    )
    select ${employeeName} as name from thp_employee left join planned on ws_employee = emp_id
    where emp_active = 1 and emp_sys_delete_flag = 0 and last is not distinct from generated
      and emp_workpattern_day in (select unnest(weeks) from planned)
      and exists (select from thp_timesheet where time_empid = emp_id and time_sys_delete_flag = 0
        and time_checkdate > coalesce(last, ${since}) and time_checkdate < ${today})
    order by emp_code`)
  await tellOffice(call, {
    type: 'WorkScheduleGenerate',
    record: 0,
    names: found.map(({ name }) => name),
    text: 'Employees who work without a work schedule: {{count}} ({{names}}). Please generate it from the first day that has none: until then their rests are paid, and nobody counts as absent.',
    path: '/HumanResource/Transaction/WorkScheduleGenerate',
  })
}
