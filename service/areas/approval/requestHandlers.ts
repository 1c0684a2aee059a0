/*
 * Maps each action on approval requests to the function that carries it out, binding the kind of
 * request and the scope of a listing where several actions share one function. Reading a request
 * and its budgets is done here; saving, deciding and listing are handed on. The group is fixed by
 * the action and not taken from what the caller sends, so a request has to be decided through the
 * action of its own kind.
 */
import type { ApprovalRequest, StoredRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { requestGroups } from '../../../common/rules/approvalRequests.ts'
import { notFound } from '../../core/appError.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { readBudgets, readOpenBudgets } from './budgets.ts'
import { approveRequest, cancelChangeDate, cancelLeave, rejectRequest, withdrawRequest } from './decide.ts'
import { exportRequests, searchRequests } from './listRequests.ts'
import { createRequest, grantLeave, updateRequest } from './saveRequest.ts'
import { readStanding } from './standing.ts'

const { leave, changeDate, timeAttendance } = requestGroups

export const requestHandlers: Handlers<typeof ApprovalRequest> = {
  // Collects a request for its page, with what the user may do about it.
  async getRow(call, { aprq_no }) {
    const { db } = call
    // Awaited before the other two queries, which filter by number alone: if it throws for a user
    // without access, neither details nor reasons are read.
    const { header, isOwn, isInTurn, isLevelApproved } = await readStanding(call, aprq_no)
    const [detail, reject] = await Promise.all([
      db.rows(sql`select *, aprdt_transno as seq_number from approval_request_detail where aprdt_aprq_no = ${aprq_no}`),
      db.rows<StoredRequest['reject'][number]>(sql`select reject_message, reject_sys_last_mod_date
        from approval_reject where reject_aprq_no = ${aprq_no} order by reject_no`),
    ])
    // Being the requester is not enough for isSelfApprove: it also has to be the requester's own
    // turn to decide.
    return { header, detail, isCreator: isOwn, isSelfApprove: isOwn && isInTurn, isLevelApproved, reject }
  },

  getBudgets: async (call, { approval_no }) => ({ data: await readOpenBudgets(call, approval_no) }),

  async getBalanceBudget(call, { approval_no }) {
    const budgets = await readOpenBudgets(call, approval_no)
    // The sum starts at 0, so a user without an open budget gets a balance of 0 and no error.
    return { budget_balance: budgets.reduce((sum, { budget_balance }) => sum + budget_balance, 0) }
  },

  async getBudget({ db, session }, { approval_no, budget_no }) {
    // Reads through the budgets of the session's employee, so the number of somebody else's budget
    // ends in the same notFound as an unknown one.
    const [budget] = await readBudgets(db, session.employeeId, approval_no, sql`budget_no = ${budget_no}`)
    if (!budget) throw notFound()
    return budget
  },

  create: createRequest,
  update: updateRequest,
  createByAdmin: grantLeave,
  cancel: (call, { aprq_no }) => withdrawRequest(call, aprq_no),
  // Everything but the message stays together as what the user has seen, including the time of
  // last change if it was sent, by which a stale decision can be refused.
  reject: (call, { reject_message, ...seen }) => rejectRequest(call, seen, reject_message),
  approve: (call, seen) => approveRequest(call, seen, leave),
  approveChangeDate: (call, seen) => approveRequest(call, seen, changeDate),
  // This action sends its request inside appRgHeader, whereas the other two approvals take it from
  // the top level.
  approveTimeAttendanceRequest: (call, { appRgHeader }) => approveRequest(call, appRgHeader, timeAttendance),
  cancelLeaveApprove: cancelLeave,
  cancelBudgetApprove: cancelChangeDate,

  searchLeave: searchRequests(leave, 'own'),
  exportLeave: exportRequests(leave, 'own'),
  approverSearchLeave: searchRequests(leave, 'approver'),
  approverExportLeave: exportRequests(leave, 'approver'),
  searchReportLeave: searchRequests(leave, 'all'),
  exportReportLeave: exportRequests(leave, 'all'),
  searchChangeDate: searchRequests(changeDate, 'own'),
  exportChangeDate: exportRequests(changeDate, 'own'),
  approverSearchChangeDate: searchRequests(changeDate, 'approver'),
  approverExportChangeDate: exportRequests(changeDate, 'approver'),
  searchReportChangeDate: searchRequests(changeDate, 'all'),
  exportReportChangeDate: exportRequests(changeDate, 'all'),
  searchTimeAttendance: searchRequests(timeAttendance, 'own'),
  exportTimeAttendance: exportRequests(timeAttendance, 'own'),
  approverSearchTimeAttendance: searchRequests(timeAttendance, 'approver'),
  approverExportTimeAttendance: exportRequests(timeAttendance, 'approver'),
}
