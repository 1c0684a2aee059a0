import type { Told } from '../../../common/actions/replies.ts'
import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { showDay } from '../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'

/**
 * Last year's days are often carried over only once leave was asked for that they could have borne: that keeps drawing on
 * the new year's budget, and they would lapse though their employee was on leave. Tells it when a budget is added or
 * covers more than before.
 */
export async function tellLapsing({ db }: Call, budget: Row, before?: Row): Promise<readonly Told[]> {
  const leave = await db.row<{ name: string; from: string; days: number }>(sql`
    select ${employeeName} as name, min(aprq_start_date) as from,
      least(sum(aprq_sum_date_nums), ${budget.budget_balance}::numeric) as days
    from approval_request_header join approval_budget used using (budget_no) join thp_employee on emp_id = aprq_emp_request
    where approval_group = ${requestGroups.leave} and aprq_sys_delete_flag = 0
      and aprq_approval_status <> ${statuses.rejected} and aprq_emp_request = ${budget.budget_emp_no}
      and aprq_approval_no = ${budget.budget_approval_no} and ${isCovered(budget)}
      and ${before ? sql`not ${isCovered(before)}` : sql`true`}
      and coalesce(used.budget_end_date > ${budget.budget_end_date}, true)
    group by emp_id`)
  if (!leave || leave.days <= 0) return []
  const until = showDay(budget.budget_end_date as string)
  return [{ text: usesLaterDays, values: { ...leave, from: showDay(leave.from), until } }]
}

/** Condition on a leave; never met by a budget without a period, whose days don't lapse. */
const isCovered = ({ budget_start_date: start, budget_end_date: end }: Row): Sql =>
  sql`(aprq_start_date >= ${start}::date and aprq_end_date <= ${end}::date)`

const usesLaterDays =
  'Leave of {{name}} from {{from}} on uses days of a later entitlement. To use up those that end on {{until}} first, lower that entitlement by {{days}} and raise the later one by {{days}}.'
