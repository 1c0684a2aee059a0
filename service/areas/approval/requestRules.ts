import { requestGroups } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { name, type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { approvedBy } from './chains.ts'

const isOpenToUser = ({ session }: Call): Sql =>
  sql`(aprq_emp_request = ${session.employeeId} or (approval_group, aprq_emp_request) in ${approvedBy(session)})`

/** The kinds of request that the holder of a report lists, whoever asks. Missed clocks have no report of their own. */
const reported = Object.entries({
  '/Reports/Approval/Leave': [requestGroups.leave, requestGroups.timeAttendance],
  '/Reports/Approval/ChangeDate': [requestGroups.changeDate, requestGroups.timeAttendance],
})

const isListedToUser = (call: Call): Sql => {
  const groups = reported.flatMap(([route, kinds]) => (call.session.rights.has(route) ? kinds : []))
  return sql`(approval_group = any(${groups}) or ${isOpenToUser(call)})`
}

const followingHeader = (column: string): SavingRule => ({
  within: (call) => sql`${name(column)} in (select aprq_no from approval_request_header
    where aprq_sys_delete_flag = 0 and ${isOpenToUser(call)})`,
})

/** Its requester and his approvers open a request. Holders of its report only list it, without reason and paper. */
export const requestRules: Readonly<Record<string, SavingRule>> = {
  ApprovalRequestHeader: { within: isOpenToUser, listedWithin: isListedToUser },
  ApprovalRequestDetail: followingHeader('aprdt_aprq_no'),
  ApprovalReject: followingHeader('reject_aprq_no'),
}
