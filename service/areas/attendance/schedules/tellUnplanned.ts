/*
 * Finds the coming days on which an active employee has no plan although others of his week are
 * generated to work, and tells their number with the first and last. The database picks the dates,
 * then `isExpected` drops those on which his employment doesn't ask for him.
 */
import type { Told } from '../../../../common/actions/replies.ts'
import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { type Employment, isExpected } from '../../../../common/rules/isEmployed.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { origins } from './settlePlans.ts'

/**
 * Whoever stays after all, or comes back, was passed over when his colleagues were planned: without a plan his rests would
 * be paid, and nobody would miss him.
 */
export async function tellUnplanned({ db, session }: Call, employee: Row): Promise<readonly Told[]> {
  const { emp_id, emp_active, emp_workpattern_day: week } = employee
  if (!emp_active || !week) return []
  const isOwn = sql`ws_employee = ${emp_id}`
  // His own plans of whatever kind are read along with the others' work days, only so that
  // `having` can drop their dates. If others work Monday to Friday and he has a plan for Monday,
  // Tuesday to Friday remain: four days.
  const days = await db.rows<{ date: string }>(sql`
    select ws_date as date from thp_workschedule join thp_employee on emp_id = ws_employee
    where ws_date > ${todayIn(session.company.timeZone)} and ws_sys_delete_flag = 0 and (${isOwn}
      or emp_workpattern_day = ${week} and ws_pattern = ${origins.generated} and ws_day_type1 = ${dayTypes.work})
    group by ws_date having not bool_or(${isOwn}) order by ws_date`)
  const dates = days.flatMap(({ date }) => (isExpected(employee as unknown as Employment, date) ? [date] : []))
  if (!dates.length) return []
  const values = { count: dates.length, from: showDay(dates[0]!), until: showDay(dates.at(-1)!) }
  return [{ text: isUnplanned, values }]
}

const isUnplanned =
  'Coming days without a work schedule, on which others of the same week have one: {{count}}, from {{from}} until {{until}}.'
