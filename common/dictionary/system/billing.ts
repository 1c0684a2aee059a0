import type { Table } from '../table.ts'

/** Bills for the use of this service. */
export const companyPayments: Table = {
  entity: 'CompanyPayments',
  table: 'company_payments',
  prefix: 'cpm_',
  key: ['cpm_no'],
  columns: {
    cpm_no: { type: 'serial', label: 'Bill No' },
    cpm_created_date: { type: 'date', label: 'Bill date', required: true },
    cpm_prdcode: { type: 'code', label: 'Product code' },
    cpm_prdname: { type: 'text', label: 'Product name' },
    cpm_unit: { type: 'decimal', label: 'Quantity' },
    cpm_price_per_unit: { type: 'money' },
    cpm_final_price: { type: 'money', label: 'Price' },
    /** What payments have settled of the price so far. */
    cpm_paid: { type: 'money', initial: 0 },
    cpm_payment_status: { type: 'flag', label: 'Payment status' },
    /** When the last payment reached it. */
    cpm_payment_date: { type: 'date', label: 'Payment date' },
  },
  list: ['cpm_no', 'cpm_created_date', 'cpm_prdname', 'cpm_unit', 'cpm_final_price', 'cpm_paid', 'cpm_payment_status', 'cpm_payment_date'],
  search: ['cpm_created_date', 'cpm_prdname', 'cpm_payment_status'],
  display: ['cpm_no'],
  // One bill a month.
  unique: [['cpm_created_date']],
  order: 'cpm_created_date',
  descending: true,
  readers: ['/Billing/Dashboard'],
  writers: 'calls',
}

/** The payments that the checkout has told of. What no bill has taken of them is the company's credit. */
export const companyPaymentHistories: Table = {
  entity: 'CompanyPaymentHistories',
  title: 'Payment',
  table: 'company_payment_histories',
  prefix: 'cpmh_',
  key: ['cpmh_no'],
  columns: {
    cpmh_no: { type: 'serial' },
    cpmh_sys_add_date: { type: 'dateTime', label: 'Payment date', readOnly: true },
    /** The checkout's own number of the payment. */
    cpmh_reference: { type: 'text', required: true },
    /** Below 0 when the checkout has given money back. */
    cpmh_amount: { type: 'money', signed: true, required: true },
  },
  list: ['cpmh_sys_add_date', 'cpmh_reference', 'cpmh_amount'],
  display: ['cpmh_reference'],
  order: 'cpmh_sys_add_date',
  descending: true,
  readers: ['/Billing/Dashboard'],
  writers: 'calls',
}
