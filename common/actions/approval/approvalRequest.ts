import { entryRoutes, type RequestGroup, requestGroups } from '../../rules/approvalRequests.ts'
import { action, type } from '../action.ts'
import type { DataReply, Noticed, SearchReply } from '../replies.ts'

type Row = Record<string, unknown>

/** The fields of a request's header that the business reads. */
export type ApprovalRequestHeader = {
  aprq_no: number
  aprq_docno: string
  approval_group: RequestGroup
  aprq_approval_no: number
  aprq_emp_request: number
  aprq_approval_status: number
  /** The highest level that has approved; 0 before the first. */
  aprq_approved_level: number
  /** Dates, half and days of a change of date; those of a leave stand here and in its row. */
  aprq_start_date: string | null
  aprq_end_date: string | null
  aprq_time_options: number | null
  aprq_sum_date_nums: number | null
  aprq_approval_check_date: string | null
  aprq_approval_check_time: string | null
  budget_no: number | null
  aprq_sys_last_mod_date: string | null
  aprq_sys_delete_flag: number
}

export interface StoredRequest {
  header: ApprovalRequestHeader
  /** The one row of a leave; empty for the other kinds. */
  detail: Row[]
  /** The request is the user's own. */
  isCreator: boolean
  /** It is his own, and his turn to approve it. */
  isSelfApprove: boolean
  /** A level of his has approved, and it isn't his turn again. */
  isLevelApproved: boolean
  reject: { reject_message: string; reject_sys_last_mod_date: string }[]
}

export interface Budget {
  budget_no: number
  /** Both are "0000-00-00" without a period. */
  budget_start_date: string
  budget_end_date: string
  budget_number: number
  budget_balance: number
}

const entries = Object.values(entryRoutes)
const leave = { routes: [entryRoutes[requestGroups.leave]] }
const one = { aprq_no: 'integer' } as const
/** A request, and when the form of it that its approver has read was saved. Without that, he decides on whatever is stored. */
export interface SeenRequest {
  aprq_no: number
  aprq_sys_last_mod_date?: string | null
}
const seen = { ...one, aprq_sys_last_mod_date: 'text?' } as const
const result = type<{ result: boolean }>()

const leaveFields = {
  aprdt_objective: 'integer',
  aprdt_start_date: 'date',
  aprdt_end_date: 'date',
  aprdt_time_options: 'integer?',
  aprdt_description: 'text?',
} as const

/** What of a sent request counts; number, requester, date, status and days are the service's own. */
export const sentRequest = {
  appRgHeader: {
    aprq_no: 'integer?',
    approval_group: 'integer',
    aprq_start_date: 'date?',
    aprq_end_date: 'date?',
    aprq_time_options: 'integer?',
    aprq_objective: 'text?',
    aprq_approval_check_date: 'date?',
    aprq_approval_check_time: 'time?',
    aprq_approval_document: 'exact?',
    budget_no: 'integer?',
  },
  appRqDetail: [leaveFields],
} as const

/** What the listings search, page and sort by. */
export const requestSearch = {
  aprq_docno: 'text?',
  aprq_emp_request: 'integer?',
  aprq_approval_no: 'integer?',
  aprq_approval_status: 'integer?',
  aprq_start_date: 'date?',
  aprq_end_date: 'date?',
  aprdt_start_date: 'date?',
  aprdt_end_date: 'date?',
  aprq_approval_check_time: 'time?',
  limit: 'integer?',
  offset: 'integer?',
  orderColumn: 'text?',
  orderDirection: 'text?',
  attributes: 'texts?',
} as const

/** The search of a listing's screen and its export. */
function listing(path: string, route: string) {
  const shared = { method: 'POST', right: { routes: [route] }, input: requestSearch } as const
  return {
    search: action({ ...shared, path: `/api/ApprovalRequest/${path}`, reply: type<SearchReply>() }),
    export: action({ ...shared, path: `/api/ApprovalRequest/${path}/Export`, reply: type<DataReply<Row>>() }),
  }
}

const ownLeave = listing('Leave', '/Approval/Transaction/LeaveListing')
const leaveToApprove = listing('Approver/Leave', '/Approval/Transaction/ApproverLeaveListing')
const leaveReport = listing('Report/Leave', '/Reports/Approval/Leave')
const ownChanges = listing('ChangeDate', '/Approval/Transaction/ChangeDateListing')
const changesToApprove = listing('Approver/ChangeDate', '/Approval/Transaction/ApproverChangeDateListing')
const changeReport = listing('Report/ChangeDate', '/Reports/Approval/ChangeDate')
const ownClocks = listing('TimeAttendance', '/Approval/Transaction/TimeAttendanceRequestListing')
const clocksToApprove = listing('Approver/TimeAttendance', '/Approval/Transaction/TimeAttendanceApproverRequestListing')

/** Requests for leave, for a change of date and for a missed clock. */
export const ApprovalRequest = {
  getRow: action({
    method: 'GET',
    path: '/api/ApprovalRequest/:aprq_no',
    right: { routes: entries },
    input: one,
    reply: type<StoredRequest>(),
  }),
  /** The days left in all of the user's budgets of a leave type. */
  getBalanceBudget: action({
    method: 'GET',
    path: '/api/ApprovalRequest/GetBalanceBudget',
    right: leave,
    input: { approval_no: 'integer' },
    reply: type<{ budget_balance: number }>(),
  }),
  getBudget: action({
    method: 'GET',
    path: '/api/ApprovalRequest/GetBudget',
    right: leave,
    input: { approval_no: 'integer', budget_no: 'integer' },
    reply: type<Budget>(),
  }),
  /** The user's budgets of a leave type that he can still draw on, the earliest end first. */
  getBudgets: action({
    method: 'GET',
    path: '/api/ApprovalRequest/GetBudgets',
    right: leave,
    input: { approval_no: 'integer' },
    reply: type<DataReply<Budget>>(),
  }),
  create: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/',
    writes: ['ApprovalRequestHeader', 'ApprovalRequestDetail'],
    right: { routes: entries, write: true },
    input: sentRequest,
    reply: type<ApprovalRequestHeader>(),
  }),
  /** A planner enters someone's leave, which is approved at once. `data` answers that employee's plans of `weeks`. */
  createByAdmin: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/Approver/Create',
    writes: ['ApprovalRequestHeader', 'ApprovalRequestDetail'],
    right: {
      routes: [
        '/HumanResource/Transaction/FlexibleWorkScheduleCalendar',
        '/HumanResource/Transaction/FlexibleWorkScheduleCalendarByBranch',
      ],
      write: true,
    },
    input: { data: { aprq_emp_request: 'integer', ...leaveFields }, weeks: ['date'] },
    reply: type<Noticed & { status: boolean; message?: string; data?: object[] }>(),
  }),
  /** For the requester, until a level has approved. */
  update: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/update',
    right: { routes: entries, write: true },
    input: sentRequest,
    reply: type<ApprovalRequestHeader>(),
  }),
  searchLeave: ownLeave.search,
  exportLeave: ownLeave.export,
  approverSearchLeave: leaveToApprove.search,
  approverExportLeave: leaveToApprove.export,
  searchReportLeave: leaveReport.search,
  exportReportLeave: leaveReport.export,
  searchChangeDate: ownChanges.search,
  exportChangeDate: ownChanges.export,
  approverSearchChangeDate: changesToApprove.search,
  approverExportChangeDate: changesToApprove.export,
  searchReportChangeDate: changeReport.search,
  exportReportChangeDate: changeReport.export,
  searchTimeAttendance: ownClocks.search,
  exportTimeAttendance: ownClocks.export,
  approverSearchTimeAttendance: clocksToApprove.search,
  approverExportTimeAttendance: clocksToApprove.export,
  /** The requester deletes a request that still waits. */
  cancel: action({
    method: 'DELETE',
    path: '/api/ApprovalRequestHeader/:aprq_no',
    right: { routes: entries, write: true },
    input: one,
  }),
  reject: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/Reject',
    right: { routes: entries, write: true },
    input: { ...seen, reject_message: 'text?' },
    reply: result,
  }),
  approve: action({
    method: 'GET',
    path: '/api/ApprovalRequest/Approval/:aprq_no',
    right: { ...leave, write: true },
    input: seen,
    reply: result,
  }),
  approveChangeDate: action({
    method: 'GET',
    path: '/api/ApprovalRequest/Approve/ChangeDate/:aprq_no',
    right: { routes: [entryRoutes[requestGroups.changeDate]], write: true },
    input: seen,
    reply: result,
  }),
  /** The last approval files the missed clock. */
  approveTimeAttendanceRequest: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/Approve/TimeAttendance',
    right: { routes: [entryRoutes[requestGroups.timeAttendance]], write: true },
    input: { appRgHeader: seen },
    reply: result,
  }),
  /** An approver takes the decision on a leave back: it waits again, and its days return. */
  cancelLeaveApprove: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/CancelLeaveApprove',
    right: { ...leave, write: true },
    input: seen,
    reply: result,
  }),
  /** An approver deletes a change of date that is decided for him. */
  cancelBudgetApprove: action({
    method: 'PUT',
    path: '/api/ApprovalRequest/CancelBudgetApprove',
    right: { routes: [entryRoutes[requestGroups.changeDate]], write: true },
    input: seen,
    reply: result,
  }),
}
