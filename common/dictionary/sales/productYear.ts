import type { Table } from '../table.ts'
import { lineColumns } from './documentColumns.ts'

/** What was sold and bought of each product in each year, so that a year's top sellers needn't read every line. */
export const productYear: Table = {
  entity: 'ProductYear',
  title: 'Documents',
  table: 'product_years',
  prefix: 'dt_',
  key: ['dt_year', 'dt_type1', 'dt_active', 'dt_prdcode'],
  columns: {
    dt_year: { type: 'integer' },
    dt_type1: lineColumns.dt_type1!,
    dt_active: lineColumns.dt_active!,
    dt_prdcode: lineColumns.dt_prdcode!,
    /** Without what came back on a bill. */
    dt_sold: { type: 'decimal', label: 'Qty' },
    /** Before tax. */
    dt_nett: { type: 'money', label: 'Amount' },
    documents: { type: 'integer' },
  },
  display: [],
  unique: [],
  writers: 'calls',
  sumsOf: ['bill_detail'],
}
