import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'
import { paperNames, papers } from './papers.ts'

export const holiday: Table = {
  entity: 'Holiday',
  table: 'thp_holidays',
  prefix: 'hol_',
  key: ['hol_id'],
  columns: {
    hol_id: { type: 'serial', label: 'No.' },
    hol_code: { type: 'code', label: 'Holiday Code', required: true, quick: true },
    hol_name: { type: 'text', label: 'Holiday Name', required: true, quick: true },
    hol_name2: { type: 'text', label: 'Holiday Name 2', quick: true },
    hol_scheme_id: { type: 'reference', to: 'HolidayScheme', label: 'Scheme No.', required: true, quick: true, index: true },
    /** In December those of the coming year are entered. */
    hol_datehols: { type: 'date', needsYear: true, label: 'Date From', required: true, quick: true },
    hol_datehols_to: { type: 'date', notBefore: 'hol_datehols', label: 'Date To', quick: true },
    hol_note: { type: 'note' },
    ...papers('hol_'),
    hol_flag: { type: 'flag', initial: 1, quick: true },
    hol_status: { type: 'text' },
    ...userDefined('hol_'),
    hol_sorting: { type: 'integer' },
    ...stamps('hol_'),
  },
  groups: {
    General: ['hol_code', 'hol_name', 'hol_name2', 'hol_scheme_id', 'hol_datehols', 'hol_datehols_to', 'hol_note', 'hol_flag'],
    Documents: paperNames('hol_'),
    'User Defined': userDefinedNames('hol_'),
    System: ['hol_id', 'hol_sorting', 'hol_status', ...stampNames('hol_')],
  },
  list: ['hol_code', 'hol_name', 'hol_scheme_id', 'hol_datehols', 'hol_datehols_to', 'hol_flag'],
  search: ['hol_code', 'hol_name', 'hol_scheme_id', 'hol_datehols', 'hol_flag'],
  order: 'hol_datehols',
  listers: ['*'],
}
