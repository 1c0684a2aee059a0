import { todayIn } from '../../../common/rules/businessDays.ts'
import { ask } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'

/** A stored document whose form shows no date, and what it says by now. */
interface Changed {
  reference: string
  date: string
  /** It names another party than before. */
  isMoved: boolean
  /** It came to nothing before, and does so now. */
  wasNothing: boolean
  isNothing: boolean
}

/**
 * The date of a changed document: its own, since a correction is still about the same business. Some give the number of
 * one that was only tried, or taken back, to a new one, which would count in a month that has passed. Where it may be
 * either, only its user knows.
 */
export function settleDate(call: Call, { reference, date, isMoved, wasNothing, isNothing }: Changed): string {
  const today = todayIn(call.session.company.timeZone)
  if (date >= today || isNothing || !(isMoved || wasNothing)) return date
  const shown = date.split('-').toReversed().join('/')
  return ask(call, 'isNew', isDatedBefore, { reference, date: shown }) ? today : date
}

const isDatedBefore = '{{reference}} is dated {{date}}. Does its number serve for something new, which is dated today?'
