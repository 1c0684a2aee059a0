import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { raw, type Sql, sql } from '../../../database/sql.ts'
import { type Day, keyOf, selectDays } from './storedPlans.ts'

/** The holidays in force as a query in brackets, with the columns `scheme`, `first` and `last`. */
export const activeHolidays = raw(`(
  select hol_scheme_id as scheme, hol_datehols as first, greatest(hol_datehols, hol_datehols_to) as last
  from thp_holidays where hol_flag = 1 and hol_sys_delete_flag = 0)`)

/** All holidays of a scheme as one `datemultirange`. */
export const holidaysOf = (scheme: number | null): Sql =>
  sql`coalesce((select range_agg(daterange(first, last, '[]')) from ${activeHolidays} holidays
    where scheme = ${scheme}), '{}')`

/** Which of some days are holidays of their employees, by `keyOf`. */
export async function findHolidays({ db }: Call, days: readonly Day[]): Promise<Set<string>> {
  const found = await db.rows<Day>(sql`select distinct ws_employee, ws_date from ${selectDays(days)} days
    join thp_employee on emp_id = ws_employee
    join ${activeHolidays} holidays on scheme = emp_holiday_scheme and ws_date between first and last`)
  return new Set(found.map(keyOf))
}

/** Begins the plans of many days at once: those on a holiday of their employee are holidays. */
export async function keepHolidays(call: Call, days: readonly Day[]): Promise<(day: Plan) => Plan> {
  const holidays = await findHolidays(call, days)
  return (day) => (holidays.has(keyOf(day)) ? { ...day, ws_day_type1: dayTypes.holiday } : day)
}
