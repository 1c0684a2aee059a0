import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

/** What can be asked for: the leave types (group 1) and the other kinds of request. */
export const approval: Table = {
  entity: 'Approval',
  table: 'approvalmst',
  prefix: 'approval_',
  key: ['approval_no'],
  columns: {
    approval_no: { type: 'serial' },
    approval_code: { type: 'code', required: true, quick: true },
    approval_name1: { type: 'text', required: true, quick: true },
    approval_name2: { type: 'text', quick: true },
    approval_from: { type: 'text' },
    ...userDefined('approval_'),
    approval_flag: { type: 'flag', initial: 1, quick: true },
    ...stamps('approval_'),
    approval_grp_no: { type: 'reference', to: 'ApprovalGroup', required: true, quick: true, index: true },
  },
  groups: {
    General: ['approval_code', 'approval_name1', 'approval_name2', 'approval_grp_no', 'approval_from', 'approval_flag'],
    'User Defined': userDefinedNames('approval_'),
    System: ['approval_no', ...stampNames('approval_')],
  },
  list: ['approval_code', 'approval_name1', 'approval_grp_no', 'approval_flag'],
  search: ['approval_code', 'approval_name1', 'approval_grp_no', 'approval_flag'],
  readers: ['*'],
}

/** 1 leave, 2 change of date, 3 time attendance. */
export const approvalGroup: Table = {
  entity: 'ApprovalGroup',
  table: 'approval_groupmst',
  prefix: 'approval_grp_',
  key: ['approval_grp_no'],
  columns: {
    approval_grp_no: { type: 'serial' },
    approval_grp_code: { type: 'code', required: true },
    approval_grp_name: { type: 'text', required: true },
    /** Number of its newest request. */
    approval_grp_cur_no: { type: 'integer', label: 'Current No', initial: 0, readOnly: true },
    ...stamps('approval_grp_'),
  },
  readers: ['*'],
  writers: 'calls',
}
