import { stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** The branches that a manager looks after: whose schedules and clocks he sees. */
export const employeeBranchMap: Table = {
  entity: 'EmployeeBranchMap',
  title: 'Manager Branch Mapping',
  table: 'py_companybranch_employee_map',
  prefix: 'bme_',
  key: ['cb_no', 'emp_id'],
  columns: {
    cb_no: { type: 'reference', to: 'EmployeeBranch', label: 'Branch', only: { cb_active: 1 }, required: true, quick: true },
    emp_id: { type: 'reference', to: 'Employee', label: 'Employee', only: { emp_active: 1 }, required: true, quick: true, index: true },
    bme_active: { type: 'flag', initial: 1, quick: true },
    bme_sys_last_add_user: { type: 'reference', to: 'User', label: 'System Last Add User', readOnly: true },
    bme_sys_add_date: { type: 'dateTime', readOnly: true },
    ...stamps('bme_'),
  },
  groups: {
    General: ['cb_no', 'emp_id', 'bme_active'],
    System: ['bme_sys_add_date', ...stampNames('bme_')],
  },
  list: ['cb_no', 'emp_id', 'bme_active', 'bme_sys_last_mod_date', 'bme_sys_last_mod_user'],
  search: ['cb_no', 'emp_id', 'bme_active'],
  display: ['cb_no', 'emp_id'],
}
