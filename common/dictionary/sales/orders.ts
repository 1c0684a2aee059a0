import type { Table } from '../table.ts'
import { headerColumns, headerIndexes, lineColumns, lineIndexes } from './documentColumns.ts'

export const orderHeader: Table = {
  entity: 'OrderHeader',
  title: 'Sales Order',
  table: 'ord_header',
  prefix: 'hd_',
  key: ['hd_doc', 'hd_transno', 'hd_type1', 'hd_type2'],
  columns: {
    ...headerColumns,
    hd_userdefine3: { type: 'text', label: 'Reason' },
    /** All lines are billed; the order can no longer be changed. */
    hd_order_done: { type: 'flag', label: 'Completed' },
  },
  list: ['hd_refno', 'hd_trandate', 'hd_customer', 'hd_yourno', 'hd_salesman', 'hd_idocstat_code', 'hd_order_done', 'hd_amount'],
  search: ['hd_refno', 'hd_customer', 'hd_trandate', 'hd_yourno', 'hd_salesman'],
  display: ['hd_refno'],
  order: 'hd_trandate',
  descending: true,
  // Each type numbers its own documents, with or without a prefix.
  unique: [['hd_doc', 'hd_type2', 'hd_refno']],
  indexes: headerIndexes,
  // What a debtor has ordered counts against his limit, however long his history is; so do his changes that wait.
  partialIndexes: [
    { on: ['hd_customer', 'hd_doc'], where: { hd_order_done: 0, hd_active: 1 } },
    { on: ['hd_doc', 'hd_customer', 'hd_type2', 'hd_transno'], where: { hd_active: 0 } },
  ],
  readers: ['/Inventory/Transaction/SalesOrder', '/Inventory/Transaction/SalesOrderListing', '/Inventory/Transaction/SalesOrderBackorderList'],
  writers: 'calls',
}

export const orderDetail: Table = {
  entity: 'OrderDetail',
  table: 'ord_detail',
  prefix: 'dt_',
  key: ['dt_transno', 'dt_transeqno', 'dt_type1', 'dt_type2'],
  columns: { ...lineColumns, dt_userdefine1: { type: 'text', size: 1000, label: 'Additional Remark' } },
  display: ['dt_desc'],
  indexes: lineIndexes,
  // What is still to be delivered of a product.
  partialIndexes: [{ on: ['dt_prdcode', 'dt_type1', 'dt_backorder'], where: { dt_active: 1 }, nonZero: 'dt_backorder' }],
  writers: 'calls',
}
