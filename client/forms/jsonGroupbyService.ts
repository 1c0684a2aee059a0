export const jsonGroupbyService = {
  /** Rows by the value of one field. Groups follow their first rows, but whole numbers come first, in rising order. */
  key<Row extends object>(rows: readonly Row[], field: keyof Row): Record<string, Row[]> {
    const groups: Record<string, Row[]> = Object.create(null) // a row may hold the word "constructor"
    for (const row of rows) (groups[String(row[field])] ??= []).push(row)
    return groups
  },
}
