import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

/** Work that employees are planned on and that their hours count for. */
export const project: Table = {
  entity: 'Project',
  table: 'thp_project',
  prefix: 'project_',
  key: ['project_id'],
  columns: {
    project_id: { type: 'serial', label: 'No.' },
    project_code: { type: 'code', label: 'Project Code', required: true, quick: true },
    project_name: { type: 'text', label: 'Project Name', required: true, quick: true },
    project_desc: { type: 'note' },
    project_managerid: { type: 'reference', to: 'Employee', label: 'Manager', only: { emp_active: 1 }, offers: { emp_employed_flag: 1 }, quick: true },
    project_start_date: { type: 'date', quick: true },
    project_end_date: { type: 'date', notBefore: 'project_start_date', quick: true },
    project_flag: { type: 'flag', initial: 1, quick: true },
    ...userDefined('project_'),
    project_sorting: { type: 'integer' },
    ...stamps('project_'),
  },
  groups: {
    General: ['project_code', 'project_name', 'project_managerid', 'project_start_date', 'project_end_date', 'project_desc', 'project_flag'],
    'User Defined': userDefinedNames('project_'),
    System: ['project_id', 'project_sorting', ...stampNames('project_')],
  },
  list: ['project_code', 'project_name', 'project_managerid', 'project_start_date', 'project_end_date', 'project_flag'],
  search: ['project_code', 'project_name', 'project_managerid', 'project_flag'],
  readers: ['*'],
}
