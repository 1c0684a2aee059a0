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
