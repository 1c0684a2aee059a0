import { numbered, series, stamps } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** The company itself is record 1; receipts and reports print it. */
export const company: Table = {
  entity: 'Company',
  table: 'companymst',
  prefix: 'comp_',
  key: ['comp_id'],
  ...grouped({
    General: {
      comp_name: { type: 'text', required: true, quick: true },
      comp_name2: { type: 'text' },
      comp_regno: { type: 'text', label: 'Registration No', quick: true },
      comp_regdate: { type: 'date', label: 'Registered Date' },
      /** Zone in which the company's days begin and end. */
      comp_time_zone: { type: 'text', size: 50, example: 'Asia/Bangkok', quick: true },
      comp_natural: { type: 'text' },
      comp_logo: { type: 'file' },
      comp_lang: { type: 'reference', to: 'Language', label: 'Language' },
      comp_default: { type: 'flag' },
    },
    Address: {
      comp_address: { type: 'note', quick: true },
      comp_address2: { type: 'note', quick: true },
      comp_country: { type: 'reference', to: 'Country', quick: true },
      comp_tel: { type: 'phone', quick: true },
      comp_fax: { type: 'phone' },
      comp_email: { type: 'email', quick: true },
      comp_url: { type: 'text', label: 'Company URL' },
    },
    Tax: {
      comp_taxid: { type: 'text', label: 'Tax ID', quick: true },
      comp_gst_no: { type: 'text', quick: true },
      comp_gst_rmcd_approval: { type: 'text' },
      comp_gst_effective_date: { type: 'date' },
      comp_gst_period: { type: 'text' },
      comp_gst_cga_first_tax_year_from: { type: 'date' },
      comp_gst_cga_first_tax_year_to: { type: 'date', notBefore: 'comp_gst_cga_first_tax_year_from' },
      comp_margin_scheme_no: { type: 'text' },
      comp_transaction: { type: 'text' },
    },
    System: {
      comp_id: { type: 'serial' },
      /** Names the company in login links. */
      comp_custid: { type: 'code', size: 50, label: 'Customer ID', readOnly: true },
      ...numbered(series('comp_key', 5), { type: 'text', readOnly: true }),
      comp_userno: { type: 'integer', label: 'User No', readOnly: true },
      comp_expiry_date: { type: 'date', readOnly: true },
      comp_dbsize: { type: 'decimal', label: 'DB Size', readOnly: true },
      chk_date: { type: 'date', label: 'Date', readOnly: true },
      comp_last_update: { type: 'dateTime', readOnly: true },
      ...stamps('comp_'),
    },
  }),
  list: ['comp_name', 'comp_name2', 'comp_regno', 'comp_tel', 'comp_email', 'comp_country', 'comp_gst_no'],
  search: ['comp_name', 'comp_regno', 'comp_country'],
  readers: ['*'],
}
