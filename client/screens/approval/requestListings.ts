import type { ApprovalRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { entryRoutes, type RequestGroup } from '../../../common/rules/approvalRequests.ts'

type Method = keyof typeof ApprovalRequest

/** What tells one listing of requests from the others. */
export type RequestListing = readonly [
  title: string,
  group: RequestGroup,
  whose: 'own' | 'approver' | 'report',
  search: Method,
  exportAll: Method,
]

/** The listings by the name of their screen, without "Approval" and "Ctrl". */
export const requestListings: Readonly<Record<string, RequestListing>> = {
  LeaveRequestListing: ['Leave', 1, 'own', 'searchLeave', 'exportLeave'],
  LeaveApproverListing: ['Leave By Approver', 1, 'approver', 'approverSearchLeave', 'approverExportLeave'],
  LeaveReport: ['Leave', 1, 'report', 'searchReportLeave', 'exportReportLeave'],
  ChangeDateRequestListing: ['Change Date', 2, 'own', 'searchChangeDate', 'exportChangeDate'],
  ChangeDateApproverListing: [
    'Change Date By Approver',
    2,
    'approver',
    'approverSearchChangeDate',
    'approverExportChangeDate',
  ],
  ChangeDateReport: ['Change Date', 2, 'report', 'searchReportChangeDate', 'exportReportChangeDate'],
  TaRequestListing: ['Time Attendance', 3, 'own', 'searchTimeAttendance', 'exportTimeAttendance'],
  TaRequestApproverListing: [
    'Time Attendance By Approver',
    3,
    'approver',
    'approverSearchTimeAttendance',
    'approverExportTimeAttendance',
  ],
}

/** Route of the approver's listing, by that of the entry. */
export const approverListings: Readonly<Record<string, string>> = {
  [entryRoutes[1]]: '/Approval/Transaction/ApproverLeaveListing',
  [entryRoutes[2]]: '/Approval/Transaction/ApproverChangeDateListing',
  [entryRoutes[3]]: '/Approval/Transaction/TimeAttendanceApproverRequestListing',
}
