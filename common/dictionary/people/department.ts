import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'
import { paperNames, papers } from './papers.ts'

export const department: Table = {
  entity: 'Department',
  table: 'thp_department',
  prefix: 'dept_',
  key: ['dept_id'],
  columns: {
    dept_id: { type: 'serial', label: 'No.' },
    dept_code: { type: 'code', required: true, quick: true },
    dept_managerid: { type: 'reference', to: 'Employee', label: 'Manager', only: { emp_active: 1 }, offers: { emp_employed_flag: 1 }, quick: true },
    dept_deptparentid: { type: 'reference', to: 'Department', label: 'Parent Department', quick: true },
    dept_levelno: { type: 'integer', label: 'System Level' },
    dept_deptname: { type: 'text', label: 'Department Name', required: true, quick: true },
    dept_location: { type: 'text' },
    dept_deptdesc: { type: 'note', label: 'Description' },
    dept_mandaworkdesc: { type: 'note', label: 'Mandatory Work Description' },
    dept_messaging: { type: 'text' },
    ...papers('dept_'),
    dept_active: { type: 'flag', initial: 1, quick: true },
    dept_flag: { type: 'flag' },
    dept_status: { type: 'text' },
    ...userDefined('dept_'),
    dept_sorting: { type: 'integer' },
    ...stamps('dept_'),
  },
  groups: {
    General: ['dept_code', 'dept_deptname', 'dept_managerid', 'dept_deptparentid', 'dept_location', 'dept_active'],
    Description: ['dept_deptdesc', 'dept_mandaworkdesc', 'dept_messaging'],
    Documents: paperNames('dept_'),
    'User Defined': userDefinedNames('dept_'),
    System: ['dept_id', 'dept_levelno', 'dept_sorting', 'dept_status', 'dept_flag', ...stampNames('dept_')],
  },
  list: ['dept_code', 'dept_deptname', 'dept_managerid', 'dept_deptparentid', 'dept_location', 'dept_active'],
  search: ['dept_code', 'dept_deptname', 'dept_managerid', 'dept_active'],
  display: ['dept_code', 'dept_deptname'],
  listers: ['*'],
}
