import type { Column } from './table.ts'

/** The ten free columns that most master tables have. */
export const userDefined = (prefix: string): Record<string, Column> =>
  Object.fromEntries(userDefinedNames(prefix).map((name) => [name, { type: 'text' }]))

export const userDefinedNames = (prefix: string): string[] => series(`${prefix}userdefine`, 10)

/** Names with running numbers: ("dbtr_address", 4) gives "dbtr_address1" to "dbtr_address4". */
export const series = (start: string, count: number): string[] =>
  Array.from({ length: count }, (_, i) => `${start}${i + 1}`)

/** Columns that the service itself keeps: last change and the delete flag. */
export const stamps = (prefix: string): Record<string, Column> => ({
  [`${prefix}sys_last_mod_date`]: { type: 'dateTime', readOnly: true },
  [`${prefix}sys_last_mod_user`]: { type: 'reference', to: 'User', readOnly: true },
  [`${prefix}sys_delete_flag`]: { type: 'flag', readOnly: true },
})

export const stampNames = (prefix: string): string[] => [`${prefix}sys_last_mod_date`, `${prefix}sys_last_mod_user`]

/** Columns that the service itself keeps of a record's creation. */
export const addStamps = (prefix: string): Record<string, Column> => ({
  [`${prefix}sys_add_date`]: { type: 'dateTime', readOnly: true },
  [`${prefix}sys_add_user`]: { type: 'reference', to: 'User', readOnly: true },
})

/** The same of what somebody keys: two who share a login have a sign-in each. */
export const keyedStamps = (prefix: string): Record<string, Column> => ({
  ...addStamps(prefix),
  [`${prefix}sys_add_family`]: { type: 'secret' },
})

/** Numbered columns of one kind, e.g. monthly balances "dbtr_m01" to "dbtr_m24". */
export const numbered = (names: readonly string[], column: Column): Record<string, Column> =>
  Object.fromEntries(names.map((name) => [name, column]))

/** Where a record stands that needs an approval; the service decides it. */
export const approvalStatus: Column = {
  type: 'choice',
  choices: [
    [0, 'Pending'],
    [1, 'Reject'],
    [2, 'Approved'],
    [3, 'In-Progress'],
  ],
  initial: 0,
  readOnly: true,
}

/** Picture taken with a document, kept as its data URL. */
export const photo: Column = { type: 'note', size: 5_000_000 }

/** Documents are not deleted but cancelled. */
export const documentState: Column = {
  type: 'choice',
  choices: [
    [1, 'Active'],
    [9, 'Cancelled'],
  ],
  initial: 1,
}

/** Number of the posting that a document has in the books. */
export const posting: Column = { type: 'integer', label: 'Transaction No', readOnly: true }

/** Class of a sales or purchase document. */
export const documentClass: Column = {
  type: 'word',
  label: 'Document',
  choices: [
    ['AR-ORD', 'Sales Order'],
    ['AR-BIL', 'Sales Bill'],
    ['AP-ORD', 'Purchase Order'],
    ['AP-BIL', 'Purchase Bill'],
    ['TMP', 'Temporary'],
  ],
}
