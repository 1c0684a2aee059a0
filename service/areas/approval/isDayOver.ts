import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call } from '../../core/call.ts'
import { join, name, type Sql, sql } from '../../database/sql.ts'
import { longestNight } from '../attendance/clocks/divideClocks.ts'

/**
 * Condition on a time sheet: its day is over, and so is a night that was planned for it. Whoever came unplanned and hasn't
 * left may be at work as long as his out would still count for that day. Whoever decides at four in the morning would take
 * those at work for people who forgot to clock out.
 */
export const isDayOver = ({ session: { company } }: Call): Sql =>
  sql`time_checkdate < ${todayIn(company.timeZone)} and coalesce(
    (select greatest(${join([endOf('1'), endOf('2')])}) at time zone ${company.timeZone} from thp_workschedule
      where ws_employee = time_empid and ws_date = time_checkdate and ws_sys_delete_flag = 0),
    case when time_checkout is null then time_checkin + ${longestNight / 1000} * interval '1 second' end, '-infinity') <= now()`

/** When a planned shift ends, on the company's walls. */
function endOf(shift: string): Sql {
  const [start, end] = [name(`ws_normal_start${shift}`), name(`ws_normal_end${shift}`)]
  return sql`ws_date + ${end} + case when ${end} <= ${start} then interval '1 day' else interval '0' end`
}
