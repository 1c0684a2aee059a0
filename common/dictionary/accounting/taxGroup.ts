import { master } from '../master.ts'

export const taxGroup = master({
  entity: 'TaxGroup',
  table: 'vatmst',
  prefix: 'vat_',
  columns: {
    /** Purchases and expenses bear input tax, sales output tax. */
    vat_module: {
      type: 'word',
      choices: [
        ['INPUT', 'Input Tax'],
        ['OUTPUT', 'Output Tax'],
      ],
      required: true,
      initial: 'OUTPUT',
      quick: true,
    },
    /** Whether prices hold the tax already. */
    vat_type: {
      type: 'word',
      choices: [
        ['Include', 'Included in Price'],
        ['Exclude', 'Added to Price'],
        ['Exemption', 'Exempt'],
      ],
      required: true,
      initial: 'Exclude',
      quick: true,
    },
    /** Percent. */
    vat_rate: { type: 'decimal', required: true, initial: 0, quick: true },
    vat_acno: { type: 'reference', to: 'Account' },
  },
  search: ['vat_code', 'vat_name1', 'vat_module', 'vat_type', 'vat_flag'],
  keptFor: 'documents',
  readers: ['/Accounting/Transaction/CashBook'],
})
