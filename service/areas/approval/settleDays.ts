import type { ApprovalRequestHeader } from '../../../common/actions/approval/approvalRequest.ts'
import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { datesBetween } from '../../../common/rules/businessDays.ts'
import { type Employment, hasLeft, isBeforeReturn } from '../../../common/rules/isEmployed.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { tellNewReader } from './tellNewReader.ts'

type Asked = Pick<ApprovalRequestHeader, 'aprq_start_date' | 'aprq_end_date' | 'aprq_sum_date_nums'>

/** The days that an approved leave takes from its budget: none from the requester's leaving on. */
export function countTaken(
  { aprq_start_date: start, aprq_end_date: end, ...leave }: Asked,
  worker: Employment,
): number {
  const gone = datesBetween(start!, end!).filter((date) => hasLeft(worker, date))
  return Math.max(0, Number(leave.aprq_sum_date_nums) - gone.length)
}

/**
 * Brings budgets to what some leaves now take, with a line in the log for each change. That log tells what a leave has
 * taken so far. Conditions name the columns of a request and of its employee.
 */
export async function settleDays(
  { db, session }: Call,
  which: Sql,
  isSettled: (leave: ApprovalRequestHeader & Employment) => boolean = () => false,
): Promise<void> {
  const leaves = await db.rows<ApprovalRequestHeader & Employment & { moved: number }>(sql`
    select request.*, emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined,
      emp_former_return, (select coalesce(sum(budget_log_change), 0) from approval_budget_log log
        where log.budget_no = request.budget_no and log.aprq_no = request.aprq_no) as moved
    from approval_request_header request join thp_employee on emp_id = aprq_emp_request
    where approval_group = ${requestGroups.leave} and budget_no is not null and ${which} order by aprq_no`)
  for (const leave of leaves) {
    if (isSettled(leave)) continue
    const taken = leave.aprq_approval_status === statuses.approved ? countTaken(leave, leave) : 0
    const change = -taken - Number(leave.moved)
    if (!change) continue
    await db.run(sql`with moved as (
        update approval_budget set budget_used = budget_used - ${change}, budget_balance = budget_balance + ${change}
        where budget_no = ${leave.budget_no} returning budget_no, budget_balance)
      insert into approval_budget_log
        (budget_no, aprq_no, budget_log_change, budget_log_balance, budget_log_sys_add_date, budget_log_sys_add_user)
      select budget_no, ${leave.aprq_no}, ${change}, budget_balance, now(), ${session.userNo} from moved`)
  }
}

/** The same after dates of employment have changed. Leave from before somebody's return stays as his leaving left it. */
export const settleLeavers = (call: Call, which: Sql): Promise<void> =>
  settleDays(call, which, (leave) => isBeforeReturn(leave, leave.aprq_end_date!))

const dates = ['emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Approved leave gives back the days from its employee's leaving on, and takes them again if that was a mistake. */
export const leavingRule: SavingRule = {
  async follow(call, after, before) {
    if (!after || !before) return
    const hasChanged = (field: string) => after[field] !== before[field]
    if (dates.some(hasChanged)) await settleLeavers(call, sql`aprq_emp_request = ${after.emp_id}`)
    if (after.emp_parentid && hasChanged('emp_parentid')) return tellNewReader(call, after)
  },
}
