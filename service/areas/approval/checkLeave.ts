/*
 * Holds a leave against the employment, the budget, the leave type and the employee's other
 * leaves, and throws at the first objection. Locks are taken before the values they protect are
 * read, so two leaves of one employee can't both be judged by the same remaining balance. The same
 * steps serve the request and its last approval; the moment decides how strict some of them are.
 */
import type { ApprovalRequestHeader } from '../../../common/actions/approval/approvalRequest.ts'
import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { type Employment, hasLeft } from '../../../common/rules/isEmployed.ts'
import { AppError, badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { lockEmployees } from '../attendance/schedules/storedPlans.ts'
import { awaitGeneration, covers, readBudgets } from './budgets.ts'
import { countTaken } from './settleDays.ts'

/** A leave, stored or about to be. */
export type Leave = Pick<
  ApprovalRequestHeader,
  | 'aprq_emp_request'
  | 'aprq_approval_no'
  | 'aprq_start_date'
  | 'aprq_end_date'
  | 'aprq_time_options'
  | 'aprq_sum_date_nums'
  | 'budget_no'
> & { aprq_no?: number }

/**
 * Refuses a leave that its budget doesn't bear, that overlaps another or whose type is no longer in use. At the last
 * approval only leave that is approved stands in its way. The answer holds until the transaction ends.
 */
export async function checkLeave(call: Call, leave: Leave, moment: 'asked' | 'approved'): Promise<void> {
  const { db } = call
  const { aprq_emp_request: employee, aprq_start_date: start, aprq_end_date: end, budget_no } = leave
  await lockEmployees(call, [employee])
  const worker = (await db.row<Employment>(sql`select emp_datejoined, emp_dateresigned, emp_dateretired,
    emp_daterejoined from thp_employee where emp_id = ${employee}`))!
  if (hasLeft(worker, start!)) throw badRequest('The employment ends before this leave begins.', ['aprdt_start_date'])
  await awaitGeneration(call)
  // Leaves drawing on the same budget queue here until the transaction ends. The balance is
  // therefore read only after this line.
  await db.run(sql`select from approval_budget where budget_no = ${budget_no} for update`)
  const isOwn = sql`budget_no = ${budget_no}`
  // The leave's own number goes along, undefined for a new one. An empty result means that this
  // budget isn't open to this employee and type.
  const [budget] = await readBudgets(db, employee, leave.aprq_approval_no, isOwn, leave.aprq_no)
  if (!budget) throw badRequest('This budget can not be used for this leave.', ['budget_no'])
  if (!covers(budget, start!, end!)) throw badRequest('The budget does not cover these dates.', ['budget_no'])
  // What was asked for while its type was in use can still be changed and approved.
  const isInUse =
    moment === 'approved' ||
    (await db.row(sql`select from approvalmst where approval_no = ${leave.aprq_approval_no} and (approval_flag = 1
      or exists (select from approval_request_header
        where aprq_no = ${leave.aprq_no ?? 0} and aprq_approval_no = approval_no))`))
  if (!isInUse) throw badRequest('This leave type is no longer in use.', ['aprdt_objective'])

  const holding = moment === 'asked' ? [statuses.pending, statuses.inProgress, statuses.approved] : [statuses.approved]
  // Both ends are inclusive: a leave that ends on the day another starts overlaps it. Leaves with
  // different time options can share a day, but where either option is null the comparison is null
  // and coalesce counts it as a clash. A new leave excludes number 0 instead of its own.
  const other = await db.row(sql`select from approval_request_header
    where aprq_emp_request = ${employee} and approval_group = ${requestGroups.leave} and aprq_sys_delete_flag = 0
      and aprq_approval_status = any(${holding}) and aprq_no <> ${leave.aprq_no ?? 0}
      and aprq_start_date <= ${end} and aprq_end_date >= ${start}
      and coalesce(aprq_time_options = ${leave.aprq_time_options}, true) limit 1`)
  if (other) throw badRequest('There is another leave on these days.', ['aprdt_start_date', 'aprdt_end_date'])

  // A balance that equals the days taken is enough.
  if (budget.budget_balance >= countTaken(leave, worker)) return
  if (moment === 'asked') throw badRequest('The budget has too few days left.', ['budget_no'])
  // An approver can't correct the leave itself, so he gets a conflict with its own code and no
  // field to mark.
  throw new AppError(409, 'too_few_days', 'The budget has too few days left.')
}
