import { addStamps } from '../columns.ts'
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
    /** Nothing is left to deliver; the order can no longer be changed. */
    hd_order_done: { type: 'flag', label: 'Completed' },
    /** Share of `hd_amount` that is still to be delivered, and counts against the debtor's limit. */
    hd_undelivered: { type: 'money', label: 'Backorder' },
  },
  list: ['hd_refno', 'hd_trandate', 'hd_customer', 'hd_yourno', 'hd_salesman', 'hd_sys_add_user', 'hd_idocstat_code', 'hd_order_done', 'hd_amount'],
  search: ['hd_refno', 'hd_customer', 'hd_trandate', 'hd_yourno', 'hd_salesman'],
  display: ['hd_refno'],
  order: 'hd_trandate',
  descending: true,
  // Each type numbers its own documents, with or without a prefix.
  unique: [['hd_doc', 'hd_type2', 'hd_refno']],
  indexes: headerIndexes,
  // Whoever shares a debtor, or has several jobs there, is known by them.
  written: [
    ['hd_customer', 'hd_yourno'],
    ['hd_customer', 'hd_name1'],
  ],
  partialIndexes: [
    // The backorders, however long the history is, and the changes that wait.
    { on: ['hd_customer', 'hd_doc'], where: { hd_order_done: 0, hd_active: 1 } },
    { on: ['hd_doc', 'hd_customer', 'hd_type2', 'hd_transno'], where: { hd_active: 0 } },
  ],
  readers: ['/Inventory/Transaction/SalesOrder'],
  listers: ['/Inventory/Transaction/SalesOrderListing', '/Inventory/Transaction/SalesOrderBackorderList'],
  writers: 'calls',
}

export const orderDetail: Table = {
  entity: 'OrderDetail',
  table: 'ord_detail',
  prefix: 'dt_',
  key: ['dt_transno', 'dt_transeqno', 'dt_type1', 'dt_type2'],
  columns: {
    ...lineColumns,
    dt_userdefine1: { type: 'text', size: 1000, label: 'Additional Remark' },
    /** The order's store, and the moment of its first save. */
    dt_store: { type: 'reference', to: 'Store', keeps: false },
    dt_sys_add_date: addStamps('dt_').dt_sys_add_date!,
  },
  display: ['dt_desc'],
  indexes: lineIndexes,
  // What an invoice delivers first.
  partialIndexes: [
    {
      on: ['dt_customer', 'dt_prdcode', 'dt_trandate', 'dt_sys_add_date', 'dt_type2', 'dt_transno', 'dt_transeqno'],
      where: { dt_active: 1 },
      nonZero: 'dt_backorder',
    },
  ],
  writers: 'calls',
}

/**
 * What bills have taken, in its order. A tax invoice also has a row for what nobody had ordered, so that its rows add up
 * to what it sold when it last counted.
 */
export const orderDelivery: Table = {
  entity: 'OrderDelivery',
  title: 'Sales Order',
  table: 'order_deliveries',
  prefix: 'dlv_',
  key: ['dlv_bill_no', 'dlv_bill_type', 'dlv_no'],
  columns: {
    dlv_no: { type: 'serial' },
    /** "AR" sales, "AP" purchases. */
    dlv_type1: { type: 'code', label: 'Side' },
    /** `hd_transno` and `hd_type2` of the bill, and the same of the order; 0 and empty without one. */
    dlv_bill_no: { type: 'integer', label: 'Tax Invoice' },
    dlv_bill_type: { type: 'code', label: 'Document Type' },
    dlv_order_no: { type: 'integer', label: 'Sales Order' },
    dlv_order_type: { type: 'code', label: 'Document Type' },
    dlv_customer: { type: 'reference', to: 'Debtor', side: 'dlv_type1', readOnly: true, keeps: false },
    /** Where the bill has sent it. */
    dlv_delto: { type: 'reference', to: 'DeliveryAddress', label: 'Delivery Address', keeps: false },
    dlv_product_no: { type: 'reference', to: 'Product', keeps: false },
    /** Free pieces only deliver free ones, and what had no price yet when it was ordered. */
    dlv_free: { type: 'flag' },
    /** What the bill asked for a base unit, before any discount: it delivers orders at its own price first. */
    dlv_price: { type: 'decimal' },
    /** Base units. */
    dlv_qty: { type: 'decimal' },
  },
  display: [],
  unique: [],
  partialIndexes: [{ on: ['dlv_order_no', 'dlv_order_type'], nonZero: 'dlv_order_no' }],
  writers: 'calls',
}

/** What is still to be delivered of each product from each store, so that the stock list reads no orders. */
export const orderedProduct: Table = {
  entity: 'OrderedProduct',
  title: 'Sales Order',
  table: 'ordered_products',
  prefix: 'dt_',
  key: ['dt_prdcode', 'dt_store', 'dt_type1', 'dt_active'],
  columns: pick(orderDetail.columns, ['dt_prdcode', 'dt_store', 'dt_type1', 'dt_active', 'dt_backorder']),
  display: [],
  unique: [],
  writers: 'calls',
  sumsOf: ['ord_detail'],
}

/** What each party's orders still count for, so that the check of a limit reads none of them. */
export const orderingParty: Table = {
  entity: 'OrderingParty',
  title: 'Sales Order',
  table: 'ordering_parties',
  prefix: 'hd_',
  key: ['hd_customer', 'hd_type1', 'hd_active'],
  columns: pick(orderHeader.columns, ['hd_customer', 'hd_type1', 'hd_active', 'hd_undelivered']),
  display: [],
  unique: [],
  writers: 'calls',
  sumsOf: ['ord_header'],
}

function pick(columns: Table['columns'], wanted: readonly string[]): Table['columns'] {
  return Object.fromEntries(wanted.map((name) => [name, columns[name]!]))
}
