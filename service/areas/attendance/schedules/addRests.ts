import { isMisplaced } from '../../../../common/rules/findMisplacedRange.ts'
import { type Plan, shiftFields } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { names, sql } from '../../../database/sql.ts'
import { hasChanged } from './demandOrder.ts'
import { weekdays } from './readWeeks.ts'

const days = names(weekdays.map((day) => `wpd_${day}`))

/**
 * The forms of the month calendars show no rests, and nobody means to pay them. A shift that gets its times there has the
 * rest of the time pattern with these times, or none where that has none: of several that of its employee's own week,
 * else the one with the rest that it has. With times of no pattern it keeps its rest, unless no work follows that.
 */
export async function addRests({ db }: Call, sent: Plan, stored?: Plan): Promise<Plan> {
  const plan = { ...sent }
  for (const [shift, { ranges }] of shiftFields.entries()) {
    const [[start, end], [from, to]] = [ranges.regular, ranges.rest]
    const isSet = sent[start] && sent[end] && hasChanged([start, end], sent, stored)
    if (!isSet || from in sent) continue
    const isBeside = isMisplaced({ ...stored, ...sent }, { shift: shift as 0 | 1, name: 'rest' })
    const pattern = await db.row<{ starts: string | null; ends: string | null }>(sql`
      select wpt_rest_time_start as starts, wpt_rest_time_end as ends from thp_workpattern_time
      where wpt_start_time_start = ${sent[start]} and wpt_start_time_end = ${sent[end]} and wpt_sys_delete_flag = 0
      order by exists (select from thp_employee
        join thp_workpattern_day on wpd_id in (emp_workpattern_day, emp_workpattern_day2)
        where emp_id = ${sent.ws_employee} and wpt_id in (${days})) desc,
        coalesce(wpt_rest_time_start = ${stored?.[from] ?? null}, false) desc, wpt_flag desc, wpt_id limit 1`)
    const { starts, ends } = pattern ?? { starts: null, ends: null }
    if (pattern || isBeside)
      Object.assign(plan, starts && ends ? { [from]: starts, [to]: ends } : { [from]: null, [to]: null })
  }
  return plan
}
