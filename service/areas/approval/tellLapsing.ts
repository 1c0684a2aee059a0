import type { ApprovalRequestHeader, Budget } from '../../../common/actions/approval/approvalRequest.ts'
import type { Noticed, Told } from '../../../common/actions/replies.ts'
import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { showDay } from '../../../common/rules/businessDays.ts'
import { type Amount, exact } from '../../../common/rules/decimal.ts'
import type { Call, Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'

type Leave = Pick<ApprovalRequestHeader, 'aprq_emp_request' | 'aprq_start_date'>

/** Days that somebody's leave takes from a later budget, whose entitlement is `later`. */
interface Drawn {
  name: string
  from: string
  days: number
  later: number
}

/**
 * Last year's days are often carried over only once leave was asked for that they could have borne: that keeps drawing on
 * the new year's budget, and they would lapse though their employee was on leave. Tells it when a budget is added or
 * covers more than before.
 */
export async function tellLapsing({ db }: Call, budget: Row, before?: Row): Promise<readonly Told[]> {
  const leave = await db.row<Drawn>(sql`
    select ${employeeName} as name, min(aprq_start_date) as from, used.budget_number as later,
      least(sum(aprq_sum_date_nums), ${budget.budget_balance}::numeric) as days
    from approval_request_header join approval_budget used using (budget_no) join thp_employee on emp_id = aprq_emp_request
    where approval_group = ${requestGroups.leave} and aprq_sys_delete_flag = 0
      and aprq_approval_status <> ${statuses.rejected} and aprq_emp_request = ${budget.budget_emp_no}
      and aprq_approval_no = ${budget.budget_approval_no} and ${isCovered(budget)}
      and ${before ? sql`not ${isCovered(before)}` : sql`true`}
      and coalesce(used.budget_end_date > ${budget.budget_end_date}, true)
    group by emp_id, used.budget_no order by used.budget_end_date limit 1`)
  if (!leave || leave.days <= 0) return []
  return [usesLaterDays(leave, budget)]
}

/** The same for leave that is longer than what is left of a budget that was `passed`, and was granted from a later one. */
export async function tellPassed(
  { db }: Call,
  leave: Leave,
  passed: readonly Budget[],
  used: Budget,
): Promise<Noticed> {
  const lapsing = passed.find(({ budget_balance }) => budget_balance > 0)
  if (!lapsing) return {}
  const worker = await db.row<{ name: string }>(
    sql`select ${employeeName} as name from thp_employee where emp_id = ${leave.aprq_emp_request}`,
  )
  const drawn = { from: leave.aprq_start_date!, days: lapsing.budget_balance, later: used.budget_number }
  return { notice: [usesLaterDays({ ...worker!, ...drawn }, lapsing)] }
}

/** Condition on a leave; never met by a budget without a period, whose days don't lapse. */
const isCovered = ({ budget_start_date: start, budget_end_date: end }: Row): Sql =>
  sql`(aprq_start_date >= ${start}::date and aprq_end_date <= ${end}::date)`

/** Tells both entitlements as they are to be typed, so that nobody has to work them out. */
const usesLaterDays = ({ name, from, days, later }: Drawn, { budget_number, budget_end_date }: Row | Budget): Told => ({
  text: isFromLater,
  values: {
    name,
    from: showDay(from),
    until: showDay(budget_end_date as string),
    less: exact(budget_number as Amount)
      .minus(days)
      .toNumber(),
    more: exact(later).plus(days).toNumber(),
  },
})

const isFromLater =
  'Leave of {{name}} from {{from}} on uses days of a later entitlement. To use up those that end on {{until}} first, change their entitlement to {{less}} and the later one to {{more}}.'
