import { logRoute } from '../system/auditHeaderOf.ts'
import type { Column, Table } from '../table.ts'
import { headerColumns, lineColumns } from './documentColumns.ts'
import { orderDetail, orderHeader } from './orders.ts'

/** Earlier states of a kind of record, as they were before and after each change. The log names them by `id_no`. */
const audit = (entity: string, table: string, prefix: string, of: readonly string[], columns: Readonly<Record<string, Column>>): Table => ({
  entity,
  table,
  prefix,
  key: ['id', 'id_no', 'action', ...of],
  columns: {
    id: { type: 'serial' },
    id_no: { type: 'code', index: true },
    action: { type: 'code' },
    ...Object.fromEntries(Object.entries(columns).map(([name, column]) => [name, { ...column, required: false, index: false, readOnly: true }])),
  },
  display: ['id_no'],
  // Lines of a document stay in their order.
  order: 'id',
  descending: prefix !== 'dt_',
  isLog: true,
  unique: [],
  readers: [logRoute],
  writers: 'calls',
})

const headerKey = ['hd_doc', 'hd_transno', 'hd_type1', 'hd_type2']
const lineKey = ['dt_transno', 'dt_transeqno', 'dt_type1', 'dt_type2']

export const recordAudits = [
  audit('AuditOrderHeader', 'audit_ord_header', 'hd_', headerKey, {
    ...headerColumns,
    hd_userdefine3: orderHeader.columns.hd_userdefine3!,
  }),
  audit('AuditOrderDetail', 'audit_ord_detail', 'dt_', lineKey, orderDetail.columns),
  audit('AuditBillHeader', 'audit_bill_header', 'hd_', headerKey, headerColumns),
  audit('AuditBillDetail', 'audit_bill_detail', 'dt_', lineKey, lineColumns),
  audit('AuditMasterTable', 'audit_master_table', 'am_', ['master_table'], {
    master_table: { type: 'text', label: 'Table' },
    /** The record as JSON. */
    am_record: { type: 'note', size: 1_000_000 },
  }),
]
