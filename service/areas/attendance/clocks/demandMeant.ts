import { isFarFromPlan } from '../../../../common/rules/isFarFromPlan.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import { minuteAt } from '../../../../common/rules/wallClock.ts'
import { demandYes } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'

/**
 * Asks about typed times that come to mean a moment far from what was planned: "6:00" may stand for six in the evening.
 * `zone` is that of the screen on which they were typed.
 */
export function demandMeant(call: Call, instants: readonly number[], plans: readonly DayPlan[], zone: string): void {
  const { timeZone } = call.session.company
  const far = instants.filter((at) => isFarFromPlan(at, plans, timeZone))
  if (!far.length) return
  const times = far.map((at) => minuteAt(zone, at).replace(/^(\d+)-(\d+)-(\d+)/, '$3/$2/$1'))
  demandYes(call, 'isMeant', areFar, { times: times.join(', ') })
}

const areFar = 'Far from the planned times: {{times}}. Is this right?'
