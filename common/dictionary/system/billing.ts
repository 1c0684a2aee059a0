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
    cpm_payment_status: { type: 'flag', label: 'Payment status' },
    cpm_payment_date: { type: 'date', label: 'Payment date' },
  },
  list: ['cpm_no', 'cpm_created_date', 'cpm_prdname', 'cpm_unit', 'cpm_final_price', 'cpm_payment_status', 'cpm_payment_date'],
  search: ['cpm_created_date', 'cpm_prdname', 'cpm_payment_status'],
  display: ['cpm_no'],
  // One bill a month.
  unique: [['cpm_created_date']],
  order: 'cpm_created_date',
  descending: true,
  readers: ['/Billing/Dashboard'],
  writers: 'calls',
}

/** What the payment service told of a bill. */
export const companyPaymentHistories: Table = {
  entity: 'CompanyPaymentHistories',
  table: 'company_payment_histories',
  prefix: 'cpmh_',
  key: ['cpmh_no'],
  columns: {
    cpmh_no: { type: 'serial' },
    cpm_no: { type: 'reference', to: 'CompanyPayments', label: 'Bill No', required: true, index: true },
    /** The payment service's own number of the payment. */
    cpmh_reference: { type: 'text', required: true },
    cpmh_amount: { type: 'money', required: true },
    cpmh_sys_add_date: { type: 'dateTime', readOnly: true },
  },
  display: ['cpmh_reference'],
  // A repeated message changes nothing.
  unique: [['cpm_no', 'cpmh_reference']],
  readers: ['/Billing/Dashboard'],
  writers: 'calls',
}
