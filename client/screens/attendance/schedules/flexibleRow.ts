import type { PlannedEmployee } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { findMisplacedRange } from '../../../../common/rules/findMisplacedRange.ts'
import { dayTypes, type Plan, seenOf } from '../../../../common/rules/plan.ts'
import type { Row } from '../../../core/resource.ts'
import { allRanges, type FormRange, formRanges, isIncomplete, rangeAt, valuesOf } from './formRanges.ts'

/** One employee on one date of the flexible editor. */
export interface FlexibleScheduleRow extends Plan {
  empTitle: string
  isDouble: boolean
  /** Added on the screen and not stored yet. */
  onCreate: boolean
  /** Translation key of why the service refused this day in the last save. */
  refusal: string
  /** The day as it was read, or as it stood in the way of the last save, which the next one then replaces. */
  seen: Partial<Plan>
  /** What a save would have sent when the row was read; empty once that no longer stands in the service. */
  asRead: string
}

const { regular, early, ot, double, doubleEarly, doubleOt, rest, doubleRest } = formRanges
/** The ranges that the editor shows, in the order of their checks. */
const edited = [regular, early, ot, double, doubleEarly, doubleOt, rest, { ...doubleRest, message: rest.message }]

/** The row of a stored plan, or without one an empty work day. */
export function toRow(employee: PlannedEmployee, empTitle: string, date: string, plan?: Plan): FlexibleScheduleRow {
  const row = makeRow(employee, empTitle, date, plan)
  return { ...row, asRead: plan ? JSON.stringify(toRecord(row)) : '' }
}

/** A row that nobody has touched is not saved: it may have changed in the service meanwhile. */
export const isTouched = (row: FlexibleScheduleRow): boolean => JSON.stringify(toRecord(row)) !== row.asRead

const makeRow = (employee: PlannedEmployee, empTitle: string, date: string, plan?: Plan): FlexibleScheduleRow => ({
  ws_employee: employee.emp_id,
  ws_date: date,
  ws_day_type1: plan?.ws_day_type1 ?? dayTypes.work,
  ws_location1: employee.emp_branchid ?? 0,
  ws_timepattern_regular: plan?.ws_timepattern_regular ?? null,
  ws_timepattern_double: plan?.ws_timepattern_double ?? null,
  ...valuesOf(plan ?? {}, allRanges),
  empTitle,
  isDouble: Boolean(plan?.ws_normal_start2 && plan.ws_normal_end2),
  onCreate: !plan,
  refusal: '',
  seen: seenOf(plan),
  asRead: '',
})

/** The first range of a work day that lacks a time or, if the row was touched, is out of order. */
export function validateShiftTimes(row: FlexibleScheduleRow): FormRange | undefined {
  const incomplete = edited.find((range) => isIncomplete(row, range))
  if (incomplete || !isTouched(row)) return incomplete
  const misplaced = rangeAt(findMisplacedRange(row))
  return misplaced && { ...misplaced, message: 'The times are out of order.' }
}

const saved = [
  'ws_employee',
  'ws_date',
  'ws_day_type1',
  'ws_location1',
  'ws_timepattern_regular',
  'ws_timepattern_double',
  // The rest within overtime isn't shown, but goes when the overtime does.
  ...allRanges.flatMap(({ fields }) => fields),
]

/** What is saved of a work day. */
export const toRecord = (row: FlexibleScheduleRow): Row => ({
  ws_pattern: 'd',
  ...Object.fromEntries(saved.map((field) => [field, row[field]])),
})
