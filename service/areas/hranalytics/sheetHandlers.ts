/*
 * Answers two reports on employees and hands out the service's map tile settings. Each report
 * first turns its search into a scope, which settles whom the caller reaches and for which days,
 * and then joins those employees to time sheets, approved leave or single clocks. The sheets and
 * the leave stay two separate lists, while the places of the whereabouts are derived from the
 * clocks already read.
 */
import type { sheetAnalyses } from '../../../common/actions/hranalytics/analyses.ts'
import { reportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import type { ActualLeave, ActualSheet, CheckIn } from '../../../common/actions/hranalytics/reportRows.ts'
import { checkFields } from '../../../common/rules/sheetPairs.ts'
import type { Handlers } from '../../core/call.ts'
import { names, raw, sql } from '../../database/sql.ts'
import { hasLeft } from '../../entities/hasLeft.ts'
import { readAll } from '../../entities/readAll.ts'
import { roundedHours } from './readAttendance.ts'
import { withApprovedLeave } from './readLeaveDays.ts'
import { asDay, employeeColumns, isClockedIn, scopeOf, withClocks } from './scope.ts'

/**
 * A left join, so that employees without a department stay in the report.
 */
const withDepartment = raw('left join thp_department on dept_id = emp_deptid')
const withSheets = raw('join thp_timesheet on time_empid = emp_id and time_sys_delete_flag = 0')

export const sheetHandlers: Handlers<typeof sheetAnalyses> = {
  async actualAnalysisReport(call, search) {
    const { people, from, to } = scopeOf(call, reportRoutes.actual, search)
    // The order names the table of time_checkdate, since the bare name would mean the text that
    // asDay puts out under it.
    const data = await readAll<ActualSheet>(
      call.db,
      sql`select ${employeeColumns}, dept_deptname, ${asDay('time_checkdate')}, ${roundedHours}, time_approval_status,
          ${names(checkFields.flatMap((field) => [field, `${field}_loc_addr`]))}
        from thp_employee ${withSheets} ${withDepartment}
        where ${people} and time_checkdate between ${from} and ${to} order by emp_code, thp_timesheet.time_checkdate`,
    )
    // The scope holds people who have left, so leave is also measured against the day it starts
    // on.
    const leaves = await readAll<ActualLeave>(
      call.db,
      sql`select ${employeeColumns}, dept_deptname, ${asDay('aprdt_start_date')}, approval_name1
        from thp_employee ${withApprovedLeave} ${withDepartment}
        where ${people} and aprdt_start_date between ${from} and ${to} and not ${hasLeft(raw('aprdt_start_date'))}
        order by emp_code, approval_request_detail.aprdt_start_date, aprq_no`,
    )
    return { data, leaves, time_zone: call.session.company.timeZone }
  },

  async getEmployeeWhereabouts(call, { dateSearchFrom: dateFrom, dateSearchTo: dateTo, employeeIds, ...search }) {
    const scope = scopeOf(call, reportRoutes.whereabouts, { ...search, dateFrom, dateTo, employee: employeeIds })
    // All clocks: a time sheet has no room for the places between somebody's first and last one.
    const data = await readAll<CheckIn>(
      call.db,
      sql`select (clock_date + clock_time) at time zone 'UTC' as time_checkin, clock_location as time_checkin_location,
          clock_latitude as time_checkin_lat, clock_longitude as time_checkin_lon,
          (select to_json(named) from (select ${employeeColumns}) named) as "Employee"
        from thp_employee ${withClocks}
        where ${scope.people} and ${isClockedIn(scope)} and clock_latitude is not null and clock_longitude is not null
        order by emp_code, thp_rawtimesheet.clock_date, clock_time`,
    )
    // Without time and employee, equal places give equal JSON and fall together in the Map: three
    // clocks at one spot with the same location text make one place, while the same coordinates
    // under another text make a second.
    const places = data.map(
      ({ time_checkin: _at, Employee: _who, ...place }) => [JSON.stringify(place), place] as const,
    )
    return { groupLocations: [...new Map(places).values()], data }
  },

  getMapTiles: ({ service }) => Promise.resolve(service.settings.mapTiles),
}
