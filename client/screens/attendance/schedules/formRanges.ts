import type { MisplacedRange } from '../../../../common/rules/findMisplacedRange.ts'
import {
  type Plan,
  type RangeFields,
  type RangeName,
  shiftFields,
  shiftFromPattern,
} from '../../../../common/rules/plan.ts'
import type { Row } from '../../../core/resource.ts'

/** One pair of times in the forms of flexible schedules. */
export interface FormRange {
  shift: 0 | 1
  name: RangeName
  fields: RangeFields
  /** Field that is true while the range is switched on; a shift's own times have none. */
  flag?: string
  /** Field that is true while the range is marked wrong. */
  mark: string
  /** What is said when only one of its times is set. */
  message: string
}

const range = (shift: 0 | 1, name: RangeName, mark: string, title: string, flag?: string): FormRange => ({
  shift,
  name,
  fields: shiftFields[shift].ranges[name]!,
  flag,
  mark,
  message: `${title}, Please enter "from time" and "to time"`,
})

/** In the order in which the week calendar shows and checks them. */
export const formRanges = {
  regular: { ...range(0, 'regular', 'reghasError', ''), message: 'Regular shift cannot be blank' },
  rest: range(0, 'rest', 'regReshasError', 'Rest Time', 'isRegRestTime'),
  ot: range(0, 'ot', 'regOthasError', 'Regular OT', 'isRegOt'),
  otRest: range(0, 'otRest', 'regOtReshasError', 'Regular Rest OT', 'isRegRestOt'),
  early: range(0, 'early', 'regEarlyhasError', 'Regular early OT', 'isRegEarlyOT'),
  double: range(1, 'regular', 'douhasError', 'Double shift'),
  doubleRest: range(1, 'rest', 'douReshasError', 'Double Rest Time', 'isDouRestTime'),
  doubleOt: range(1, 'ot', 'douOthasError', 'Double OT', 'isDouOT'),
  doubleEarly: range(1, 'early', 'douEarlyhasError', 'Double early OT', 'isDouEarlyOT'),
} satisfies Record<string, FormRange>

export const allRanges: readonly FormRange[] = Object.values(formRanges)
/** The pair of times that was found out of order. */
export const rangeAt = (found?: MisplacedRange): FormRange | undefined =>
  found && allRanges.find(({ shift, name }) => shift === found.shift && name === found.name)

export const rangesOf = (shift: 0 | 1): FormRange[] => allRanges.filter((one) => one.shift === shift)

/** The times of some ranges as a form holds them: "HH:mm" or null, switched on where both are set, unmarked. */
export function valuesOf(plan: Partial<Plan>, ranges: readonly FormRange[]): Row {
  const values: Row = {}
  for (const { fields, flag, mark } of ranges) {
    for (const field of fields) values[field] = plan[field]?.slice(0, 5) ?? null
    if (flag) values[flag] = fields.every((field) => plan[field])
    values[mark] = false
  }
  return values
}

/** Gives a shift the times of a time pattern; without one it is emptied. */
export function fillShift(values: Plan, shift: 0 | 1, pattern?: Row): void {
  const taken = pattern ? shiftFromPattern(shiftFields[shift], pattern) : {}
  Object.assign(values, valuesOf(taken, rangesOf(shift)), { [shiftFields[shift].pattern]: pattern?.wpt_id ?? null })
}

/** Switches a range on or off, and empties it either way. A rest within overtime goes with the overtime. */
export function isShow(values: Plan, toggled: FormRange): void {
  const isOn = !values[toggled.flag!]
  const emptied = toggled === formRanges.ot ? [toggled, formRanges.otRest] : [toggled]
  const hadTimes = emptied.some(({ fields }) => fields.some((field) => values[field]))
  Object.assign(values, valuesOf({}, emptied), { [toggled.flag!]: isOn })
  if (hadTimes) values[shiftFields[toggled.shift].pattern] = null
}

/** The regular shift lacks a time, or another range has only one of its two. */
export const isIncomplete = (values: Plan, { fields: [start, end] }: FormRange): boolean =>
  start === formRanges.regular.fields[0] ? !values[start] || !values[end] : !values[start] !== !values[end]
