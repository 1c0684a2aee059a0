import { addDays, todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import { tellOffice } from '../../access/tellOffice.ts'
import { origins } from './settlePlans.ts'

/** Whoever has worked without a plan for longer does so on purpose. */
const daysBack = 60

const isGenerated = sql`ws_pattern = ${origins.generated} and ws_schedule is not null`

/**
 * Tells HR who has begun to work without a plan though his week makes plans: whoever had generated them has left or
 * forgets the next ones, or somebody is new. His rests would be paid, and nobody would miss him. Whose planner goes on
 * by hand may have free days without a plan. After a winter in which the shop was closed, only his own last plans show
 * that his week makes any.
 */
export async function tellWithoutPlans(call: Call): Promise<void> {
  const today = todayIn(call.session.company.timeZone)
  const since = addDays(today, -daysBack)
  const found = await call.db.rows<{ name: string }>(sql`
    select ${employeeName} as name from thp_employee left join lateral (
      select ws_date as last, ${isGenerated} as is_generated, ws_schedule as week from thp_workschedule
      where ws_employee = emp_id and ws_sys_delete_flag = 0 order by ws_date desc limit 1
    ) plan on true
    where emp_active = 1 and emp_sys_delete_flag = 0 and (last is null or is_generated)
      and (emp_workpattern_day = week or emp_workpattern_day in (select ws_schedule from thp_workschedule
        where ws_date >= ${since} and ws_sys_delete_flag = 0 and ${isGenerated}))
      and (select min(time_checkdate) from thp_timesheet where time_empid = emp_id and time_sys_delete_flag = 0
        and time_checkdate > coalesce(last, '-infinity')) between ${since} and ${addDays(today, -1)}
    order by emp_code`)
  await tellOffice(call, {
    type: 'WorkScheduleGenerate',
    record: 0,
    names: found.map(({ name }) => name),
    text: 'Employees who work without a work schedule: {{count}} ({{names}}). Please generate it from the first day that has none: until then their rests are paid, and nobody counts as absent.',
    path: '/HumanResource/Transaction/WorkScheduleGenerate',
  })
}
