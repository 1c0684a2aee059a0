import type { Table } from '../table.ts'
import { approval, approvalGroup } from './approval.ts'
import { approvalBudget, approvalBudgetLog } from './approvalBudget.ts'
import { approvalReject, approvalRequestDetail, approvalRequestHeader } from './approvalRequest.ts'
import { approvalApproverControl, approvalApproverControlApproved, approvalApproverControlMap } from './approverControl.ts'

export const approvalTables: readonly Table[] = [
  approval,
  approvalApproverControl,
  approvalApproverControlApproved,
  approvalApproverControlMap,
  approvalBudget,
  approvalBudgetLog,
  approvalGroup,
  approvalReject,
  approvalRequestDetail,
  approvalRequestHeader,
]
