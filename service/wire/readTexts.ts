import type { Row } from '../core/call.ts'

/** The fields of a form. They can carry only texts, and "null" for no value. */
export const readTexts = (fields: Iterable<readonly [string, unknown]>): Row =>
  Object.fromEntries(Array.from(fields, ([field, value]) => [field, value === 'null' ? null : value]))
