import { figureRuleOf } from '../../common/dictionary/figureRuleOf.ts'
import { longestOf } from '../../common/dictionary/longestOf.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { checkFigure, type FigureRule } from '../../common/rules/checkFigure.ts'
import { type AppError, badRequest } from '../core/appError.ts'
import type { Row } from '../core/call.ts'

/** Refuses a user's figure that his form would have marked. */
export function checkFigures(table: Table, values: Row): void {
  for (const [field, value] of Object.entries(values)) {
    const rule = figureRuleOf(table.columns[field]!)
    if (rule && value !== null) demandFigure(value, rule, field)
  }
}

/** Refuses a figure that its rule forbids, with the limit that it breaks. */
export function demandFigure(value: unknown, rule: FigureRule, field: string): void {
  const fault = checkFigure(value, rule)
  if (typeof fault === 'string') throw badRequest(fault, [field])
  if (fault) throw badRequest(fault.text, [field], { limit: fault.limit })
}

/** The refusal of what the columns can't hold; of texts that are too long it tells the limit. */
export function unstorable(table: Table, record: Row, fields: string[]): AppError {
  const limitOf = (field: string) => {
    const longest = longestOf(table.columns[field]!) ?? Infinity
    return String(record[field]).length > longest ? longest : undefined
  }
  const limit = limitOf(fields[0]!)
  if (!limit) return badRequest('{{fields}} has a value that can not be stored.', fields)
  const alike = fields.filter((field) => limitOf(field) === limit)
  return badRequest('{{fields}}: At most {{limit}} characters.', alike, { limit })
}

/** Refuses a date that lies before the one it follows. A change that touches neither passes. */
export function checkDateOrder(table: Table, values: Row, before: Row = {}): void {
  const record = { ...before, ...values }
  for (const [field, { notBefore }] of Object.entries(table.columns)) {
    if (!notBefore || [field, notBefore].every((one) => record[one] === before[one])) continue
    const [start, end] = [record[notBefore], record[field]] as (string | null | undefined)[]
    if (start && end && end < start) throw badRequest('The end can not lie before the start.', [field, notBefore])
  }
}
