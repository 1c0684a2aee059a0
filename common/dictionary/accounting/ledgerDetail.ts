import { addStamps, documentState, stamps, userDefined } from '../columns.ts'
import { bookReaders } from './account.ts'
import type { Table } from '../table.ts'

/** Lines of the general ledger; those of one document balance. */
export const ledgerDetail: Table = {
  entity: 'LedgerDetail',
  table: 'ledger_detail',
  prefix: 'lg_',
  key: ['lg_transno', 'lg_transeqno', 'lg_type1', 'lg_type2'],
  columns: {
    lg_transno: { type: 'integer' },
    lg_transeqno: { type: 'integer', label: 'Line' },
    lg_type1: { type: 'code' },
    lg_type2: { type: 'code' },
    lg_transdate: { type: 'date', label: 'Date', required: true },
    lg_month: { type: 'integer' },
    lg_year: { type: 'integer' },
    /** Day of keying. */
    lg_sysdate: { type: 'date' },
    lg_duedate: { type: 'date', label: 'Due Date' },
    lg_acno: { type: 'reference', to: 'Account' },
    lg_debit: { type: 'money', initial: 0 },
    lg_credit: { type: 'money', initial: 0 },
    /** Rate of the document's currency. */
    lg_rate: { type: 'decimal', initial: 1 },
    /** Debtor or creditor are named on the lines of their own account, and on no other. */
    lg_debtor: { type: 'reference', to: 'Debtor' },
    lg_creditor: { type: 'reference', to: 'Creditor' },
    lg_salesman: { type: 'reference', to: 'SalesMan' },
    lg_refno1: { type: 'text', size: 50 },
    lg_refno2: { type: 'text', size: 50 },
    lg_desc1: { type: 'text', size: 1000 },
    lg_active: documentState,
    /** Sales or purchase document that it was posted from. */
    inv_link_transno: { type: 'integer' },
    inv_link_type1: { type: 'code' },
    inv_link_type2: { type: 'code' },
    ...userDefined('lg_'),
    lg_userdefine7: { type: 'text', label: 'Held by Receipt' },
    /** Numbers of the tax groups whose taxes a bill has posted here, with commas. */
    lg_userdefine8: { type: 'text', label: 'Tax Group' },
    ...addStamps('lg_'),
    ...stamps('lg_'),
  },
  display: ['lg_refno1', 'lg_desc1'],
  partialIndexes: [
    { on: ['lg_debtor'], nonZero: 'lg_debtor' },
    { on: ['lg_creditor'], nonZero: 'lg_creditor' },
  ],
  readers: bookReaders,
  writers: 'calls',
}
