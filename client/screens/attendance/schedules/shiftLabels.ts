/*
 * Puts a plan into short labels with a tone. The day type decides first: a day off or a leave
 * gives a single label, and only a work day goes on to its ranges, one label for each that has
 * both times.
 */
import { dayTypes, formerLeaves } from '../../../../common/rules/plan.ts'
import { spoken } from '../../../core/texts.ts'
import { t } from '../../../core/translations.ts'
import { formRanges } from './formRanges.ts'
import type { ShownPlan } from './weekCalendar.ts'

export interface ShiftLabel {
  text: string
  tone: 'neutral' | 'info' | 'success' | 'warning' | 'danger'
}

/**
 * The labels come out in this order, whatever the clock times are.
 */
const labelled = [
  [formRanges.early, 'EarlyOT', 'info'],
  [formRanges.regular, 'ShiftRegular', 'success'],
  [formRanges.ot, 'OT', 'info'],
  [formRanges.doubleEarly, 'EarlyOT', 'info'],
  [formRanges.double, 'ShiftDouble', 'warning'],
  [formRanges.doubleOt, 'OT', 'danger'],
] as const

/** What the week calendar, and a refused row of the editor, say of a plan. Rests and holidays have no label. */
export function shiftLabels(plan: Partial<ShownPlan>): ShiftLabel[] {
  if (plan.ws_day_type1 === dayTypes.dayOff) return [{ text: t('Day Off'), tone: 'neutral' }]
  // A day type found in `formerLeaves` supplies its own word, which goes before the name on the
  // attached leave; the plain word 'Leave' is the last resort.
  const former = formerLeaves[plan.ws_day_type1 ?? 0]
  if (former || plan.ws_day_type1 === dayTypes.leave)
    return [{ text: t(former ?? plan.wsLeave?.Approval.approval_name1 ?? 'Leave'), tone: 'warning' }]
  if (plan.ws_day_type1 !== dayTypes.work) return []
  return labelled.flatMap(([{ fields }, word, tone]) => {
    const [start, end] = fields.map((field) => plan[field])
    return start && end ? [{ text: `${t(word)}: ${toLabelTime(start)} - ${toLabelTime(end)}`, tone }] : []
  })
}

/** "8 a.m.", "8.05 a.m.", "12.30 p.m."; Thai and Chinese read the clock to 24. */
function toLabelTime(time: string): string {
  if (spoken() !== 'en') return time.slice(0, 5)
  const [hour, minute] = [Number(time.slice(0, 2)), time.slice(3, 5)]
  // The remainder is 0 at midnight and noon, hence the 12: "00:30" gives "12.30 a.m." and "13:05"
  // gives "1.05 p.m.".
  return `${hour % 12 || 12}${minute === '00' ? '' : `.${minute}`} ${hour < 12 ? 'a.m.' : 'p.m.'}`
}
