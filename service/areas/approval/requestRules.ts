import type { Call } from '../../core/call.ts'
import { name, type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { approvedBy } from './chains.ts'
import { reportedGroups } from './standing.ts'

const isOpenToUser = ({ session }: Call): Sql =>
  sql`(approval_group = any(${reportedGroups(session)}) or aprq_emp_request = ${session.employeeId}
    or (approval_group, aprq_emp_request) in ${approvedBy(session)})`

const followingHeader = (column: string): SavingRule => ({
  within: (call) => sql`${name(column)} in (select aprq_no from approval_request_header
    where aprq_sys_delete_flag = 0 and ${isOpenToUser(call)})`,
})

/** The standard actions show a request to its requester, his approvers and holders of its report only. */
export const requestRules: Readonly<Record<string, SavingRule>> = {
  ApprovalRequestHeader: { within: isOpenToUser },
  ApprovalRequestDetail: followingHeader('aprdt_aprq_no'),
  ApprovalReject: followingHeader('reject_aprq_no'),
}
