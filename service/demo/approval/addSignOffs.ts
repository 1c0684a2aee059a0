import { requestGroups } from '../../../common/rules/approvalRequests.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { type Outcome, playRequest } from './playRequest.ts'

const missedClocks: readonly (readonly [code: string, daysAgo: number, reason: string, outcome: Outcome])[] = [
  ['E007', 70, 'Went home from a customer', 'approved'],
  ['E025', 62, 'Back late from a delivery', 'approved'],
  ['E014', 55, 'Forgot to clock out', 'approved'],
  ['E034', 46, 'The station was off', 'approved'],
  ['E012', 39, 'Forgot to clock out', 'You left at noon that day.'],
  ['E020', 33, 'My phone was empty', 'approved'],
  ['E022', 27, 'Forgot to clock out', 'approved'],
  ['E026', 20, 'Back late from a delivery', 'approved'],
  ['E038', 15, 'Forgot to clock out', 'Please give the time at which you really left.'],
  ['E010', 9, 'At the trade fair', 'approved'],
  ['E016', 6, 'Forgot to clock out', 'passed'],
  ['E024', 5, 'The station was off', 'waiting'],
  ['E032', 4, 'Locked up and forgot', 'waiting'],
  ['E009', 3, 'Went home from a customer', 'waiting'],
  ['E003', 2, 'Left with the visitors', 'waiting'],
  ['E006', 2, 'My phone was empty', 'passed'],
]

/** Requests for missed clocks, and the decisions on all time sheets but some of the latest. */
export async function addSignOffs(call: Call, today: string): Promise<void> {
  for (const line of missedClocks) await addMissedClock(call, today, line)
  // The latest of each of the director's people, and those of a dozen others, the incomplete first.
  await call.db.run(sql`with latest as (
      select distinct on (time_empid) time_id, time_checkout, emp_code,
        emp_parentid = (select emp_id from thp_employee where emp_code = 'E001') as is_directors
      from thp_timesheet join thp_employee on emp_id = time_empid
      where time_checkdate < ${today} and emp_parentid is not null order by time_empid, time_checkdate desc
    ), waiting as (
      select time_id from latest order by is_directors desc, time_checkout is null desc, emp_code limit 20
    )
    update thp_timesheet set time_approval_status = case when time_checkin is null then 2 else 1 end
    where time_checkdate < ${today} and time_id not in (select time_id from waiting)`)
}

/** Asks for the end of a work day, if possible of one that lacks it. */
async function addMissedClock(call: Call, today: string, [code, daysAgo, reason, outcome]: (typeof missedClocks)[0]) {
  const latest = addDays(today, -daysAgo)
  const day = await call.db.row<{ employee: number; date: string; time: string }>(sql`
    select emp_id as employee, ws_date as date, ws_normal_end1 as time
    from thp_employee join thp_workschedule on ws_employee = emp_id
    left join thp_timesheet on time_empid = emp_id and time_checkdate = ws_date
    where emp_code = ${code} and ws_day_type1 = 93 and ws_date between ${addDays(latest, -10)} and ${latest}
      -- A thinned-out past has days without any clock, which are to stay so.
      and (time_id is not null or ${outcome !== 'approved'})
    order by time_id is not null and time_checkout is null desc, ws_date desc limit 1`)
  if (!day) return
  const clock = { aprq_approval_check_date: day.date, aprq_approval_check_time: day.time, aprq_objective: reason }
  const appRgHeader = { approval_group: requestGroups.timeAttendance, ...clock }
  await playRequest(call, day.employee, addDays(day.date, 1), { appRgHeader, appRqDetail: [] }, outcome)
}
