import type { Row } from '../core/call.ts'

/**
 * Records written as a table: first the names of the fields, separated by blanks, then a line of values for each
 * record. Missing values stay out.
 */
export function rowsOf(fields: string, lines: readonly (readonly unknown[])[]): Row[] {
  const names = fields.split(' ')
  return lines.map((line) =>
    Object.fromEntries(names.map((name, place) => [name, line[place]]).filter(([, value]) => value !== undefined)),
  )
}
