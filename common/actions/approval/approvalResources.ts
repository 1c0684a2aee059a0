/*
 * Gathers the approval action groups into one object; shorthand keys mean that renaming an export
 * here renames its key too.
 */
import { ExtendedApprovalBudget } from './approvalBudget.ts'
import { ApprovalRequest } from './approvalRequest.ts'
import { ExtendedApprovalApproverControl } from './approverControl.ts'
import { ExtendedRawTimeSheet, ExtendedTimeAttendance } from './timeAttendanceBoard.ts'

export const approvalResources = {
  ApprovalRequest,
  ExtendedApprovalApproverControl,
  ExtendedApprovalBudget,
  ExtendedRawTimeSheet,
  ExtendedTimeAttendance,
}
