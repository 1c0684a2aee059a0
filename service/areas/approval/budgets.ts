import type { Budget } from '../../../common/actions/approval/approvalRequest.ts'
import { approvalBudget } from '../../../common/dictionary/approvals/approvalBudget.ts'
import { earliestEnd, noDate, statuses } from '../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { type Amount, exact } from '../../../common/rules/decimal.ts'
import { AppError, badRequest } from '../../core/appError.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { canList } from '../../entities/rights.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { auditBudget } from './auditBudgets.ts'
import { displayNames } from './displayNames.ts'
import { tellLapsing } from './tellLapsing.ts'

/**
 * An employee's active budgets of a leave type, the earliest end first and those without a period last. The one that the
 * request `asked` draws on counts also once it was switched off.
 */
export const readBudgets = (db: Db, employee: number | null, type: number, where: Sql = raw('true'), asked = 0) =>
  db.rows<Budget>(sql`
    select budget_no, budget_emp_no, budget_approval_no, budget_number, budget_used, budget_balance,
      coalesce(budget_start_date::text, ${noDate}) as budget_start_date,
      coalesce(budget_end_date::text, ${noDate}) as budget_end_date
    from approval_budget budget
    where budget_emp_no = ${employee} and budget_approval_no = ${type}
      and (budget_flag = 1 or budget_no = (select budget_no from approval_request_header where aprq_no = ${asked}))
      and budget_sys_delete_flag = 0 and ${where}
    order by budget.budget_end_date nulls last, budget_no`)

/** Those of the user that offer him days, the next year's among them. */
export function readOpenBudgets({ db, session }: Call, type: number): Promise<Budget[]> {
  const today = todayIn(session.company.timeZone)
  const isOpen = sql`budget_balance > 0 and (budget_end_date is null or budget_end_date >= ${earliestEnd(today)})`
  return readBudgets(db, session.employeeId, type, isOpen)
}

/** True when both dates lie in the budget's period, or it has none. */
export const covers = ({ budget_start_date: from, budget_end_date: to }: Budget, start: string, end: string): boolean =>
  from === noDate || to === noDate || (from <= start && end <= to)

/**
 * Waits for a generation, which holds all budgets. Whoever held one already while he waits would keep it from ending.
 */
export const awaitGeneration = ({ db }: Pick<Call, 'db'>): Promise<unknown> =>
  db.run(sql`lock table approval_budget in row exclusive mode`)

/** However a budget is saved, its balance is the entitlement less the days used. */
export const budgetRule: SavingRule = {
  // Whoever may only pick budgets gets his own: that a colleague has maternity leave is not for him to see.
  within: ({ session }) => (canList(session, approvalBudget) ? undefined : sql`budget_emp_no = ${session.employeeId}`),

  lock: awaitGeneration,
  // An approval may change its days at the same moment.
  isHeld: true,

  async prepare(call, values, before) {
    const { budget_number, budget_used } = { ...before, ...values } as Record<string, Amount>
    if (budget_number === null || budget_number === undefined) return
    const balance = exact(budget_number).minus(exact(budget_used))
    // Who has taken more than he has, since his leaving date was a mistake, can still be changed in all else.
    const isChanged = !before || !exact(budget_number).eq(exact(before.budget_number as Amount))
    if (balance.lt(0) && isChanged) throw badRequest('The entitlement is below the days used.', ['budget_number'])
    if ('budget_number' in values) await demandTotal(call, { ...before, ...values }, before)
    values.budget_balance = balance.toFixed()
  },

  async follow(call, after, before) {
    const { db, session } = call
    const isMoved = (field: string) => after?.[field] !== before![field]
    if (before && ['budget_emp_no', 'budget_approval_no'].some(isMoved)) await demandNoneAsked(db, before.budget_no)
    if (before && after && isMoved('budget_start_date')) await demandNoneBefore(db, after)
    await auditBudget(call, after, before)
    const change = exact(after?.budget_number as Amount).minus(exact(before?.budget_number as Amount))
    if (!after) return
    if (!change.eq(0))
      await db.run(sql`insert into approval_budget_log
          (budget_no, budget_log_change, budget_log_balance, budget_log_sys_add_date, budget_log_sys_add_user)
        values (${after.budget_no}, ${change.toFixed()}, ${after.budget_balance}, now(), ${session.userNo})`)
    return tellLapsing(call, after, before)
  },

  async answer({ db }, budget) {
    const names = await db.row(sql`select ${displayNames} from approval_budget where budget_no = ${budget.budget_no}`)
    Object.assign(budget, names)
  },
}

/**
 * The form opens without the days that somebody has: whoever types those of yesterday's overtime there, to add them, would
 * take all others away. Whoever types what somebody is to have this year as a new entitlement would grant it besides them.
 */
async function demandTotal(call: Call, budget: Row, before?: Row) {
  if (!call.answers) return
  const typed = exact(budget.budget_number as Amount)
  const former = exact(before ? (before.budget_number as Amount) : await readGranted(call.db, budget))
  const isClear = before ? typed.gt(former) : typed.lt(former) || former.eq(0)
  if (isClear) return
  const worker = await call.db.row<{ name: string }>(
    sql`select ${employeeName} as name from thp_employee where emp_id = ${budget.budget_emp_no}`,
  )
  const total = before ? typed : former.plus(typed)
  demandYes(call, 'isTotal', isMeant, { name: worker!.name, former: former.toNumber(), days: total.toNumber() })
}

/** The days that an employee has of a new budget's type in just its period. */
async function readGranted(db: Db, budget: Row): Promise<Amount> {
  const granted = await db.row<{ days: Amount }>(sql`select coalesce(sum(budget_number), 0) as days from approval_budget
    where budget_emp_no = ${budget.budget_emp_no} and budget_approval_no = ${budget.budget_approval_no}
      and budget_start_date is not distinct from ${budget.budget_start_date ?? null}::date
      and budget_end_date is not distinct from ${budget.budget_end_date ?? null}::date
      and budget_flag = 1 and budget_sys_delete_flag = 0`)
  return granted!.days
}

const isMeant = 'Entitlement of {{name}}: {{former}} days so far, {{days}} days in all from now on. Is this right?'

/**
 * Only its budget knows that days were taken: without it they would be granted once more. Leave that gave them back, since
 * its employee leaves, takes them again if that was a mistake, and leave that waits could never be approved.
 */
async function demandNoneAsked(db: Db, number: unknown) {
  const isUsed = await db.row(sql`select from approval_budget where budget_no = ${number} and (budget_used > 0
    or budget_no in (select budget_no from approval_request_header
      where aprq_approval_status <> ${statuses.rejected} and aprq_sys_delete_flag = 0))`)
  if (isUsed) throw new AppError(409, 'in_use', 'Leave was asked for from this budget. Make it inactive instead.')
}

/** Whoever types next year's dates over this year's: what was taken this year would be missing in the next. */
async function demandNoneBefore(db: Db, { budget_no, budget_start_date: start }: Row) {
  const isLeft = await db.row(sql`select from approval_request_header where budget_no = ${budget_no}
    and aprq_approval_status <> ${statuses.rejected} and aprq_sys_delete_flag = 0 and aprq_start_date < ${start}::date`)
  if (isLeft) throw new AppError(409, 'in_use', isTakenBefore, ['budget_start_date'])
}

const isTakenBefore = 'Leave before that day was taken from this entitlement. For another period, please add a new one.'
