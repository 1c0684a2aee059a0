import type { Told } from '../../../common/actions/replies.ts'
import { statuses } from '../../../common/rules/approvalRequests.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { levels } from './chains.ts'

const opensPapers =
  '{{reader}} can now open the former requests of {{name}}, with reasons and papers such as medical certificates. If that is not meant, please choose another supervisor.'

/**
 * Whoever approves somebody's requests opens his former ones, too. A colleague who is made his supervisor for a week reads
 * what others have decided on: nobody would think of that before it is read. It is told with the first of his people who
 * has such papers: a new head of department gets dozens, one after the other.
 */
export async function tellNewReader({ db }: Call, { emp_id, emp_parentid }: Row): Promise<Told[]> {
  const found = await db.rows<{ reader: string; name: string }>(sql`
    select (select ${employeeName} from thp_employee where emp_id = ${emp_parentid}) as reader, ${employeeName} as name
    from thp_employee where emp_id = ${emp_id} and exists (
      select from approval_request_header request join ${levels} on chain = approval_group and requester = aprq_emp_request
      where aprq_emp_request = ${emp_id} and ${emp_parentid} = any(approvers) and aprq_approval_document is not null
        and aprq_approval_status in (${statuses.approved}, ${statuses.rejected}) and aprq_sys_delete_flag = 0
        and aprq_emp_approver is distinct from ${emp_parentid} and not exists (
          select from approval_approver_control_approved decided
          where decided.aprq_no = request.aprq_no and emp_approved_id = ${emp_parentid}))
      and not exists (
        select from thp_employee other join approval_request_header on aprq_emp_request = other.emp_id
        where other.emp_parentid = ${emp_parentid} and other.emp_id <> ${emp_id} and aprq_approval_document is not null
          and aprq_approval_status in (${statuses.approved}, ${statuses.rejected}) and aprq_sys_delete_flag = 0)`)
  return found.map((values) => ({ text: opensPapers, values: { ...values } }))
}
