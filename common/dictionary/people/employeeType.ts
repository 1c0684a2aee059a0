import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'
import { paperNames, papers } from './papers.ts'

export const employeeType: Table = {
  entity: 'EmployeeType',
  table: 'thp_employeetype',
  prefix: 'etype_',
  key: ['etype_id'],
  columns: {
    etype_id: { type: 'serial', label: 'No.' },
    etype_code: { type: 'code', label: 'Employee Type Code', required: true, quick: true },
    etype_name: { type: 'text', label: 'Employee Type Name', required: true, quick: true },
    etype_desc: { type: 'note', label: 'Employee Type Description', quick: true },
    etype_miscnote: { type: 'note', label: 'MISC Note' },
    ...papers('etype_'),
    etype_flag: { type: 'flag', initial: 1, quick: true },
    etype_status: { type: 'text' },
    ...userDefined('etype_'),
    etype_sorting: { type: 'integer' },
    ...stamps('etype_'),
  },
  groups: {
    General: ['etype_code', 'etype_name', 'etype_desc', 'etype_miscnote', 'etype_flag'],
    Documents: paperNames('etype_'),
    'User Defined': userDefinedNames('etype_'),
    System: ['etype_id', 'etype_sorting', 'etype_status', ...stampNames('etype_')],
  },
  list: ['etype_code', 'etype_name', 'etype_flag'],
  listers: ['*'],
}
