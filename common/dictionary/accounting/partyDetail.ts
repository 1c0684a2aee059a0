import { addStamps, documentState, stamps } from '../columns.ts'
import { bookReaders } from './account.ts'
import type { Table } from '../table.ts'

/** What a debtor owes or a creditor is owed, document by document. */
const partyDetail = (party: 'Debtor' | 'Creditor'): Table => ({
  entity: `${party}Detail`,
  table: `${party.toLowerCase()}_detail`,
  prefix: 'apar_',
  key: ['APAR_TRANSNO', 'APAR_TYPE1', 'APAR_TYPE2'],
  columns: {
    /** Number of the posting that made it. */
    APAR_TRANSNO: { type: 'integer', label: 'Transaction No' },
    APAR_TYPE1: { type: 'code', label: 'Ledger' },
    APAR_TYPE2: { type: 'code', label: 'Document Type' },
    apar_dbcr_no: { type: 'reference', to: party, label: party, required: true },
    apar_transdate: { type: 'date', label: 'Date', required: true },
    /** Accounting date: the company's day of the first save. */
    apar_sysdate: { type: 'date' },
    /** Day on which a post-dated cheque was handed in; both dates above are the cheque's. */
    apar_received: { type: 'date', label: 'Received' },
    apar_term: { type: 'reference', to: 'Term' },
    apar_salesman: { type: 'reference', to: 'SalesMan' },
    apar_duedate: { type: 'date', label: 'Due Date' },
    apar_refno1: { type: 'text', size: 50, label: 'Reference' },
    apar_refno2: { type: 'text', size: 50, label: 'Second Reference' },
    apar_desc1: { type: 'text', size: 1000, label: 'Description' },
    /** Positive raises what is owed, negative lowers it. */
    apar_amount: { type: 'money', required: true },
    /** Part of the amount that is still open; 0 once it is cancelled. */
    apar_balance: { type: 'money', required: true },
    apar_reason_no: { type: 'reference', to: 'Reason', label: 'Reason' },
    apar_active: documentState,
    /** Sales or purchase document that it was posted from. */
    inv_link_transno: { type: 'integer' },
    inv_link_type1: { type: 'code' },
    inv_link_type2: { type: 'code' },
    ...addStamps('apar_'),
    ...stamps('apar_'),
  },
  display: ['apar_refno1', 'apar_desc1'],
  order: 'apar_transdate',
  descending: true,
  // The second counts a year's documents of one type without reading them.
  indexes: [['apar_dbcr_no', 'apar_transdate'], ['apar_transdate', 'APAR_TRANSNO', 'APAR_TYPE2', 'apar_active'], ['apar_sysdate']],
  partialIndexes: [{ on: ['apar_dbcr_no'], nonZero: 'apar_balance' }],
  readers: bookReaders,
  writers: 'calls',
})

export const debtorDetail = partyDetail('Debtor')
export const creditorDetail = partyDetail('Creditor')
