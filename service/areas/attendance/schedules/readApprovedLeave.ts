import type { Leave } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'

/** The approved leave of some employees that touches a period, oldest request first. */
export const readApprovedLeave = ({ db }: Call, employeeIds: readonly number[], from: string, to: string) =>
  db.rows<Leave>(sql`
    select aprq_no, aprq_docno, aprq_approval_no, aprq_date, aprq_emp_request, aprq_emp_approver,
      aprq_add_user, aprq_approve_user, aprq_approval_status, aprq_flag,
      json_build_array(json_build_object(
        'aprdt_objective', aprdt_objective, 'aprdt_start_date', aprdt_start_date, 'aprdt_end_date', aprdt_end_date,
        'aprdt_time_options', aprdt_time_options, 'aprdt_description', aprdt_description,
        'Approval', json_build_object('approval_name1', approval_name1))) as "ApprovalRequestDetails"
    from approval_request_header
    join approval_request_detail on aprdt_aprq_no = aprq_no
    left join approvalmst on approval_no = aprdt_objective
    where aprq_emp_request = any(${employeeIds}) and approval_group = ${requestGroups.leave}
      and aprq_approval_status = ${statuses.approved} and aprq_sys_delete_flag = 0
      and aprdt_start_date <= ${to} and aprdt_end_date >= ${from}
    order by aprq_no`)
