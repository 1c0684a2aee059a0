import { showDay } from '../../../common/rules/businessDays.ts'
import type { ApprovalRequestHeader } from '../../../common/actions/approval/approvalRequest.ts'
import { entryRoutes } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { type Notification, notifyUsers, requestTypes, withdrawNotifications } from '../notifications/notifyUsers.ts'
import { readUsers } from './chains.ts'

/**
 * Tells employees where a request stands now; what was said of it before no longer holds. While it waits, its requester
 * keeps what he was told.
 */
export async function ringBell(
  call: Call,
  request: ApprovalRequestHeader,
  employees: readonly number[],
  status: Notification['status'],
): Promise<void> {
  const { aprq_no, approval_group } = request
  const isTakenBack = status === 'Taken back by'
  const [users, named] = await Promise.all([
    readUsers(call.db, employees),
    call.db.row<{ name: string }>(sql`select ${employeeName} as name
      from thp_employee where emp_id = ${isTakenBack ? call.session.employeeId : request.aprq_emp_request}`),
    silenceBell(call, request, status === 'Pending' ? status : undefined),
  ])
  await notifyUsers(
    call,
    // Whoever has just decided is told only if it is his turn again.
    users.filter((user) => status === 'Pending' || user !== call.session.userNo),
    {
      type: requestTypes[approval_group],
      record: aprq_no,
      // Whoever took it back stands first, where the status ends.
      text: [
        ...(isTakenBack ? [named!.name, request.aprq_docno] : [request.aprq_docno, named!.name]),
        showDays(request),
      ].join(' · '),
      status,
      path: request.aprq_sys_delete_flag ? undefined : `${entryRoutes[approval_group]}/${aprq_no}`,
    },
  )
}

/** The days that a request is for, such as "10/01/2044 – 12/01/2044". */
export function showDays(request: ApprovalRequestHeader): string {
  const dates = new Set([request.aprq_start_date, request.aprq_end_date, request.aprq_approval_check_date])
  return [...dates].flatMap((date) => (date ? showDay(date) : [])).join(' – ')
}

/** Takes back what the bell says of a request, or only what it says with one status. */
export const silenceBell = (
  call: Call,
  { approval_group, aprq_no }: ApprovalRequestHeader,
  status?: Notification['status'],
): Promise<void> => withdrawNotifications(call, requestTypes[approval_group], aprq_no, status)
