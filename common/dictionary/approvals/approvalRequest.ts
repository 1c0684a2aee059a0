import { stamps, userDefined } from '../columns.ts'
import type { Table } from '../table.ts'
import { requestScreens } from './screens.ts'

const halves: readonly (readonly [number, string])[] = [
  [1, '1st half'],
  [2, '2nd half'],
]

/** A request for leave, for another day off or for a clock that is missing. */
export const approvalRequestHeader: Table = {
  entity: 'ApprovalRequestHeader',
  table: 'approval_request_header',
  prefix: 'aprq_',
  key: ['aprq_no'],
  columns: {
    aprq_no: { type: 'serial' },
    aprq_docno: { type: 'code', size: 30, label: 'Docno' },
    approval_group: { type: 'reference', to: 'ApprovalGroup', label: 'Approval Group', required: true },
    aprq_approval_no: { type: 'reference', to: 'Approval', label: 'Leave Type', required: true },
    aprq_date: { type: 'date', required: true },
    aprq_start_date: { type: 'date', label: 'Date From' },
    aprq_end_date: { type: 'date', label: 'Date To' },
    aprq_time_options: { type: 'choice', choices: halves, label: 'Half day' },
    aprq_time1: { type: 'time' },
    aprq_time2: { type: 'time' },
    aprq_objective: { type: 'note', unlisted: true },
    aprq_emp_request: { type: 'reference', to: 'Employee', label: 'Applicant', required: true, index: true },
    aprq_emp_approver: { type: 'reference', to: 'Employee', label: 'Approver' },
    aprq_add_user: { type: 'reference', to: 'User', label: 'Created By', readOnly: true },
    aprq_approve_user: { type: 'reference', to: 'User', label: 'Approved By', readOnly: true },
    aprq_approval_status: {
      type: 'choice',
      label: 'Status',
      choices: [
        [0, 'Pending'],
        [3, 'In-Progress'],
        [1, 'Rejected'],
        [2, 'Approved'],
      ],
      initial: 0,
    },
    /** The highest level of the chain that has approved. */
    aprq_approved_level: { type: 'integer', label: 'Level', initial: 0 },
    aprq_sum_date_nums: { type: 'decimal', label: 'Days' },
    aprq_sum_distance: { type: 'decimal', label: 'Distance' },
    aprq_sum_use_budget: { type: 'money', label: 'Price' },
    aprq_sum_disc_per: { type: 'decimal', label: 'Discount %' },
    aprq_sum_disc_num: { type: 'money', label: 'Discount' },
    aprq_sum_disc_net: { type: 'money', label: 'Net Discount' },
    aprq_sum_net_budget: { type: 'money', label: 'Amount' },
    aprq_flag: { type: 'flag', initial: 1 },
    ...userDefined('aprq_'),
    aprq_timesheet_id: { type: 'reference', to: 'TimeSheet', label: 'Time Sheet' },
    aprq_approval_document: { type: 'file', label: 'File', unlisted: true },
    aprq_approval_check_date: { type: 'date', label: 'Clock-In/Out Date' },
    aprq_approval_check_time: { type: 'time', label: 'Clock-In/Out Time' },
    /** The budget that a leave draws on. */
    budget_no: { type: 'reference', to: 'ApprovalBudget', label: 'Budget' },
    ...stamps('aprq_'),
  },
  display: ['aprq_docno'],
  list: ['aprq_docno', 'aprq_date', 'aprq_emp_request', 'aprq_approval_status'],
  // Each holds all that says whom a request has reached, so that listings are counted without reading their rows.
  partialIndexes: [
    ['approval_group', 'aprq_no', 'aprq_approval_status', 'aprq_emp_request'],
    ['approval_group', 'aprq_approval_status', 'aprq_emp_request', 'aprq_no'],
    ['approval_group', 'aprq_emp_request', 'aprq_no', 'aprq_approval_status'],
    ['approval_group', 'aprq_end_date', 'aprq_start_date', 'aprq_no', 'aprq_approval_status', 'aprq_emp_request'],
  ].map((on) => ({ on: [...on, 'aprq_approved_level'], where: { aprq_sys_delete_flag: 0 } })),
  readers: requestScreens,
  writers: 'calls',
}

/** The days of a leave; one row a request. */
export const approvalRequestDetail: Table = {
  entity: 'ApprovalRequestDetail',
  table: 'approval_request_detail',
  prefix: 'aprdt_',
  key: ['aprdt_transno', 'aprdt_aprq_no'],
  columns: {
    aprdt_transno: { type: 'integer', label: 'No' },
    aprdt_aprq_no: { type: 'reference', to: 'ApprovalRequestHeader', label: 'Request', index: true },
    aprdt_objective: { type: 'reference', to: 'Approval', label: 'Leave Type', required: true },
    aprdt_description: { type: 'note', required: true },
    aprdt_start_date: { type: 'date', label: 'Date From', required: true, index: true },
    aprdt_end_date: { type: 'date', label: 'Date To', required: true },
    aprdt_start_time: { type: 'time' },
    aprdt_end_time: { type: 'time' },
    aprdt_time_options: { type: 'choice', choices: halves, label: 'Half day' },
    aprdt_date_nums: { type: 'decimal', label: 'Days' },
    aprdt_distance: { type: 'decimal' },
    aprdt_use_budget: { type: 'money', label: 'Price' },
    aprdt_disc_percent: { type: 'decimal', label: 'Discount %' },
    aprdt_disc_number: { type: 'money', label: 'Discount' },
    aprdt_amount_budget: { type: 'money', label: 'Amount' },
    aprdt_emp_request: { type: 'reference', to: 'Employee', label: 'Applicant' },
  },
  display: ['aprdt_start_date'],
  readers: requestScreens,
  writers: 'calls',
}

/** Why a request was turned down; a request can be rejected more than once. */
export const approvalReject: Table = {
  entity: 'ApprovalReject',
  table: 'approval_reject',
  prefix: 'reject_',
  key: ['reject_no'],
  columns: {
    reject_no: { type: 'serial' },
    reject_aprq_no: { type: 'reference', to: 'ApprovalRequestHeader', label: 'Request', required: true, index: true },
    reject_message: { type: 'note', label: 'Reject Message', required: true },
    ...stamps('reject_'),
  },
  display: ['reject_no'],
  readers: requestScreens,
  writers: 'calls',
}
