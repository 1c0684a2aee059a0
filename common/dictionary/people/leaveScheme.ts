import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

/** What leave a group of employees is entitled to. */
export const leaveScheme: Table = {
  entity: 'LeaveScheme',
  table: 'thp_leave_scheme_header',
  prefix: 'lshd_',
  key: ['lshd_id'],
  columns: {
    lshd_id: { type: 'serial', label: 'No.' },
    lshd_code: { type: 'code', label: 'Leave Scheme Code', required: true, quick: true },
    lshd_name: { type: 'text', label: 'Leave Scheme Name', required: true, quick: true },
    lshd_name2: { type: 'text', label: 'Leave Scheme Name 2', quick: true },
    lshd_note: { type: 'note' },
    lshd_flag: { type: 'flag', initial: 1, quick: true },
    ...userDefined('lshd_'),
    lshd_sorting: { type: 'integer' },
    ...stamps('lshd_'),
  },
  groups: {
    General: ['lshd_code', 'lshd_name', 'lshd_name2', 'lshd_note', 'lshd_flag'],
    'User Defined': userDefinedNames('lshd_'),
    System: ['lshd_id', 'lshd_sorting', ...stampNames('lshd_')],
  },
  list: ['lshd_code', 'lshd_name', 'lshd_flag'],
  search: ['lshd_code', 'lshd_name', 'lshd_flag'],
  readers: ['*'],
}

/** Days a year of one leave type in a scheme, before adjustments by length of service. */
export const leaveSchemeItem: Table = {
  entity: 'LeaveSchemeItem',
  table: 'thp_leave_scheme_detail',
  prefix: 'lsdt_',
  key: ['lsdt_id'],
  columns: {
    lsdt_id: { type: 'serial' },
    lshd_id: { type: 'reference', to: 'LeaveScheme', label: 'Leave Scheme', required: true, keeps: false },
    approval_no: { type: 'reference', to: 'Approval', label: 'Leave Type', only: { approval_grp_no: 1 }, required: true },
    lsdt_days: { type: 'decimal', label: 'Days per Year', required: true },
    ...stamps('lsdt_'),
  },
  display: ['lsdt_id'],
  unique: [['lshd_id', 'approval_no']],
  readers: ['*'],
  writers: 'calls',
}
