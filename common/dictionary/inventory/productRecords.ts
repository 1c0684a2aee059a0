import { addStamps } from '../columns.ts'
import type { Column, Table } from '../table.ts'

/** A row for each thing that happened to a product. */
const record = (entity: string, table: string, prefix: string, key: string, columns: Record<string, Column>): Table => ({
  entity,
  table,
  prefix,
  key: [key],
  columns: {
    [key]: { type: 'serial' },
    [`${prefix}product_no`]: { type: 'reference', to: 'Product', required: true, index: true },
    ...columns,
    ...addStamps(prefix),
  },
  isLog: true,
  writers: 'calls',
})

export const productRecords = [
  record('ProductCostHistory', 'product_cost_history', 'cost_his_', 'cost_his_id', {
    cost_his_date: { type: 'date', required: true },
    cost_his_cost: { type: 'decimal', required: true },
  }),
  record('ProductLogs', 'product_logs', 'pl_', 'pl_no', { pl_desc: { type: 'text', required: true } }),
  record('ProductRecently', 'product_recently', 'pr_', 'pr_no', {}),
]
