import { statuses } from '../../../common/rules/approvalRequests.ts'
import { addDays, showDay, todayIn } from '../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import { checkFields } from '../../../common/rules/sheetPairs.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { names, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import type { Leave } from './checkLeave.ts'

/**
 * Asks about leave from the day on which a night ends to which its employee hasn't come. After midnight that day is today,
 * and such leave would take the next night while the missed one counts as absent.
 */
export async function demandMissedNight(call: Call, leave: Leave): Promise<void> {
  const { aprq_emp_request: employee, aprq_start_date: start } = leave
  if (!call.answers || start! > todayIn(call.session.company.timeZone)) return
  const day = addDays(start!, -1)
  // Where nobody clocks, a night without a clock tells nothing.
  const missed = await call.db.row<{ name: string }>(sql`
    select ${employeeName} as name from thp_workschedule join thp_employee on emp_id = ws_employee
    where ws_employee = ${employee} and ws_date = ${day} and ws_day_type1 = ${dayTypes.work} and ws_sys_delete_flag = 0
      and ws_normal_end1 > '00:00' and ws_normal_end1 < ws_normal_start1
      and exists (select from thp_rawtimesheet where clock_empid = ws_employee)
      and not exists (select from thp_timesheet
        where time_empid = ws_employee and time_checkdate = ws_date and time_sys_delete_flag = 0
          and coalesce(${names(checkFields)}) is not null)
      and not exists (select from approval_request_header
        where aprq_emp_request = ws_employee and aprq_approval_status = any(${[statuses.pending, statuses.inProgress]})
          and ws_date between aprq_start_date and aprq_end_date and aprq_sys_delete_flag = 0)`)
  if (!missed) return
  demandYes(call, 'isLaterNight', startsLater, { name: missed.name, night: showDay(day), start: showDay(start!) })
}

const startsLater = '{{name}} has not clocked in for the night of {{night}}. Does this leave begin only on {{start}}?'
