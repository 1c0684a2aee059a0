/*
 * Generates the stored plans of all employees around a given day, then lays a few fixed exceptions
 * over them. The order matters: each exception is applied to a plan that is read back from the
 * database, so the generated plans have to be there first.
 */
import { addDays, firstOfMonth, mondayBefore } from '../../../common/rules/businessDays.ts'
import { dayTypes, type Plan } from '../../../common/rules/plan.ts'
import { generatePlans } from '../../areas/attendance/schedules/generatePlans.ts'
import { savePlans } from '../../areas/attendance/schedules/savePlans.ts'
import { changePlan } from '../../areas/attendance/schedules/settlePlans.ts'
import { readPlans } from '../../areas/attendance/schedules/storedPlans.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

const hours = (start: string, end: string) => ({
  ws_day_type1: dayTypes.work,
  ws_normal_start1: start,
  ws_normal_end1: end,
})

/** Days changed by hand, counted from the Monday of this week. */
const changes: readonly (readonly [code: string, day: number, change: Partial<Plan>])[] = [
  ['E006', 2, hours('08:00', '17:00')],
  ['E019', 5, { ...hours('09:00', '13:00'), ws_remark1: 'Job fair' }],
  ['E019', 7, { ws_day_type1: dayTypes.dayOff, ws_remark1: 'For the job fair' }],
  ['E023', 3, { ...hours('07:30', '16:30'), ws_ot_early_start: '06:00', ws_ot_early_end: '07:30' }],
  ['E034', -3, { ws_day_type1: dayTypes.dayOff }],
]

/** Plans everyone from 90 days back to the end of next month. */
export async function addPlans(call: Call, today: string): Promise<void> {
  const staff = await call.db.rows<{ emp_id: number; emp_code: string }>(sql`select emp_id, emp_code from thp_employee`)
  const ids = new Map(staff.map(({ emp_code, emp_id }) => [emp_code, emp_id]))
  // The end is the day before the first of the month after next: from 15 May that is 1 July less a
  // day, so 30 June.
  await generatePlans(call, [...ids.values()], addDays(today, -90), addDays(firstOfMonth(today, 2), -1))
  for (const [code, day, change] of changes) {
    // Day 0 is the Monday, so 2 is Wednesday, 7 the Monday after and -3 the Friday before. New
    // entries must stay within the dates generated above, or there is no plan to change.
    const date = addDays(mondayBefore(today), day)
    const [plan] = await readPlans(call, [ids.get(code)!], date, date)
    await savePlans(call, [changePlan(plan!, change)])
  }
}
