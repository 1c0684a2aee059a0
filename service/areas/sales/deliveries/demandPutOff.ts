import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { demandYes } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'
import type { Sale } from '../prepareSale.ts'

type Dated = Pick<Sale['header'], 'hd_refno' | 'hd_trandate'>

/**
 * Asks before an order whose day has come moves to a later one. Whoever orders the same each day may have taken the last
 * order for the next: what was brought by it would never be invoiced.
 */
export function demandPutOff(call: Call, { hd_refno: reference, hd_trandate: former }: Dated, later: string): void {
  if (later <= former || former > todayIn(call.session.company.timeZone)) return
  demandYes(call, 'isPutOff', moves, { reference, date: showDay(former), later: showDay(later) })
}

const moves = '{{reference}} moves from {{date}} to {{later}}. Is it only put off, and no new order?'
