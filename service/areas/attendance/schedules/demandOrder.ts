import { findMisplacedRange } from '../../../../common/rules/findMisplacedRange.ts'
import {
  dayTypes,
  patternFields,
  type Plan,
  shiftFields,
  shiftFromPattern,
  timeFieldsOf,
} from '../../../../common/rules/plan.ts'
import { badRequest } from '../../../core/appError.ts'
import type { Row } from '../../../core/call.ts'
import type { SavingRule } from '../../../entities/rules.ts'

const timeFields = shiftFields.flatMap(timeFieldsOf)
const rests = shiftFields.flatMap(({ ranges }) =>
  Object.entries(ranges).flatMap(([name, fields]) => (/rest/i.test(name) ? [fields] : [])),
)

/**
 * Refuses a day whose times a change leaves out of order. Older versions stored such days, which can still be changed in
 * all else. A rest that the change doesn't name may lie beside its shift, where it counts nothing. `whose` tells the day
 * where several are saved at once.
 */
export function demandOrder(plan: Plan, named: Row, stored?: Plan, whose: readonly string[] = []): void {
  const isFree = plan.ws_day_type1 === dayTypes.dayOff || plan.ws_day_type1 === dayTypes.holiday
  if (isFree || !hasChanged(timeFields, plan, stored)) return
  const unseen = rests.flatMap((fields) => (fields.some((field) => named[field]) ? [] : fields))
  const wrong = findMisplacedRange({ ...plan, ...Object.fromEntries(unseen.map((field) => [field, null])) })
  if (wrong) throw outOfOrder([...whose, ...shiftFields[wrong.shift].ranges[wrong.name as 'regular']])
}

/** The same for the times of a pattern. */
export const timePatternRule: SavingRule = {
  prepare(_call, values, before) {
    const pattern = { ...before, ...values }
    const fields = patternFields.map(([, field]) => [`${field}_start`, `${field}_end`])
    if (!hasChanged(fields.flat(), pattern, before)) return
    const wrong = findMisplacedRange(shiftFromPattern(shiftFields[0], pattern))
    if (wrong) throw outOfOrder(fields[patternFields.findIndex(([range]) => range === wrong.name)]!)
  },
}

/** Whether two forms of a plan, or of a pattern, differ in some of their fields. */
export function hasChanged(fields: readonly string[], after: Row = {}, before: Row = {}): boolean {
  // Seconds may be missing.
  const shorten = (value: unknown) =>
    (typeof value === 'string' ? value.replace(/^(\d\d:\d\d):\d\d$/, '$1') : value) || null
  return fields.some((field) => shorten(after[field]) !== shorten(before[field]))
}

const outOfOrder = (fields: string[]) => badRequest('{{fields}}: The times are out of order.', fields)
