import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'
import { paperNames, papers } from './papers.ts'

export const employeeCategory: Table = {
  entity: 'EmployeeCategory',
  table: 'thp_empcategory',
  prefix: 'cat_',
  key: ['cat_id'],
  columns: {
    cat_id: { type: 'serial', label: 'No.' },
    cat_code: { type: 'code', label: 'Category Code', required: true, quick: true },
    cat_catname: { type: 'text', label: 'Category Name', required: true, quick: true },
    cat_catdesc: { type: 'note', label: 'Category Description', quick: true },
    cat_active: { type: 'flag', initial: 1, quick: true },
    cat_flag: { type: 'flag' },
    cat_status: { type: 'text' },
    cat_miscnote: { type: 'note', label: 'MISC Note' },
    ...papers('cat_'),
    ...userDefined('cat_'),
    cat_sorting: { type: 'integer' },
    ...stamps('cat_'),
  },
  groups: {
    General: ['cat_code', 'cat_catname', 'cat_catdesc', 'cat_miscnote', 'cat_active'],
    Documents: paperNames('cat_'),
    'User Defined': userDefinedNames('cat_'),
    System: ['cat_id', 'cat_sorting', 'cat_status', 'cat_flag', ...stampNames('cat_')],
  },
  list: ['cat_code', 'cat_catname', 'cat_active'],
  display: ['cat_code', 'cat_catname'],
  listers: ['*'],
}
