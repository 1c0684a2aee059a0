import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

const readers = ['/Approval/Master/ApproverManagement', '/Approval/Master/ApproverManagementListing']

/** The chain of approvers for one kind of request. */
export const approvalApproverControl: Table = {
  entity: 'ApprovalApproverControl',
  title: 'Approver Management',
  table: 'approval_approver_control',
  prefix: 'apvctrl_',
  key: ['apvctrl_no'],
  columns: {
    apvctrl_no: { type: 'serial' },
    approval_grp_no: { type: 'reference', to: 'ApprovalGroup', label: 'Approval Group', required: true },
    apvctrl_active: { type: 'flag', initial: 1 },
    ...stamps('apvctrl_'),
  },
  list: ['approval_grp_no', 'apvctrl_active', 'apvctrl_sys_last_mod_date', 'apvctrl_sys_last_mod_user'],
  search: ['approval_grp_no'],
  display: ['approval_grp_no'],
  unique: [['approval_grp_no']],
  readers,
  writers: 'calls',
}

/** One level of a chain: any of its approvers decides. */
export const approvalApproverControlMap: Table = {
  entity: 'ApprovalApproverControlMap',
  table: 'approval_approver_control_map',
  prefix: 'apvctrlm_',
  key: ['apvctrl_no', 'apvctrlm_order'],
  columns: {
    apvctrl_no: { type: 'reference', to: 'ApprovalApproverControl', label: 'Approver Chain' },
    apvctrlm_order: { type: 'integer', label: 'Level' },
    /** The requester's supervisor approves; else those named. */
    apvctrlm_by_parent: { type: 'flag', label: 'By Supervisor' },
    apvctrlm_by_emp_defines: { type: 'references', to: 'Employee', label: 'By Employees' },
  },
  display: ['apvctrlm_order'],
  readers,
  writers: 'calls',
}

/** Who has approved which level of a request. */
export const approvalApproverControlApproved: Table = {
  entity: 'ApprovalApproverControlApproved',
  table: 'approval_approver_control_approved',
  prefix: 'apv_',
  key: ['aprq_no', 'emp_approved_id', 'apv_approved_order'],
  columns: {
    aprq_no: { type: 'reference', to: 'ApprovalRequestHeader', label: 'Request' },
    emp_approved_id: { type: 'reference', to: 'Employee', label: 'Approver' },
    apv_approved_order: { type: 'integer', label: 'Level' },
    apv_sys_add_date: { type: 'dateTime', readOnly: true },
  },
  display: ['apv_approved_order'],
  writers: 'calls',
}
