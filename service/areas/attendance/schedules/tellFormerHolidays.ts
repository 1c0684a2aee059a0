import type { Told } from '../../../../common/actions/replies.ts'
import { firstOfMonth, showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import type { Call, Row } from '../../../core/call.ts'
import { names, sql } from '../../../database/sql.ts'
import { holidaysOf } from './holidays.ts'

/**
 * A move to a place with other holidays is often entered some days later. Who kept those already counts as absent, and
 * who worked on a former one is paid as on a holiday: tells on which days his clocks say so.
 */
export async function tellFormerHolidays({ db, session }: Call, employee: Row): Promise<readonly Told[]> {
  const today = todayIn(session.company.timeZone)
  const days = await db.rows<{ ws_date: string }>(sql`
    select ws_date from thp_workschedule
      left join thp_timesheet on time_empid = ws_employee and time_checkdate = ws_date and time_sys_delete_flag = 0,
      lateral (select coalesce(num_nonnulls(${names(checkFields)}), 0) > 0 as is_clocked,
        ws_date <@ ${holidaysOf(employee.emp_holiday_scheme as number | null)} as is_holiday) found
    where ws_employee = ${employee.emp_id} and ws_date >= ${firstOfMonth(today, -1)} and ws_date < ${today}
      and ws_sys_delete_flag = 0
      and (ws_day_type1 = ${dayTypes.work} and is_holiday and not is_clocked
        or ws_day_type1 = ${dayTypes.holiday} and is_clocked and not is_holiday)
    order by ws_date`)
  const shown = someOf(days.map(({ ws_date }) => showDay(ws_date))).join(', ')
  return days.length ? [{ text: areFormer, values: { days: shown } }] : []
}

const areFormer =
  'Past days that are still planned by the former holidays: {{days}}. If this employee had moved by then, correct them in "Flexible Work Schedule Calendar".'
