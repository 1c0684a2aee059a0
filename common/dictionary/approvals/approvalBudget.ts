import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

/** Days of one leave type that an employee may take in a period; without dates always. */
export const approvalBudget: Table = {
  entity: 'ApprovalBudget',
  title: 'Approval Adjustment',
  table: 'approval_budget',
  prefix: 'budget_',
  key: ['budget_no'],
  columns: {
    budget_no: { type: 'serial' },
    budget_approval_no: { type: 'reference', to: 'Approval', only: { approval_grp_no: 1 }, required: true, quick: true },
    budget_emp_no: { type: 'reference', to: 'Employee', only: { emp_active: 1 }, required: true, quick: true },
    budget_start_date: { type: 'date', quick: true },
    budget_end_date: { type: 'date', notBefore: 'budget_start_date', quick: true },
    budget_number: { type: 'decimal', mayBeEmpty: true, label: 'Entitle', required: 'new', quick: true },
    budget_balance: { type: 'decimal', readOnly: true },
    budget_flag: { type: 'flag', initial: 1, quick: true },
    ...userDefined('budget_'),
    ...stamps('budget_'),
    budget_used: { type: 'decimal', initial: 0, readOnly: true },
    /** What generation has granted last. Other days than these were set by hand, and stay. */
    budget_generated: { type: 'decimal', readOnly: true },
  },
  groups: {
    General: ['budget_emp_no', 'budget_approval_no', 'budget_start_date', 'budget_end_date', 'budget_number', 'budget_used', 'budget_balance', 'budget_flag'],
    'User Defined': userDefinedNames('budget_'),
    System: ['budget_no', ...stampNames('budget_')],
  },
  list: ['budget_emp_no', 'budget_approval_no', 'budget_start_date', 'budget_end_date', 'budget_number', 'budget_used', 'budget_balance', 'budget_flag'],
  search: ['budget_emp_no', 'budget_approval_no', 'budget_start_date', 'budget_end_date', 'budget_flag'],
  display: ['budget_no'],
  indexes: [['budget_emp_no', 'budget_approval_no']],
  employee: 'budget_emp_no',
  readers: ['/Approval/Master/ApprovalBudgetGenerate'],
}

/** Each change of a budget: granted, drawn on by a request or given back. */
export const approvalBudgetLog: Table = {
  entity: 'ApprovalBudgetLog',
  table: 'approval_budget_log',
  prefix: 'budget_log_',
  key: ['budget_log_no'],
  columns: {
    budget_log_no: { type: 'serial' },
    budget_no: { type: 'reference', to: 'ApprovalBudget', required: true, index: true },
    aprq_no: { type: 'reference', to: 'ApprovalRequestHeader', label: 'Request' },
    /** Days; negative when a request takes them. */
    budget_log_change: { type: 'decimal', required: true },
    budget_log_balance: { type: 'decimal', required: true },
    budget_log_sys_add_date: { type: 'dateTime', readOnly: true },
    budget_log_sys_add_user: { type: 'reference', to: 'User', readOnly: true },
  },
  display: ['budget_log_no'],
  readers: ['/Approval/Master/ApprovalBudget'],
  writers: 'calls',
}
