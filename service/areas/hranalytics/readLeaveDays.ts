import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import type { Call } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { plansOf } from './readAttendance.ts'
import { asDay, type Scope } from './scope.ts'

/** Joins an employee's approved leave to him. */
export const withApprovedLeave = raw(`join approval_request_header
    on aprq_emp_request = emp_id and aprq_approval_status = ${statuses.approved} and aprq_sys_delete_flag = 0
  join approval_request_detail on aprdt_aprq_no = aprq_no
  join approvalmst on approval_no = aprdt_objective and approval_group = ${requestGroups.leave}`)

export interface LeaveDay {
  ws_employee: number
  ws_date: string
  aprq_no: number
  approval_name1: string
  /** One half of the day is still to be worked. */
  is_half: boolean
}

/** The plan days of a scope that approved leave has taken, each with its newest request. */
export const readLeaveDays = (call: Call, scope: Scope): Promise<LeaveDay[]> =>
  readAll(
    call.db,
    sql`select ws_employee, ${asDay('ws_date')}, max(aprq_no) as aprq_no,
        (array_agg(approval_name1 order by aprq_no desc))[1] as approval_name1,
        count(*) = 1 and count(aprdt_time_options) = 1 as is_half
      from ${plansOf(scope, withApprovedLeave)}
        and ws_day_type1 = ${dayTypes.leave} and ws_date between aprdt_start_date and aprdt_end_date
      group by emp_code, ws_employee, thp_workschedule.ws_date order by emp_code, thp_workschedule.ws_date`,
  )
