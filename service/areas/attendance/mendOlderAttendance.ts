import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { mendSetTimes } from './clocks/mendSetTimes.ts'
import type { EmployeeDay } from './clocks/refileDays.ts'
import { refileInLots } from './clocks/refileUndecided.ts'
import { followEmployment } from './schedules/followEmployment.ts'
import { mendOlderPlans } from './schedules/mendOlderPlans.ts'

/**
 * Mends what older versions stored of hours and plans. They counted overtime that was clocked by itself twice, paid the
 * time before who was called back returned, lost one of two shifts, gave the out of a night to the day after, never
 * filled a time again that was once emptied, took a day under leave for one planned by hand, and went on planning who
 * had left. A decided sheet keeps its hours.
 */
export async function mendOlderAttendance(call: Call): Promise<void> {
  const { db } = call
  await mendOlderPlans(call)
  await mendSetTimes(call)
  const days = await db.rows<EmployeeDay>(sql`select time_empid as employee, time_checkdate as date from thp_timesheet
    left join thp_workschedule on ws_employee = time_empid and ws_date = time_checkdate and ws_sys_delete_flag = 0
    where time_approval_status is null and time_sys_delete_flag = 0
      and (num_nonnulls(time_ot_checkin, time_ot_early_checkin, time_ot_checkin2, time_ot_early_checkin2,
          time_checkin2, time_checkout2, ws_normal_start2) > 0
        or num_nonnulls(time_checkin, time_checkout) < 2
        or exists (select from thp_rawtimesheet where clock_id = time_id offset 3)
        or ws_ot_start1 between ws_normal_start1 and ws_normal_end1)`)
  await refileInLots(call, days)

  const gone = await db.rows<{ emp_id: number }>(sql`select emp_id from thp_employee
    where emp_active = 0 or emp_dateresigned is not null or emp_dateretired is not null
      or emp_id in (select ws_employee from thp_workschedule where ws_sys_delete_flag > 1)`)
  await followEmployment(
    call,
    gone.map(({ emp_id }) => emp_id),
  )
}
