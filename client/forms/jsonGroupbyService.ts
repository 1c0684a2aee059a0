import { groupRows } from './groupRows.ts'

export const jsonGroupbyService = {
  /** Rows by the value of one field. Groups follow their first rows, but whole numbers come first, in rising order. */
  key<Row extends object>(rows: readonly Row[], field: keyof Row): Partial<Record<string, Row[]>> {
    const groups = Object.fromEntries(groupRows(rows, (row) => String(row[field])))
    return Object.setPrototypeOf(groups, null) // nothing is found under "constructor" unless a row holds that word
  },
}
