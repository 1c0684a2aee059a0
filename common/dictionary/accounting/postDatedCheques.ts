import { addStamps, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Cheques taken or given for a document before their date has come. */
const cheques = (entity: string, table: string, party: 'Debtor' | 'Creditor'): Table => ({
  entity,
  title: 'Post-dated Cheque',
  table,
  prefix: 'pd_',
  key: ['pd_no'],
  columns: {
    pd_no: { type: 'serial' },
    pd_dbcr_no: { type: 'reference', to: party, label: party, required: true, index: true },
    pd_cheque_no: { type: 'text', required: true },
    pd_cheque_date: { type: 'date', required: true },
    pd_cheque_amt: { type: 'money', label: 'PD Cheque Amount', required: true },
    /** The document that it pays. */
    pd_transno: { type: 'integer' },
    pd_type1: { type: 'code' },
    pd_type2: { type: 'code' },
    ...addStamps('pd_'),
    ...stamps('pd_'),
  },
  display: ['pd_cheque_no'],
  order: 'pd_cheque_date',
  writers: 'calls',
})

export const pdcheque = cheques('Pdcheque', 'pdcheque', 'Debtor')
export const pdchequeAp = cheques('PdchequeAp', 'pdcheque_ap', 'Creditor')
