import type { Table } from '../table.ts'

/** Customers who hold a course voucher. */
export const voucherCustomer: Table = {
  entity: 'ResrveVoucherCust',
  title: 'Voucher Customer',
  table: 'resrve_voucher_cust',
  prefix: 'rvc_',
  key: ['rvc_vc_no', 'rvc_cust_code'],
  columns: {
    rvc_vc_no: { type: 'reference', to: 'ResrveVoucher', label: 'Voucher' },
    rvc_cust_code: { type: 'code', label: 'Customer Code' },
  },
  writers: 'calls',
}
