import type { Column } from './table.ts'

/** The ten free columns that most master tables have. */
export const userDefined = (prefix: string): Record<string, Column> => Object.fromEntries(userDefinedNames(prefix).map((name) => [name, { type: 'text' }]))

export const userDefinedNames = (prefix: string): string[] => Array.from({ length: 10 }, (_, i) => `${prefix}userdefine${i + 1}`)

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

/** Numbered columns of one kind, e.g. monthly balances "dbtr_m01" to "dbtr_m24". */
export const numbered = (names: readonly string[], column: Column): Record<string, Column> => Object.fromEntries(names.map((name) => [name, column]))
