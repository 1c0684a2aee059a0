import type { Table } from '../table.ts'
import { headerColumns, headerIndexes, lineColumns, lineIndexes } from './documentColumns.ts'

/** Tax invoices, bills of the point of sale and purchase bills. */
export const billHeader: Table = {
  entity: 'BillHeader',
  title: 'Tax Invoice',
  table: 'bill_header',
  prefix: 'hd_',
  key: ['hd_doc', 'hd_transno', 'hd_type1', 'hd_type2'],
  columns: {
    ...headerColumns,
    /** On purchase bills a creditor. Read-only, so that its key is not looked for among debtors alone. */
    hd_customer: { type: 'reference', to: 'Debtor', side: 'hd_type1', required: true, readOnly: true },
    hd_pos_ori_amt: { type: 'money', label: 'Subtotal' },
    hd_pos_received_amount: { type: 'money', label: 'Received' },
    hd_pos_change_amount: { type: 'money', label: 'Change' },
  },
  list: ['hd_refno', 'hd_trandate', 'hd_customer', 'hd_yourno', 'hd_salesman', 'hd_sys_add_user', 'hd_idocstat_code', 'hd_amount'],
  search: ['hd_refno', 'hd_customer', 'hd_trandate', 'hd_yourno', 'hd_salesman'],
  display: ['hd_refno'],
  order: 'hd_trandate',
  descending: true,
  // Each type numbers its own documents, with or without a prefix.
  unique: [['hd_doc', 'hd_type2', 'hd_refno']],
  indexes: headerIndexes,
  partialIndexes: [
    // What waiting invoices hold is no longer available, and waiting changes count against their debtors' limits.
    { on: ['hd_doc', 'hd_customer', 'hd_type2', 'hd_transno'], where: { hd_active: 0 } },
    // The invoices are listed without reading the till's bills, of which there may be a hundred times as many.
    {
      on: ['hd_doc', 'hd_bilctrl_type', 'hd_trandate', 'hd_transno', 'hd_type1', 'hd_type2'],
      where: { hd_sys_delete_flag: 0 },
    },
    // A counter's closing sums the discounts without reading the bills.
    { on: ['hd_transno', 'hd_type1', 'hd_type2', 'hd_discount'], nonZero: 'hd_discount' },
  ],
  readers: ['/Inventory/Transaction/TaxInvoice'],
  listers: ['/Inventory/Transaction/TaxInvoiceListing'],
  writers: 'calls',
}

export const billDetail: Table = {
  entity: 'BillDetail',
  table: 'bill_detail',
  prefix: 'dt_',
  key: ['dt_transno', 'dt_transeqno', 'dt_type1', 'dt_type2'],
  columns: lineColumns,
  display: ['dt_desc'],
  indexes: lineIndexes,
  partialIndexes: [{ on: ['dt_transno', 'dt_type1', 'dt_type2', 'dt_price_net'], nonZero: 'dt_price_net' }],
  writers: 'calls',
}

/** What of a line is not yet taken over into later documents. */
export const billDetailBalance: Table = {
  entity: 'BillDetailBalance',
  table: 'bill_detail_balance',
  prefix: 'dt_',
  key: ['dt_transno', 'dt_transeqno', 'dt_type1', 'dt_type2'],
  columns: {
    dt_transno: { type: 'integer' },
    dt_transeqno: { type: 'integer', label: 'Line' },
    dt_type1: { type: 'code' },
    dt_type2: { type: 'code' },
    dt_prdcode: { type: 'reference', to: 'Product', label: 'Product', index: true },
    dt_qty: { type: 'decimal' },
    dt_balance: { type: 'decimal' },
  },
  writers: 'calls',
}
