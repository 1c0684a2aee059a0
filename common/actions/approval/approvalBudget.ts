import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export interface GeneratedBudget {
  emp_display_name: string
  approval_display_name: string
  budget_number: number
  budget_used: number
  budget_balance: number
}

/** A budget that had more days so far, as its employee has another scheme by now. */
export interface LoweredBudget extends GeneratedBudget {
  former: number
}

/** A budget that isn't renewed: its days were set by hand, it is switched off, or more are used than are granted now. */
export interface KeptBudget {
  emp_display_name: string
  approval_display_name: string
  budget_number: number
  budget_used: number
  /** 0 when it is switched off. */
  budget_flag: number
  /** What the scheme grants. */
  granted: number
}

/** A budget that stands in the way of a new one, as it reaches into its period. */
export interface OverlappingBudget {
  emp_display_name: string
  approval_display_name: string
  budget_start_date: string
  budget_end_date: string
}

/** What a generation tells beside the budgets that it has set. */
export interface BudgetNotes {
  lowered: LoweredBudget[]
  kept: KeptBudget[]
  overlapping: OverlappingBudget[]
  /** Names of those who were meant and got nothing, as their records lack the leave scheme or the date of joining. */
  incomplete: string[]
  /** Those whom the scheme grants days of a type only later in the period. One from that day on gives them these. */
  beginning: LaterGrant[]
}

export interface LaterGrant {
  name: string
  approval_display_name: string
  /** The first day of work, or that on which a probation has ended. */
  entitled_from: string
}

export const ExtendedApprovalBudget = {
  /**
   * Gives the active employees who fit every list the days that their leave scheme grants for a period. Where only
   * another budget of that leave type overlaps the period, nothing changes, and `overlapping` names it. `kept` names
   * those that stay as HR or leave taken has made them.
   */
  generateAdj: action({
    method: 'PUT',
    path: '/api/ApprovalBudget/Leave/Adjustment/Generate',
    right: { routes: ['/Approval/Master/ApprovalBudgetGenerate'], write: true },
    input: {
      dateFrom: 'date',
      dateTo: 'date',
      approval: 'integers',
      leaveScheme: 'integers?',
      department: 'integers?',
      employee: 'integers?',
    },
    reply: type<DataReply<GeneratedBudget> & BudgetNotes>(),
  }),
}
