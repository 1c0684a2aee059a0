import { addStamps, documentState, keyedStamps, photo, posting, stamps } from '../columns.ts'
import { bookReaders } from './account.ts'
import type { Column, Table } from '../table.ts'

const header: Readonly<Record<string, Column>> = {
  hd_transno: { type: 'serial' },
  /** "GL" cash book, "AR" debtors, "AP" creditors. */
  hd_type1: { type: 'code', label: 'Ledger' },
  hd_type2: { type: 'code', label: 'Document Type' },
  hd_transdate: { type: 'date', label: 'Date', required: true },
  hd_amount: { type: 'money', required: true },
  hd_refno1: { type: 'text', size: 50, label: 'Ref No 1' },
  hd_refno2: { type: 'text', size: 50, label: 'Ref No 2' },
  hd_desc1: { type: 'text', size: 1000, label: 'Description' },
  hd_tax_group: { type: 'reference', to: 'TaxGroup', label: 'Tax Code' },
  /**
   * The party: a creditor, on debtor journals a debtor. Read-only, so that its key is not looked for among creditors
   * alone.
   */
  hd_vat_dbcr: { type: 'reference', to: 'Creditor', side: 'hd_type1', label: 'Creditor', readOnly: true },
  hd_active: { ...documentState, label: 'Status' },
  ...addStamps('hd_'),
  ...stamps('hd_'),
}

/** Posted entries of the general ledger. */
export const ledgerHeader: Table = {
  entity: 'LedgerHeader',
  table: 'ledger_header',
  prefix: 'hd_',
  key: ['hd_transno', 'hd_type1', 'hd_type2'],
  columns: {
    ...header,
    hd_month: { type: 'integer' },
    hd_year: { type: 'integer' },
    /** Day of keying. */
    hd_sysdate: { type: 'date' },
    /** The bill that it was posted from; other documents keep the number of their posting. */
    inv_link_transno: { type: 'integer' },
    inv_link_type1: { type: 'code' },
    inv_link_type2: { type: 'code' },
  },
  indexes: [['inv_link_transno', 'inv_link_type1', 'inv_link_type2']],
  display: ['hd_refno1', 'hd_desc1'],
  order: 'hd_transdate',
  descending: true,
  readers: bookReaders,
  writers: 'calls',
}

/** Entries of the cash book, completed or not, and the journals of debtors and creditors. */
export const middleLedgerHeader: Table = {
  entity: 'MiddleLedgerHeader',
  title: 'Incomplete Cash Book',
  table: 'middle_ledger_header',
  prefix: 'hd_',
  key: ['hd_transno', 'hd_type1', 'hd_type2'],
  columns: {
    ...header,
    hd_gross_amt: { type: 'money', label: 'GST Gross Amount' },
    hd_vat_amt: { type: 'money', label: 'GST Amount' },
    hd_bank_acc: { type: 'reference', to: 'Account' },
    hd_expenses_acc: { type: 'reference', to: 'Account', label: 'Journal Account' },
    hd_has_sst: { type: 'flag' },
    hd_picture: photo,
    hd_posting: posting,
    ...keyedStamps('hd_'),
  },
  indexes: [['hd_type1', 'hd_transdate'], ['hd_vat_dbcr'], ['hd_posting'], ['hd_refno1']],
  list: ['hd_transdate', 'hd_type2', 'hd_refno1', 'hd_refno2', 'hd_desc1', 'hd_bank_acc', 'hd_vat_dbcr', 'hd_amount', 'hd_active'],
  search: ['hd_transdate', 'hd_refno1', 'hd_refno2', 'hd_bank_acc', 'hd_vat_dbcr'],
  display: ['hd_refno1', 'hd_desc1'],
  order: 'hd_transdate',
  descending: true,
  readers: ['/Accounting/Transaction/CashBook', '/Accounting/Transaction/IncompleteCashBook'],
  writers: 'calls',
}
