import { noRecord } from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { type CheckField, pairs } from '../../../common/rules/sheetPairs.ts'
import { recalculate, type TimeCard } from './timeCard.ts'

type Times = TimeCard['times']

/** Lets the times of two slots change places, and works the hours out anew. False when their order forbids it. */
export function exchangeTimes(card: TimeCard, source: CheckField, target: CheckField): boolean {
  const exchanged = { ...card.times, [source]: card.times[target], [target]: card.times[source] }
  if (!stands(exchanged, source, target)) return false
  card.times = exchanged
  recalculate(card)
  return true
}

/** Judges the times after the exchange. Their texts sort as the times do. */
function stands(times: Times, source: CheckField, target: CheckField): boolean {
  const [dropped, displaced] = [times[target], times[source]]
  if (dropped === noRecord || displaced === noRecord) return true
  const [from, to] = [pairOf(source), pairOf(target)]
  if (target === to.end) return times[to.start] !== noRecord && times[to.start] <= dropped
  if (from === to) return displaced > dropped
  const [endLeft, endFound] = [times[from.end], times[to.end]]
  return (endLeft === noRecord || dropped > endLeft) && (endFound === noRecord || dropped < endFound)
}

const pairOf = (field: CheckField) => pairs.find(({ start, end }) => field === start || field === end)!
