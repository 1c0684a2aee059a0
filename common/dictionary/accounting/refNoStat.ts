import { stamps } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** Ledgers whose documents are numbered. */
export const ledgers = [
  ['GL', 'Cash Book'],
  ['AR', 'Debtor Journal'],
  ['AP', 'Creditor Journal'],
] as const

/** Kinds of numbered documents. */
export const ledgerDocuments = [
  ['BANK', 'Bank'],
  ['CASH', 'Cash'],
  ['INV', 'Invoice'],
  ['CDN', 'Credit Note'],
  ['REC', 'Official Receipt'],
  ['PYM', 'Payment Voucher'],
] as const

/** Running numbers of the cash book and the journals. */
export const refNoStat: Table = {
  entity: 'RefNoStat',
  title: 'Reference Number Status',
  table: 'ref_no_stat',
  prefix: 'sref_',
  key: ['sref_type1', 'sref_type2', 'sref_referer', 'sref_cur'],
  counter: 'sref_cur',
  ...grouped({
    General: {
      sref_type1: { type: 'word', label: 'Ledger', choices: ledgers, required: true, quick: true },
      sref_type2: { type: 'word', label: 'Document Type', choices: ledgerDocuments, required: true, quick: true },
      sref_referer: { type: 'code', required: true, initial: 'ALL' },
      /** The number used last. */
      sref_cur: { type: 'integer', label: 'Current No', required: true, initial: 0, quick: true },
      sref_flag_custom: { type: 'flag', label: 'Use Custom Format', quick: true },
      /** Text with {YYYY}, {YY}, {MM}, {DD} and {RUNNUM}. */
      sref_custom_format: { type: 'text', example: 'INV{YYYY}{MM}-{RUNNUM}', quick: true },
    },
    System: stamps('sref_'),
  }),
  list: ['sref_type1', 'sref_type2', 'sref_referer', 'sref_cur', 'sref_flag_custom', 'sref_custom_format'],
  search: ['sref_type1', 'sref_type2'],
  display: ['sref_type1', 'sref_type2'],
  unique: [['sref_type1', 'sref_type2', 'sref_referer']],
}
