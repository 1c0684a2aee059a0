import { showDay } from '../../../common/rules/businessDays.ts'
import type { GeneratedBudget } from '../../../common/actions/approval/approvalBudget.ts'
import { approvalBudget } from '../../../common/dictionary/approvals/approvalBudget.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { audit, changedFields } from '../../entities/audit.ts'
import { displayNames } from './displayNames.ts'

type Names = Pick<GeneratedBudget, 'emp_display_name' | 'approval_display_name'>

/** Enters a budget that somebody has saved in the audit log: whose it is, its days so far and those from now on. */
export async function auditBudget(call: Call, after: Row | undefined, before: Row | undefined): Promise<void> {
  const { budget_no } = (after ?? before) as { budget_no: number }
  const named = await call.db.row<Names>(
    sql`select ${displayNames} from approval_budget where budget_no = ${budget_no}`,
  )
  const days = [before, after].flatMap((budget) => (budget ? [budget.budget_number as number] : []))
  const business = !after ? 'Delete' : before ? 'Modify' : 'Insert'
  const fields = after && before ? changedFields(approvalBudget, others, before, after) : []
  audit(call, approvalBudget.entity, business, [{ key: budget_no, text: describe(named!, days), fields }])
}

const others = Object.keys(approvalBudget.columns).filter(
  (field) => !['budget_number', 'budget_generated', 'budget_balance', 'budget_used'].includes(field),
)

const describe = ({ emp_display_name, approval_display_name }: Names, days: readonly (number | null)[]) =>
  `${emp_display_name} · ${days.map((number) => number ?? '–').join(' → ')} · ${approval_display_name}`

/** A budget that a generation has set; `former` are its days so far, nothing for a new one. */
export type Renewed = GeneratedBudget & { former: number | null }

/**
 * Enters a generation in the audit log as one row. It names everybody who has lost days, and of all others the first
 * few.
 */
export function auditGeneration(call: Call, from: string, to: string, budgets: readonly Renewed[]): void {
  if (!budgets.length) return
  const hasLost = ({ former, budget_number }: Renewed) => former !== null && budget_number < former
  const ordered = [...budgets.filter(hasLost), ...budgets.filter((budget) => !hasLost(budget))]
  const named = ordered.slice(0, Math.max(budgets.filter(hasLost).length, 5))
  const rest = budgets.length - named.length
  const texts = named.map(({ former, ...budget }) =>
    describe(budget, [...new Set([former ?? budget.budget_number, budget.budget_number])]),
  )
  const period = [from, to].map(showDay).join(' – ')
  const text = `${period}: ${texts.join('; ')}${rest ? `; +${rest}` : ''}`
  audit(call, approvalBudget.entity, 'Insert', [{ key: `${from}/${to}`, text }])
}
