/*
 * Builds the select fields that till screens put into their forms and searches. One private helper
 * turns an id, a title and options into a definition, and the exported builders supply the model,
 * the key column and the texts to show. Callers pass the id, so one list can serve under different
 * field names; the card type has a fixed id.
 */
import type { ColumnDefinition } from '../../forms/definitions.ts'

/**
 * The given options are spread last, so a placeholder among them wins: accountChoice keeps "Select
 * Bank Account Code", while debtorChoice gets "Select Debtor" from its title.
 */
const choice = (id: string, title: string, options: ColumnDefinition['options']): ColumnDefinition => ({
  id,
  title,
  type: 'select',
  options: { placeholder: `Select ${title}`, ...options },
})

/** A select list of the stores that a call answers. */
export const storeChoice = (id: string, model: string, modelMethod: string): ColumnDefinition =>
  choice(id, 'Store', {
    model,
    modelMethod,
    optId: 'st_no',
    optText: ['st_code', 'st_name1'],
    sorting: { column: 'st_code' },
  })

export const debtorChoice = (id: string): ColumnDefinition =>
  choice(id, 'Debtor', {
    model: 'Debtor',
    optId: 'dbtr_no',
    optText: ['dbtr_code', 'dbtr_name1'],
    sorting: { column: 'dbtr_code' },
  })

export const accountChoice = (id: string): ColumnDefinition =>
  choice(id, 'Bank Account', {
    model: 'PosCashReg',
    modelMethod: 'getBankAccCode',
    optId: 'acct_no',
    optText: ['acct_code', 'acct_name1'],
    placeholder: 'Select Bank Account Code',
  })

/** The store and the counter that a list is narrowed to. */
export const outletChoices = (store: string, counter: string): ColumnDefinition[] => [
  storeChoice(store, 'ExtendedMappingValue', 'getPOSoutletMapping'),
  choice(counter, 'Counter', {
    model: 'PosCashReg',
    modelMethod: 'getCounter',
    optId: 'cr_no',
    optText: ['cr_code', 'cr_desc'],
    sorting: { column: 'cr_no' },
  }),
]

export const cardChoice: ColumnDefinition = {
  ...choice('cc_type', 'Credit Card Type', {
    model: 'PosTypeOfPayment',
    modelMethod: 'getCreditCardInfo',
    optId: 'ccard_no',
    optText: ['ccard_code', 'ccard_name1'],
    sorting: { column: 'ccard_code' },
  }),
  mandatory: true,
}
