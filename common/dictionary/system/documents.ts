import { addStamps, stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Papers kept with the company's documents. */
export const documentsManagement: Table = {
  entity: 'DocumentsManagement',
  title: 'Document Management',
  table: 'document_management',
  prefix: 'doc_',
  key: ['doc_no'],
  columns: {
    doc_id: { type: 'integer', label: 'Id', readOnly: true },
    doc_ref: { type: 'code', size: 50, required: true, quick: true },
    doc_desc: { type: 'text', required: true, quick: true },
    doc_file: { type: 'file', quick: true },
    ...addStamps('doc_'),
    ...stamps('doc_'),
    doc_type: { type: 'text', quick: true },
    doc_bill_no: { type: 'text', quick: true },
    doc_file_document: { type: 'file', label: 'File Document' },
    doc_no: { type: 'serial' },
  },
  groups: {
    General: ['doc_ref', 'doc_desc', 'doc_type', 'doc_bill_no', 'doc_file', 'doc_file_document'],
    System: ['doc_no', 'doc_sys_add_date', 'doc_sys_add_user', ...stampNames('doc_')],
  },
  list: ['doc_ref', 'doc_desc', 'doc_type', 'doc_sys_add_date', 'doc_sys_add_user'],
  search: ['doc_ref', 'doc_desc', 'doc_type', 'doc_bill_no'],
  display: ['doc_ref', 'doc_desc'],
}

/** How the numbers of the company's own documents are made up. */
export const qelBillControl: Table = {
  entity: 'QelBillControl',
  title: 'Bill Control',
  table: 'qel_bill_control',
  prefix: 'bill_',
  key: ['bill_no'],
  columns: {
    bill_no: { type: 'serial' },
    bill_name: { type: 'text', required: true, quick: true },
    bill_desc: { type: 'text', quick: true },
    bill_prefix: { type: 'text', size: 20, quick: true },
    bill_year: {
      type: 'word',
      choices: [
        ['YYYY', 'Four digits'],
        ['YY', 'Two digits'],
      ],
      quick: true,
    },
    bill_month: {
      type: 'word',
      choices: [
        ['MM', 'Two digits'],
        ['M', 'Without leading zero'],
      ],
      quick: true,
    },
    /** The year counts by the Buddhist era. */
    bill_be_flag: { type: 'flag', quick: true },
    bill_digit: { type: 'integer', initial: 6, quick: true },
    bill_format: { type: 'text', quick: true },
    /** Last number used. */
    bill_number: { type: 'integer', initial: 0, quick: true },
    ...addStamps('bill_'),
    ...stamps('bill_'),
  },
  groups: {
    General: ['bill_name', 'bill_desc', 'bill_prefix', 'bill_year', 'bill_month', 'bill_be_flag', 'bill_digit', 'bill_format', 'bill_number'],
    System: ['bill_no', 'bill_sys_add_date', 'bill_sys_add_user', ...stampNames('bill_')],
  },
  list: ['bill_name', 'bill_desc', 'bill_prefix', 'bill_year', 'bill_month', 'bill_be_flag', 'bill_digit', 'bill_number'],
  search: ['bill_name', 'bill_desc', 'bill_prefix'],
  display: ['bill_name', 'bill_desc'],
  brief: ['bill_name'],
  unique: [['bill_name']],
}

/** The kinds of document that the system knows. */
export const document: Table = {
  entity: 'Document',
  table: 'documentmst',
  prefix: 'doc_',
  key: ['doc_no', 'doc_class', 'doc_type1', 'doc_type2'],
  columns: {
    doc_no: { type: 'integer' },
    doc_class: { type: 'text' },
    doc_type1: { type: 'text' },
    doc_type2: { type: 'text' },
    doc_name1: { type: 'text' },
    doc_name2: { type: 'text' },
  },
  readers: ['*'],
  writers: 'calls',
}
