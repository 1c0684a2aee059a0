import { ExtendedApprovalBudget } from './approvalBudget.ts'
import { ApprovalRequest } from './approvalRequest.ts'
import { ExtendedApprovalApproverControl } from './approverControl.ts'

export const approvalResources = {
  ApprovalRequest,
  ExtendedApprovalApproverControl,
  ExtendedApprovalBudget,
}
