import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'
import { paperNames, papers } from './papers.ts'

/** A calendar of holidays that employees follow. */
export const holidayScheme: Table = {
  entity: 'HolidayScheme',
  table: 'thp_holidays_scheme',
  prefix: 'schem_',
  key: ['schem_id'],
  columns: {
    schem_id: { type: 'serial', label: 'No.' },
    schem_code: { type: 'code', label: 'Holiday Scheme Code', required: true, quick: true },
    schem_name: { type: 'text', label: 'Holiday Scheme Name', required: true, quick: true },
    schem_name2: { type: 'text', label: 'Holiday Scheme Name 2', quick: true },
    schem_note: { type: 'note' },
    schem_day_type: { type: 'text' },
    ...papers('schem_'),
    schem_flag: { type: 'flag', initial: 1, quick: true },
    schem_status: { type: 'text' },
    ...userDefined('schem_'),
    schem_sorting: { type: 'integer' },
    ...stamps('schem_'),
  },
  groups: {
    General: ['schem_code', 'schem_name', 'schem_name2', 'schem_day_type', 'schem_note', 'schem_flag'],
    Documents: paperNames('schem_'),
    'User Defined': userDefinedNames('schem_'),
    System: ['schem_id', 'schem_sorting', 'schem_status', ...stampNames('schem_')],
  },
  list: ['schem_code', 'schem_name', 'schem_name2', 'schem_flag'],
  search: ['schem_code', 'schem_name', 'schem_flag'],
  listers: ['*'],
}
