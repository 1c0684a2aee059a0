import type { EmployeeAttendance, ReportedPlan, TimeSheet } from '../../../common/actions/hranalytics/reportRows.ts'
import { type Employment, isEmployed } from '../../../common/rules/isEmployed.ts'
import { dayTypes, shiftFields, type TimeField } from '../../../common/rules/plan.ts'
import { checkFields, pairs } from '../../../common/rules/sheetPairs.ts'
import type { Call } from '../../core/call.ts'
import { join, name, names, type Sql, sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { isDayOver } from '../approval/isDayOver.ts'
import { asDay, employeeColumns, type Scope } from './scope.ts'

const periodTimes: TimeField[] = shiftFields.flatMap(({ ranges }) => [...ranges.early, ...ranges.regular, ...ranges.ot])

/** The planned times that somebody can be late for: a day of leave has none. */
export const dueTimes = (...more: TimeField[]): Sql =>
  join(
    [...periodTimes, ...more].map(
      (field) => sql`case when ws_day_type1 <> ${dayTypes.leave} then ${name(field)} end as ${name(field)}`,
    ),
  )

/** The plans of a scope with their employees, as the `from` and `where` of a query. */
export const plansOf = ({ people, from, to }: Scope, joined: Sql = sql``): Sql =>
  sql`thp_employee join thp_workschedule on ws_employee = emp_id ${joined}
    where ${people} and ws_date between ${from} and ${to} and ws_sys_delete_flag = 0`

/** The hours of a sheet that are paid. */
export const roundedHours = names(pairs.map(({ rounded }) => rounded))

/**
 * Whether a sheet lacks a time and so has no hours for the other one: not yet while its day goes on, since he may be at
 * work. Null where both are there, or somebody has decided on the day and so has seen it.
 */
const lacksTime = (call: Call): Sql => {
  const isHalf = pairs.map(
    ({ start, end, rounded }) => sql`num_nonnulls(${names([start, end])}) = 1 and coalesce(${name(rounded)}, 0) = 0`,
  )
  return sql`case when time_approval_status is null and (${join(isHalf, ' or ')}) then ${isDayOver(call)} end as lacks_time`
}

/** What each report reads of plans and sheets. */
const columnsFor = {
  punctuality: {
    plan: dueTimes(),
    sheet: () =>
      names([
        ...checkFields.flatMap((field) => [field, `${field}_loc_addr`, `${field}_last_mod_by`]),
        'time_checkin_lat',
        'time_checkin_lon',
        'time_checkin_location',
        ...pairs.map(({ raw }) => raw),
      ]),
  },
  overtime: {
    plan: names(periodTimes),
    sheet: (call: Call) => sql`${names(['time_checkin', 'time_checkout'])}, ${lacksTime(call)}`,
  },
}

/** The employees of a scope, each with his plans and sheets; of those who have left only who has any. */
export async function readAttendance(
  call: Call,
  scope: Scope,
  report: keyof typeof columnsFor,
): Promise<EmployeeAttendance[]> {
  const { plan, sheet } = columnsFor[report]
  const [employees, plans, sheets] = await Promise.all([
    readAll<EmployeeAttendance & Employment & { emp_active: number }>(
      call.db,
      sql`select ${employeeColumns}, emp_id as ws_employee, emp_workpattern_day, emp_active, emp_datejoined,
          emp_dateresigned, emp_dateretired, emp_daterejoined from thp_employee
        where ${scope.people} order by emp_code`,
    ),
    readAll<ReportedPlan>(
      call.db,
      sql`select ws_employee, ${asDay('ws_date')}, ws_day_type1, ${plan},
          case when ws_day_type2 is null then 0 when ws_day_type1 = ${dayTypes.leave} then ws_day_type1
            else ws_day_type2 end as ws_day_type2
        from ${plansOf(scope)} order by thp_workschedule.ws_date`,
    ),
    readAll<TimeSheet & { time_empid: number }>(
      call.db,
      sql`select time_id, time_empid, ${asDay('time_checkdate')}, time_approval_status, ${roundedHours},
          ${sheet(call)}
        from thp_employee join thp_timesheet on time_empid = emp_id
        where ${scope.people} and time_checkdate between ${scope.from} and ${scope.to} and time_sys_delete_flag = 0
        order by thp_timesheet.time_checkdate`,
    ),
  ])
  const time_zone = call.session.company.timeZone
  const rows = new Map(
    employees.map((row) => [
      row.emp_id,
      { ...row, time_zone, WorkSchedules: [] as ReportedPlan[], TimeSheets: [] as TimeSheet[] },
    ]),
  )
  for (const one of plans) rows.get(one.ws_employee)?.WorkSchedules.push(one)
  for (const one of sheets) rows.get(one.time_empid)?.TimeSheets.push(one)
  const works = (row: Employment & { emp_active: number }) =>
    row.emp_active === 1 && (isEmployed(row, scope.from) || isEmployed(row, scope.to))
  return [...rows.values()].filter((row) => works(row) || row.WorkSchedules.length || row.TimeSheets.length)
}
