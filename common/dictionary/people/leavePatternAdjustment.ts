import { stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Days of a leave type that a scheme grants within a range of days of service. */
export const leavePatternAdjustment: Table = {
  entity: 'LeavePatternAdjustment',
  title: 'Leave Scheme Pattern',
  table: 'thp_leave_pattern_adjustment',
  prefix: 'lspt_',
  key: ['lspt_id'],
  columns: {
    lspt_id: { type: 'serial', label: 'No.' },
    lshd_id: { type: 'reference', to: 'LeaveScheme', label: 'Leave Scheme', required: true, quick: true, index: true },
    approval_no: { type: 'reference', to: 'Approval', label: 'Leave Type', only: { approval_grp_no: 1 }, required: true, quick: true },
    lspt_adjustment: { type: 'decimal', required: true, quick: true },
    lspt_adj_day_from: { type: 'integer', mayBeEmpty: true, label: 'Service From (Days)', quick: true },
    lspt_adj_day_to: { type: 'integer', mayBeEmpty: true, label: 'Service To (Days)', quick: true },
    ...stamps('lspt_'),
  },
  groups: {
    General: ['lshd_id', 'approval_no', 'lspt_adjustment', 'lspt_adj_day_from', 'lspt_adj_day_to'],
    System: ['lspt_id', ...stampNames('lspt_')],
  },
  list: ['lshd_id', 'approval_no', 'lspt_adjustment', 'lspt_adj_day_from', 'lspt_adj_day_to'],
  search: ['lshd_id', 'approval_no'],
  display: ['lspt_id'],
  order: 'lshd_id',
}
