import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes, patternFields, shiftFields } from '../../../../common/rules/plan.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import type { Call } from '../../../core/call.ts'
import { join, name, names, raw, sql } from '../../../database/sql.ts'
import { isHoliday } from './holidayRule.ts'
import { setAside } from './savePlans.ts'
import { origins } from './settlePlans.ts'

const ofWeekday = raw(`ws_timepattern_regular = (array[wpd_sunday, wpd_monday, wpd_tuesday, wpd_wednesday,
  wpd_thursday, wpd_friday, wpd_saturday])[1 + extract(dow from ws_date)]`)

/** Days before somebody's return, or before he began: plans are set aside there as for who has left. */
const isAway = sql`coalesce(
  ws_date < emp_daterejoined and emp_daterejoined < coalesce(least(emp_dateresigned, emp_dateretired), 'infinity')
  or ws_date < emp_datejoined and not exists (select from thp_timesheet where time_empid = ws_employee
    and time_checkdate <= ws_date and time_sys_delete_flag = 0 and num_nonnulls(${names(checkFields)}) > 0), false)`

/** Tells of the plans of older versions which were made or changed by hand, and why some were taken away. */
export async function mendOlderPlans(call: Call): Promise<void> {
  const { db, updatesSince = null } = call
  // Whoever made a day in a month calendar end at two o'clock left it the rest from one to two.
  await db.run(sql`update thp_workschedule set ws_rest_start = null, ws_rest_end = null
    where ws_pattern = ${origins.byHand} and ws_timepattern_regular is null and ws_date >= ${updatesSince}
      and ws_normal_start1 < ws_rest_start and ws_rest_start < ws_normal_end1 and ws_normal_end1 <= ws_rest_end`)
  await db.run(sql`update thp_workschedule set ws_pattern = ${origins.generated} from thp_workpattern_day
    where wpd_id = ws_schedule and ws_day_type1 = ${dayTypes.leave} and ws_pattern = ${origins.byHand}
      and ws_remark1 is null and (ws_normal_start2 is null or ws_schedule2 is not null)
      and ${ofWeekday}`)

  // A day that was only looked at and saved: nothing in it differs from its pattern. Who works on a holiday is meant to.
  const today = todayIn(call.session.company.timeZone)
  const isAsPattern = patternFields.flatMap(([range, field]) =>
    shiftFields[0].ranges[range].map(
      (time, end) => sql`${name(time)} is not distinct from ${name(`${field}_${end ? 'end' : 'start'}`)}`,
    ),
  )
  await db.run(sql`update thp_workschedule set ws_pattern = ${origins.generated}
    from thp_workpattern_day, thp_workpattern_time, thp_employee
    where wpd_id = ws_schedule and wpt_id = ws_timepattern_regular and emp_id = ws_employee and ${ofWeekday}
      and ws_date > ${today} and ws_day_type1 = ${dayTypes.work} and ws_pattern = ${origins.byHand}
      and ws_location1 is not distinct from emp_branchid and ${join(isAsPattern, ' and ')} and not ${isHoliday}
      and num_nonnulls(ws_normal_start2, ws_remark1, ws_project1, ws_document1, ws_ot_rest_start) = 0`)
  await db.run(sql`update thp_workschedule set ws_pattern = ${origins.leaveByHand}
    where ws_day_type1 = ${dayTypes.leave} and ws_normal_start1 is not null and ws_sys_delete_flag = 0
      and not exists (select from approval_request_header where aprq_emp_request = ws_employee
        and approval_group = ${requestGroups.leave} and aprq_approval_status = ${statuses.approved}
        and ws_date between aprq_start_date and aprq_end_date)`)
  // They didn't tell leaving and being inactive apart, and kept plans away from days that were clocked after all.
  await db.run(sql`update thp_workschedule set ws_sys_delete_flag = ${setAside.inactive} from thp_employee
    where emp_id = ws_employee and ws_sys_delete_flag = ${setAside.left}
      and ws_date < coalesce(least(emp_dateresigned, emp_dateretired), 'infinity') and not ${isAway}`)
}
