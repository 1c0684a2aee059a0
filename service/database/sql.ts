import { badRequest } from '../core/appError.ts'

/** What the database takes with one statement. */
export const mostValues = 65_535
export const tooManyValues = () => badRequest('Too many records were found. Please narrow your search.')

/** A piece of SQL with its bound values. Made only by `sql`, so nothing from outside becomes SQL text. */
export class Sql {
  readonly strings: readonly string[]
  readonly values: readonly unknown[]

  constructor(strings: readonly string[], values: readonly unknown[]) {
    this.strings = strings
    this.values = values
  }

  /** Text with $1, $2 … and the values in that order. A name lets a connection keep the plan. */
  toQuery(): { name?: string; text: string; values: unknown[] } {
    const values: unknown[] = []
    const text = write(this, values)
    if (values.length > mostValues) throw tooManyValues()
    return { text, values }
  }
}

/** SQL as a template: values are bound, other pieces of SQL are put in place. */
export const sql = (strings: TemplateStringsArray, ...values: unknown[]): Sql => new Sql(strings, values)

/** A table or column name, quoted. */
export const name = (identifier: string): Sql => raw(quote(identifier))

/** The same as text, for scripts. */
export const quote = (identifier: string): string => `"${identifier.replaceAll('"', '""')}"`

/** SQL text written by the service itself, never anything from outside. */
export const raw = (text: string): Sql => new Sql([text], [])

/** Pieces one after the other with text between them. */
export const join = (parts: readonly Sql[], between = ', '): Sql =>
  parts.length ? new Sql(['', ...parts.slice(1).map(() => between), ''], parts) : raw('')

/** Names of columns, separated by commas. */
export const names = (columns: readonly string[]): Sql => join(columns.map(name))

/** What an update sets: columns with their new values. */
export const assign = (values: object): Sql =>
  join(Object.entries(values).map(([column, value]) => sql`${name(column)} = ${value}`))

/** Stands in a fixed statement for the value that each use brings along, counted from 0. */
export class Slot {
  readonly place: number

  constructor(place: number) {
    this.place = place
  }
}

/**
 * A slot that holds a list of an SQL type. The planner doesn't see its length, so it keeps its plan also for short
 * lists.
 */
export const listSlot = (place: number, type: string): Sql =>
  sql`(select ${new Slot(place)}::${raw(type)}[])::${raw(type)}[]`

/**
 * A statement whose text never changes: it is written once, and each connection plans it once. For what is sent
 * hundreds of times a second. It names the columns that it answers: "*" has another order in an older company, and the
 * database refuses a plan whose answer changes.
 */
export function fixed(name: string, piece: Sql): (...given: unknown[]) => Sql {
  const { text, values } = piece.toQuery()
  return (...given) =>
    new Fixed(
      name,
      text,
      values.map((value) => (value instanceof Slot ? given[value.place] : value)),
    )
}

class Fixed extends Sql {
  readonly name: string

  constructor(name: string, text: string, values: unknown[]) {
    super([text], values)
    this.name = name
  }

  override toQuery() {
    return { name: this.name, text: this.strings[0]!, values: [...this.values] }
  }
}

function write(piece: Sql, values: unknown[]): string {
  let text = piece.strings[0] ?? ''
  piece.values.forEach((value, index) => {
    text += value instanceof Sql ? write(value, values) : `$${values.push(value)}`
    text += piece.strings[index + 1] ?? ''
  })
  return text
}
