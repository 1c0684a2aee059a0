import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export interface BillRequest {
  req_no: number
  /** What kind of request it is. */
  req_remark: string
  req_desc: string
  /** "REQ" while it waits for a decision. */
  req_status: string
  req_start_datetime: string
  user_login_name: string
}

/** Whoever has full rights on this route decides; with a request's number it shows that one. */
export const approvalRequestList = '/Inventory/Transaction/ApprovalRequestList'
const routes = [approvalRequestList]
const one = { req_no: 'integer' } as const

/** Documents that wait for a manager because they exceed a debtor's limit, or because their type wants it. */
export const ApprovalList = {
  getApprovalList: action({
    method: 'GET',
    path: '/api/BillRequestApproval/GetListing',
    right: { routes },
    reply: type<DataReply<BillRequest>>(),
  }),
  getApproval: action({
    method: 'GET',
    path: '/api/BillRequestApproval/GetList/:req_no',
    right: { routes },
    input: one,
    reply: type<DataReply<BillRequest>>(),
  }),
  checkApprovalStatus: action({
    method: 'GET',
    path: '/api/BillRequestApproval/checkStatus/:req_no',
    right: { routes },
    input: one,
    reply: type<DataReply<{ req_status: string }>>(),
  }),
  updateApproveStatus: action({
    method: 'PUT',
    path: '/api/BillRequestApproval/updateApproveStatus',
    right: { routes, write: true },
    input: one,
  }),
  updateDenyStatus: action({
    method: 'PUT',
    path: '/api/BillRequestApproval/updateDenyStatus',
    right: { routes, write: true },
    input: one,
  }),
}
