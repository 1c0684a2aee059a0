import { minutesOfDay, type PlacedShift, placeShifts, type Span } from '../../../../common/rules/placeShifts.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { allRanges, type FormRange, isIncomplete } from './formRanges.ts'

/** The first thing wrong with a work day: a missing time before a range that is out of order. */
export function validateScheduleForm(values: Plan): { mark: string; message: string } | undefined {
  if (values.ws_day_type1 !== dayTypes.work) return undefined
  const incomplete = allRanges.find((range) => isIncomplete(values, range))
  if (incomplete) return incomplete
  const shifts = placeShifts(values)
  const wrong = allRanges.find((range) => !isInOrder(range, shifts[range.shift], shifts[0]!))
  return wrong && { mark: wrong.mark, message: 'Invalid data.' }
}

function isInOrder({ shift: place, name }: FormRange, shift: PlacedShift | undefined, first: PlacedShift): boolean {
  const span = shift?.[name]
  if (!span) return true
  const { regular, ot } = shift
  if (span.end === span.start || (place === 1 && span.start < first.regular.end)) return false
  if (name === 'rest') return isInside(span, regular)
  if (name === 'otRest') return !ot || isInside(span, ot)
  // Overtime that reaches round the clock into its own shift's hours is a slip, not a day of more than 24 hours.
  if (name === 'ot') return span.start >= regular.end && span.end <= regular.start + minutesOfDay
  if (name === 'early') return span.end <= regular.start && span.start >= regular.end - minutesOfDay
  return true
}

const isInside = (inner: Span, outer: Span) => outer.start < inner.start && inner.end < outer.end
