import { findMisplacedRange } from '../../../../common/rules/findMisplacedRange.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { allRanges, isIncomplete, rangeAt } from './formRanges.ts'

/** The first thing wrong with a work day: a missing time before a range that is out of order. */
export function validateScheduleForm(values: Plan): { mark: string; message: string } | undefined {
  if (values.ws_day_type1 !== dayTypes.work) return undefined
  const incomplete = allRanges.find((range) => isIncomplete(values, range))
  if (incomplete) return incomplete
  const wrong = rangeAt(findMisplacedRange(values))
  return wrong && { mark: wrong.mark, message: 'Invalid data.' }
}
