import { showDay, todayIn } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'

/** A stored document whose form shows no date, and what it says by now. */
interface Changed {
  reference: string
  date: string
  /** It names another party than before, or came to nothing, or brings more money. */
  mayBeNew: boolean
}

/**
 * Asks whether a changed document is still about the same business. Some would give the number of one that was only
 * tried, or taken back, to a new sale or to new money, or add the second half of a fee to the receipt of the first: that
 * would keep the date and the taxes of the old one, and count in a month that has passed.
 */
export function demandCorrection(call: Call, { reference, date, mayBeNew }: Changed): void {
  if (!mayBeNew || date >= todayIn(call.session.company.timeZone)) return
  const shown = showDay(date)
  demandYes(call, 'isCorrection', isOlder, { reference, date: shown })
}

const isOlder = '{{reference}} stays dated {{date}}. Is this a correction of it, and nothing new?'
