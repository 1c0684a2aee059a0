import type { Table } from '../table.ts'
import { headerColumns } from './documentColumns.ts'

const key = ['hd_doc', 'hd_trandate', 'hd_active', 'hd_type2', 'hd_store', 'hd_source', 'hd_salesman']
const amounts = ['hd_amount', 'hd_vat_amt', 'hd_xtax', 'hd_round']

/**
 * What was ordered, sold and bought on each day, so that reports over years needn't read every document. A missing
 * reference counts as 0.
 */
export const documentDay: Table = {
  entity: 'DocumentDay',
  title: 'Documents',
  table: 'document_days',
  prefix: 'hd_',
  key,
  columns: { ...Object.fromEntries([...key, ...amounts].map((name) => [name, headerColumns[name]!])), documents: { type: 'integer' } },
  display: [],
  unique: [],
  writers: 'calls',
  sumsOf: ['ord_header', 'bill_header'],
}
