import { numbered, stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

const days = ['wpd_monday', 'wpd_tuesday', 'wpd_wednesday', 'wpd_thursday', 'wpd_friday', 'wpd_saturday', 'wpd_sunday']

/** The shift of each weekday; a day without one is off. */
export const weeklyPattern: Table = {
  entity: 'WeeklyPattern',
  table: 'thp_workpattern_day',
  prefix: 'wpd_',
  key: ['wpd_id'],
  columns: {
    wpd_id: { type: 'serial', label: 'No.' },
    wpd_code: { type: 'code', label: 'Weekly Pattern Code', required: true, quick: true },
    wpd_name1: { type: 'text', label: 'Weekly Pattern Name', required: true, quick: true },
    wpd_name2: { type: 'text', label: 'Weekly Pattern Name 2' },
    ...numbered(days, { type: 'reference', to: 'TimePattern', only: { wpt_flag: 1 }, quick: true }),
    wpd_flag: { type: 'flag', initial: 1, quick: true },
    ...userDefined('wpd_'),
    wpd_sorting: { type: 'integer' },
    ...stamps('wpd_'),
  },
  groups: {
    General: ['wpd_code', 'wpd_name1', 'wpd_name2', 'wpd_flag'],
    'Shifts of the Week': days,
    'User Defined': userDefinedNames('wpd_'),
    System: ['wpd_id', 'wpd_sorting', ...stampNames('wpd_')],
  },
  list: ['wpd_code', 'wpd_name1', ...days, 'wpd_flag'],
  search: ['wpd_code', 'wpd_name1', 'wpd_flag'],
  readers: ['*'],
}
