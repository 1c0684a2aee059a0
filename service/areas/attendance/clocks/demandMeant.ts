import { isFarFromPlan } from '../../../../common/rules/isFarFromPlan.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import { minuteAt } from '../../../../common/rules/wallClock.ts'
import { demandYes } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'

/**
 * Asks about typed times that come to mean a moment far from what was planned, or from the sheet's other `times`: "6:00"
 * may stand for six in the evening. `zone` is that of the screen on which they were typed.
 */
export function demandMeant(
  call: Call,
  instants: readonly number[],
  plans: readonly DayPlan[],
  zone: string,
  times?: readonly number[],
): void {
  const { timeZone } = call.session.company
  const far = instants.filter((at) => isFarFromPlan(at, plans, timeZone, times))
  if (!far.length) return
  const named = far.map((at) => minuteAt(zone, at).replace(/^(\d+)-(\d+)-(\d+)/, '$3/$2/$1'))
  demandYes(call, 'isMeant', areFar, { times: named.join(', ') })
}

const areFar = 'Unusual times: {{times}}. Is this right?'
