import { approvalResources } from '../../../common/actions/approval/approvalResources.ts'
import { defineArea } from '../defineArea.ts'
import { boardHandlers, rawClockHandlers } from './boardHandlers.ts'
import { budgetRule } from './budgets.ts'
import { chainHandlers } from './chainHandlers.ts'
import { generateBudgets } from './generateBudgets.ts'
import { requestHandlers } from './requestHandlers.ts'
import { leavingRule } from './settleDays.ts'
import { requestRules } from './requestRules.ts'

/** Requests and time sheets on their way through the chains of approvers, and the budgets that leave draws on. */
export const approvalArea = defineArea({
  resources: approvalResources,
  handlers: {
    ApprovalRequest: requestHandlers,
    ExtendedApprovalApproverControl: chainHandlers,
    ExtendedApprovalBudget: { generateAdj: generateBudgets },
    ExtendedRawTimeSheet: rawClockHandlers,
    ExtendedTimeAttendance: boardHandlers,
  },
  rules: {
    ApprovalBudget: budgetRule,
    Employee: leavingRule,
    ...requestRules,
  },
})
