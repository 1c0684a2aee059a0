/*
 * Holds as plain data what distinguishes the listings of requests, and where an approver finds
 * his. RequestListingCtrl takes a row by its member's name and reads it by position: the group
 * leads on to layout and entry route, the last two items to the methods that search and export.
 */
import type { ApprovalRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { entryRoutes, type RequestGroup, requestGroups } from '../../../common/rules/approvalRequests.ts'

/**
 * Ties the names in the rows to the action object, so a misspelt method doesn't compile.
 */
type Method = keyof typeof ApprovalRequest

/** What tells one listing of requests from the others. */
export type RequestListing = readonly [
  title: string,
  group: RequestGroup,
  whose: 'own' | 'approver' | 'report',
  search: Method,
  exportAll: Method,
]

/**
 * Used as the group in the rows and, by way of entryRoutes, for the keys of approverListings. Both
 * tables therefore follow a change of group or route by themselves.
 */
const { leave, changeDate, timeAttendance } = requestGroups

/** The listings by the name of their screen, without "Approval" and "Ctrl". */
export const requestListings: Readonly<Record<string, RequestListing>> = {
  LeaveRequestListing: ['Leave', leave, 'own', 'searchLeave', 'exportLeave'],
  LeaveApproverListing: ['Leave By Approver', leave, 'approver', 'approverSearchLeave', 'approverExportLeave'],
  LeaveReport: ['Leave', leave, 'report', 'searchReportLeave', 'exportReportLeave'],
  ChangeDateRequestListing: ['Change Date', changeDate, 'own', 'searchChangeDate', 'exportChangeDate'],
  ChangeDateApproverListing: [
    'Change Date By Approver',
    changeDate,
    'approver',
    'approverSearchChangeDate',
    'approverExportChangeDate',
  ],
  ChangeDateReport: ['Change Date', changeDate, 'report', 'searchReportChangeDate', 'exportReportChangeDate'],
  TaRequestListing: ['Missed clock', timeAttendance, 'own', 'searchTimeAttendance', 'exportTimeAttendance'],
  TaRequestApproverListing: [
    'Time Attendance By Approver',
    timeAttendance,
    'approver',
    'approverSearchTimeAttendance',
    'approverExportTimeAttendance',
  ],
}

/** Route of the approver's listing, by that of the entry. */
export const approverListings: Readonly<Record<string, string>> = {
  [entryRoutes[leave]]: '/Approval/Transaction/ApproverLeaveListing',
  [entryRoutes[changeDate]]: '/Approval/Transaction/ApproverChangeDateListing',
  [entryRoutes[timeAttendance]]: '/Approval/Transaction/TimeAttendanceApproverRequestListing',
}
