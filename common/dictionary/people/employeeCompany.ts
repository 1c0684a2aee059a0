import type { Table } from '../table.ts'

/** The companies of a group as personnel records name them. */
export const employeeCompany: Table = {
  entity: 'EmployeeCompany',
  title: 'Company',
  table: 'thp_company',
  prefix: 'comp_',
  key: ['comp_id'],
  columns: {
    comp_id: { type: 'serial', label: 'No.' },
    comp_name1: { type: 'text', label: 'Company Name 1', required: true, quick: true },
    comp_name2: { type: 'text', label: 'Company Name 2', quick: true },
    enterdate: { type: 'date', label: 'Enter Date', quick: true },
  },
  groups: { General: ['comp_name1', 'comp_name2', 'enterdate'], System: ['comp_id'] },
  list: ['comp_name1', 'comp_name2', 'enterdate'],
  search: ['comp_name1', 'comp_name2'],
  display: ['comp_name1'],
  unique: [['comp_name1']],
  readers: ['*'],
}
