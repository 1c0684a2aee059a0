import type { ApprovalRequestHeader } from '../../../common/actions/approval/approvalRequest.ts'
import { statuses } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { audit } from '../../entities/audit.ts'
import { showDays } from './ringBell.ts'

/**
 * Enters in the audit log when leave was approved or taken back: its days may have been paid otherwise by then, and its
 * requester can delete what was taken back.
 */
export async function auditLeave(call: Call, leave: ApprovalRequestHeader): Promise<void> {
  const employee = await call.db.row<{ name: string }>(sql`
    select concat_ws(' ', emp_code, emp_firstname, emp_lastname) as name from thp_employee
    where emp_id = ${leave.aprq_emp_request}`)
  const days = String(Number(leave.aprq_sum_date_nums))
  const isTaken = leave.aprq_approval_status === statuses.approved
  audit(call, 'ApprovalRequestHeader', 'Modify', [
    {
      key: leave.aprq_no,
      text: [leave.aprq_docno, employee!.name, showDays(leave)].join(' · '),
      fields: [['aprq_sum_date_nums', isTaken ? '0' : days, isTaken ? days : '0']],
    },
  ])
}
