import type { Told } from '../../../../common/actions/replies.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import type { Call } from '../../../core/call.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import { activeHolidays } from './holidays.ts'

/**
 * Names who works on holidays by some plans as nobody has chosen his holiday scheme: an import leaves it open, and he
 * would be missed on every holiday.
 */
export async function tellWithoutHolidays({ db }: Call, isMeant: Sql): Promise<readonly Told[]> {
  const found = await db.rows<{ name: string }>(sql`
    select ${employeeName} as name from thp_employee where emp_holiday_scheme is null and emp_id in (
      select ws_employee from thp_workschedule join ${activeHolidays} holidays on ws_date between first and last
      where ws_day_type1 = ${dayTypes.work} and ws_sys_delete_flag = 0 and ${isMeant})
    order by emp_code`)
  const names = someOf(found.map(({ name }) => name)).join(', ')
  return found.length ? [{ text: workOnHolidays, values: { count: found.length, names } }] : []
}

const workOnHolidays = 'Employees without a holiday scheme who are planned to work on holidays: {{count}} ({{names}}).'
