/*
 * Builds the punctuality listing as one query of two halves: days that have a plan, and days with
 * clocked times but no plan. Both halves go through the same select list, so their columns agree
 * for the union. The joins that find department and clocks are shared too.
 */
import type { PunctualityListingRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { checkFields } from '../../../common/rules/sheetPairs.ts'
import type { Call } from '../../core/call.ts'
import { join, name, names, type Sql, sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { dueTimes, plansOf, roundedHours } from './readAttendance.ts'
import { employeeColumns, employeeTitle, type Scope } from './scope.ts'

const clocks = ['time_checkin', 'time_checkout', 'time_checkin2', 'time_checkout2']

/** The clock that a time of the sheet stands for; none for a time that was set by hand. */
const clockOf = (alias: string, field: string) => {
  // Raw clocks are matched by their date and time in UTC, so the sheet's time is turned to UTC
  // first. The limit keeps two equal clocks from doubling the row, and `on true` keeps the row
  // when there is none.
  const [clock, at] = [name(alias), sql`(${name(field)} at time zone 'UTC')`]
  return sql`left join lateral (select clock_type, clock_station from thp_rawtimesheet
    where clock_empid = emp_id and clock_date = ${at}::date and clock_time = ${at}::time and clock_sys_delete_flag = 0
    limit 1) ${clock} on true`
}

const wasClocked = sql`num_nonnulls(${names(checkFields)}) > 0`

/** Every plan day of a scope beside its sheet, and each day worked without a plan, in the company's wall times. */
export function readPunctuality(call: Call, scope: Scope): Promise<PunctualityListingRow[]> {
  const zone = call.session.company.timeZone
  // The result is wall time in spite of its Z: 01:00 UTC in a zone eight hours ahead becomes
  // 09:00:00.000Z.
  const wallTimes = [...clocks, 'time_rest_checkin', 'time_rest_checkout'].map(
    (field) => sql`to_char(${name(field)} at time zone ${zone},
      'YYYY-MM-DD"T"HH24:MI:SS".000Z"') as ${name(field)}`,
  )
  const more = sql`left join thp_department on dept_id = emp_deptid
    ${clockOf('arrival', 'time_checkin')} ${clockOf('departure', 'time_checkout')}`
  const inPeriod = sql`time_checkdate between ${scope.from} and ${scope.to} and time_sys_delete_flag = 0`
  // The period of the sheet belongs in the join condition. In the `where` it would drop the plan
  // days that have no sheet.
  const planned = plansOf(
    scope,
    sql`left join thp_timesheet on time_empid = emp_id and time_checkdate = ws_date and ${inPeriod} ${more}`,
  )
  // Joining on false leaves every plan column null, which gives this half the columns of the
  // other. A deleted plan does not count as one.
  const unplanned = sql`thp_employee join thp_timesheet on time_empid = emp_id
    left join thp_workschedule on false ${more}
    where ${scope.people} and ${inPeriod} and ${wasClocked} and not exists (select from thp_workschedule plan
      where plan.ws_employee = emp_id and plan.ws_date = time_checkdate and plan.ws_sys_delete_flag = 0)`
  // A null day type marks a day without a plan, while 0 marks a plan without a type. A plan
  // without start times counts as ahead until midnight at the start of its day.
  const rowsOf = (days: Sql) =>
    sql`select ${employeeColumns}, ${employeeTitle} as emp_title, dept_deptname,
      case when ws_date is not null then coalesce(ws_day_type1, 0) end as ws_day_type1,
      coalesce(ws_date, time_checkdate) || 'T00:00:00.000Z' as ws_date,
      ${dueTimes('ws_rest_start', 'ws_rest_end')}, ${join(wallTimes)},
      ${names(clocks.map((field) => `${field}_loc_addr`))}, ${roundedHours}, time_approval_status,
      ${wasClocked} as is_clocked,
      ws_date + coalesce(ws_normal_start1, ws_normal_start2, '00:00') > now() at time zone ${zone} as is_ahead,
      arrival.clock_type as clockin_action, departure.clock_type as clockout_action,
      arrival.clock_station as station_id_in, departure.clock_station as station_id_out from ${days}`
  return readAll(call.db, sql`${rowsOf(planned)} union all ${rowsOf(unplanned)} order by emp_code, ws_date`)
}
