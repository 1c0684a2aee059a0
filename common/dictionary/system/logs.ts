import type { Table } from '../table.ts'

/** What users have searched for. */
export const searchLog: Table = {
  entity: 'SearchLog',
  table: 'search_log',
  prefix: 'sl_',
  key: ['sl_no'],
  columns: {
    sl_no: { type: 'serial' },
    sl_user_no: { type: 'reference', to: 'User', label: 'User' },
    sl_text: { type: 'text' },
    sl_date: { type: 'dateTime' },
  },
  display: ['sl_text'],
  writers: 'calls',
}

/** The state of a master record before or after a change. */
export const auditMasterTable: Table = {
  entity: 'AuditMasterTable',
  table: 'audit_master_table',
  prefix: 'amt_',
  key: ['id', 'id_no', 'action', 'master_table'],
  columns: {
    id: { type: 'integer', label: 'No' },
    /** Shared by all rows of one change. */
    id_no: { type: 'integer', label: 'Change No' },
    action: { type: 'text' },
    master_table: { type: 'text', label: 'Table' },
    amt_record: { type: 'note' },
  },
  display: ['master_table'],
  writers: 'calls',
}
