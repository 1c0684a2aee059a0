import { master } from '../master.ts'

export const currency = master({
  entity: 'Currency',
  table: 'currencymst',
  prefix: 'crcy_',
  columns: {
    /** Worth of one unit in the company's own currency; copied into each document. */
    crcy_rate: { type: 'decimal', places: 8, required: true, initial: 1, quick: true },
    crcy_ref: { type: 'text' },
    crcy_status: { type: 'text' },
  },
  brief: ['crcy_code'],
  keptFor: 'documents',
})
