import type { InputOf } from '../../../common/actions/action.ts'
import type { sentRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import { readLevels } from '../../areas/approval/chains.ts'
import { approveRequest, rejectRequest } from '../../areas/approval/decide.ts'
import { silenceBell } from '../../areas/approval/ringBell.ts'
import { createRequest } from '../../areas/approval/saveRequest.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/** How far a request gets: "passed" is approved by all levels but the last. Any other text is why it is rejected. */
export type Outcome = 'waiting' | 'passed' | 'approved' | (string & {})

/** Lets an employee ask on a day, and his approvers answer in turn. */
export async function playRequest(
  call: Call,
  employee: number,
  day: string,
  sent: InputOf<typeof sentRequest>,
  outcome: Outcome,
): Promise<void> {
  const header = await createRequest(await actAs(call, employee), sent)
  const { aprq_no, approval_group } = header
  const levels = await readLevels(call.db, approval_group, employee)
  const approving = outcome === 'approved' ? levels : outcome === 'passed' ? levels.slice(0, -1) : []
  for (const { approvers } of approving)
    await approveRequest(await actAs(call, approvers[0]!), { aprq_no }, approval_group)
  const isOpen = outcome === 'waiting' || outcome === 'passed'
  if (!isOpen && outcome !== 'approved')
    await rejectRequest(await actAs(call, levels[0]!.approvers[0]!), { aprq_no }, outcome)
  await call.db.run(sql`update approval_request_header set aprq_date = ${day} where aprq_no = ${aprq_no}`)
  await call.db.run(
    sql`update approval_reject set reject_sys_last_mod_date = ${`${day}T06:00Z`} where reject_aprq_no = ${aprq_no}`,
  )
  if (!isOpen && day < addDays(todayIn(call.session.company.timeZone), -7)) await silenceBell(call, header)
}

/** Those without a user of their own ask through the service's. */
async function actAs(call: Call, employeeId: number): Promise<Call> {
  const user = await call.db.row<{ userNo: number }>(
    sql`select user_no as "userNo" from usermst where user_emp_id = ${employeeId}`,
  )
  return { ...call, session: { ...call.session, ...user, employeeId } }
}
