import { todayIn } from '../../../common/rules/businessDays.ts'
import { shiftFields, type TimeField } from '../../../common/rules/plan.ts'
import type { Call } from '../../core/call.ts'
import { join, name, type Sql, sql } from '../../database/sql.ts'
import { longestNight } from '../attendance/clocks/divideClocks.ts'

/**
 * Condition on a time sheet: its day is over, and so is a night that was planned for it, with its overtime. Whoever came
 * unplanned and hasn't left may be at work as long as his out would still count for that day. Whoever decides at four in
 * the morning would take those at work for people who forgot to clock out.
 */
export const isDayOver = ({ session: { company } }: Call): Sql =>
  sql`time_checkdate < ${todayIn(company.timeZone)} and coalesce(
    (select greatest(${join(plannedEnds)}) at time zone ${company.timeZone} from thp_workschedule
      where ws_employee = time_empid and ws_date = time_checkdate and ws_sys_delete_flag = 0),
    case when time_checkout is null then time_checkin + ${longestNight / 1000} * interval '1 second' end, '-infinity') <= now()`

/** When a time of a shift comes after its start, on the company's walls. */
const momentOf = (start: TimeField, time: TimeField): Sql =>
  sql`ws_date + ${name(time)} + case when ${name(time)} <= ${name(start)} then interval '1 day' else interval '0' end`

const plannedEnds = shiftFields.flatMap(({ ranges: { regular, ot } }) =>
  [regular[1], ot[1]].map((end) => momentOf(regular[0], end)),
)
