/** A piece of SQL with its bound values. Made only by `sql`, so nothing from outside becomes SQL text. */
export class Sql {
  readonly strings: readonly string[]
  readonly values: readonly unknown[]

  constructor(strings: readonly string[], values: readonly unknown[]) {
    this.strings = strings
    this.values = values
  }

  /** Text with $1, $2 … and the values in that order. */
  toQuery(): { text: string; values: unknown[] } {
    const values: unknown[] = []
    return { text: write(this, values), values }
  }
}

/** SQL as a template: values are bound, other pieces of SQL are put in place. */
export const sql = (strings: TemplateStringsArray, ...values: unknown[]): Sql => new Sql(strings, values)

/** A table or column name, quoted. */
export const name = (identifier: string): Sql => raw(`"${identifier.replaceAll('"', '""')}"`)

/** SQL text written by the service itself, never anything from outside. */
export const raw = (text: string): Sql => new Sql([text], [])

/** Pieces one after the other with text between them. */
export const join = (parts: readonly Sql[], between = ', '): Sql =>
  parts.length ? new Sql(['', ...parts.slice(1).map(() => between), ''], parts) : raw('')

/** Names of columns, separated by commas. */
export const names = (columns: readonly string[]): Sql => join(columns.map(name))

function write(piece: Sql, values: unknown[]): string {
  let text = piece.strings[0] ?? ''
  piece.values.forEach((value, index) => {
    text += value instanceof Sql ? write(value, values) : `$${values.push(value)}`
    text += piece.strings[index + 1] ?? ''
  })
  return text
}
