import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

/** The hours of one shift with its rest and overtime. An end before its start lies on the next day. */
export const timePattern: Table = {
  entity: 'TimePattern',
  table: 'thp_workpattern_time',
  prefix: 'wpt_',
  key: ['wpt_id'],
  columns: {
    wpt_id: { type: 'serial', label: 'No.' },
    wpt_code: { type: 'code', label: 'Time Pattern Code', required: true, quick: true },
    wpt_name1: { type: 'text', label: 'Time Pattern Name', required: true, quick: true },
    wpt_name2: { type: 'text', label: 'Time Pattern Name 2' },
    wpt_start_time_start: { type: 'time', label: 'Shift Start', required: true, quick: true },
    wpt_start_time_end: { type: 'time', label: 'Shift End', required: true, quick: true },
    wpt_rest_time_start: { type: 'time', label: 'Rest Start', quick: true },
    wpt_rest_time_end: { type: 'time', label: 'Rest End', quick: true },
    wpt_early_time_start: { type: 'time', label: 'OT Early Start' },
    wpt_early_time_end: { type: 'time', label: 'OT Early End' },
    wpt_ot_time_start: { type: 'time', label: 'OT Start' },
    wpt_ot_time_end: { type: 'time', label: 'OT End' },
    wpt_flag: { type: 'flag', initial: 1, quick: true },
    ...userDefined('wpt_'),
    wpt_sorting: { type: 'integer' },
    ...stamps('wpt_'),
  },
  groups: {
    General: ['wpt_code', 'wpt_name1', 'wpt_name2', 'wpt_start_time_start', 'wpt_start_time_end', 'wpt_rest_time_start', 'wpt_rest_time_end', 'wpt_flag'],
    Overtime: ['wpt_early_time_start', 'wpt_early_time_end', 'wpt_ot_time_start', 'wpt_ot_time_end'],
    'User Defined': userDefinedNames('wpt_'),
    System: ['wpt_id', 'wpt_sorting', ...stampNames('wpt_')],
  },
  list: [
    'wpt_code',
    'wpt_name1',
    'wpt_start_time_start',
    'wpt_start_time_end',
    'wpt_rest_time_start',
    'wpt_rest_time_end',
    'wpt_ot_time_start',
    'wpt_ot_time_end',
    'wpt_flag',
  ],
  search: ['wpt_code', 'wpt_name1', 'wpt_flag'],
  brief: ['wpt_code'],
  readers: ['*'],
}
