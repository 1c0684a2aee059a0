import { todayIn } from '../../../common/rules/businessDays.ts'
import { ask } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import type { Kept } from './keepStored.ts'
import type { SaleKind } from './saleKinds.ts'
import type { SentHeader, SentRow } from './sentDocument.ts'

/**
 * The date of a changed document. An invoice keeps its own, since a correction is still the same sale. Some give the
 * number of one that was only tried, or taken back, to a later sale: that would count in a month that is long past. Only
 * its user knows which of the two he does when it goes to another customer or had sold nothing.
 */
export function settleDate(
  call: Call,
  kind: SaleKind,
  sent: SentHeader,
  rows: readonly SentRow[],
  old: Kept | undefined,
): string {
  if (!kind.keepsDate || !old) return sent.hd_trandate
  const { hd_trandate: date, hd_refno: reference } = old
  const today = todayIn(call.session.company.timeZone)
  const mayBeOther = old.hd_customer !== sent.hd_customer || !sells(old.lines)
  if (date >= today || !mayBeOther || !sells(rows)) return date
  const shown = date.split('-').toReversed().join('/')
  return ask(call, 'isOfToday', isDatedBefore, { reference, date: shown }) ? today : date
}

const sells = (lines: readonly { dt_qty: number }[]) => lines.some(({ dt_qty }) => dt_qty)

const isDatedBefore = '{{reference}} is dated {{date}}. Is this a new sale, which gets the date of today?'
