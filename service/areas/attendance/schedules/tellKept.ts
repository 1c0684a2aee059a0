import type { Told } from '../../../../common/actions/replies.ts'
import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes, type Plan, shiftFields } from '../../../../common/rules/plan.ts'
import type { Call, Row } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import { sql } from '../../../database/sql.ts'
import { hasChanged } from './demandOrder.ts'
import { type OwnWeeks, planWeekday, readWeeks } from './readWeeks.ts'
import { isMade, origins } from './settlePlans.ts'

const places = ['emp_deptid', 'emp_branchid', 'emp_workpattern_day', 'emp_workpattern_day2']
const seen = ['ws_day_type1', ...shiftFields.flatMap(({ ranges }) => ranges.regular)]

/**
 * Tells which days ahead somebody who goes elsewhere keeps from his former planner: no generation renews what was set by
 * hand or imported, and he would be missed on them, or paid by hours that aren't his any more.
 */
export async function tellKept(call: Call, employee: Row, former: Row): Promise<readonly Told[]> {
  const { db, session } = call
  // Who works by rosters alone has only these days: no week could take their place.
  if (!employee.emp_workpattern_day) return former.emp_workpattern_day ? tellStanding(call, employee) : []
  if (!places.some((field) => former[field] && employee[field] !== former[field])) return []
  const ahead = await db.rows<Plan>(sql`select * from thp_workschedule
    where ws_employee = ${employee.emp_id} and ws_date > ${todayIn(session.company.timeZone)}
      and ws_day_type1 in (${dayTypes.work}, ${dayTypes.dayOff}) and ws_sys_delete_flag = 0 order by ws_date`)
  const set = ahead.filter((day) => !isMade(day))
  if (!set.length) return []
  const weeks = await readWeeks(db)
  const kept = set.filter((day) =>
    hasChanged(seen, planWeekday(weeks, employee as unknown as OwnWeeks, new Date(day.ws_date).getUTCDay()), day),
  )
  return kept.length
    ? [{ text: areKept, values: { days: someOf(kept.map((day) => showDay(day.ws_date))).join(', ') } }]
    : []
}

const areKept =
  'Days that were planned by hand or imported, and stay as they are: {{days}}. Generating work schedules renews them only where they are deleted first.'

/** A season that ends early, its week taken out: nothing generates such days anew, and he would count as absent on them. */
async function tellStanding({ db, session }: Call, { emp_id }: Row): Promise<readonly Told[]> {
  const { until } = (await db.row<{ until: string | null }>(sql`select max(ws_date) as until from thp_workschedule
    where ws_employee = ${emp_id} and ws_date > ${todayIn(session.company.timeZone)}
      and ws_day_type1 = ${dayTypes.work} and ws_pattern = ${origins.generated} and ws_sys_delete_flag = 0`))!
  return until ? [{ text: areStanding, values: { until: showDay(until) } }] : []
}

const areStanding =
  'Work days that stay planned without a week: until {{until}}. Generating by a week without shifts takes them away.'
