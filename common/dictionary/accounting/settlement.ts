import type { Table } from '../table.ts'

/** What one item of a party has paid of another. It moves open amounts between the two and posts nothing. */
export const settlement: Table = {
  entity: 'Settlement',
  title: 'Documents',
  table: 'settlements',
  prefix: 'stl_',
  key: ['stl_paying', 'stl_paid'],
  columns: {
    stl_paying: { type: 'integer', label: 'Transaction No' },
    stl_paid: { type: 'integer', label: 'Document', index: true },
    /** Taken from what is open of the paid item and added to that of the paying one; negative for a credit used up. */
    stl_amount: { type: 'money', required: true },
    stl_ledger: { type: 'code', label: 'Ledger' },
    stl_party: { type: 'integer', label: 'Debtor' },
    /** The later of the two document dates, and of the two accounting dates: from then on it counts. */
    stl_transdate: { type: 'date', label: 'Date' },
    stl_sysdate: { type: 'date' },
  },
  display: [],
  unique: [],
  indexes: [
    ['stl_ledger', 'stl_party', 'stl_transdate'],
    ['stl_ledger', 'stl_party', 'stl_sysdate'],
  ],
  writers: 'calls',
}
