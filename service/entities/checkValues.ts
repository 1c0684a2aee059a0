import { figureRuleOf } from '../../common/dictionary/figureRuleOf.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { checkFigure } from '../../common/rules/checkFigure.ts'
import { badRequest } from '../core/appError.ts'
import type { Row } from '../core/call.ts'

/** Refuses a user's figure that his form would have marked. */
export function checkFigures(table: Table, values: Row): void {
  for (const [field, value] of Object.entries(values)) {
    const rule = figureRuleOf(table.columns[field]!)
    const fault = rule && value !== null && checkFigure(value, rule)
    if (fault) throw badRequest(fault, [field])
  }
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
