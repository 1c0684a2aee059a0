/*
 * Answers the punctuality, overtime and planning reports. Each handler first turns the search into
 * a scope, by the report's route or by self-service, and hands that scope to the readers, so all
 * parts of an answer cover the same people and days. The overtime answers also mark doubtful
 * sheets, and the one outside self-service names people whom no department would show.
 */
import type { scheduleAnalyses } from '../../../common/actions/hranalytics/analyses.ts'
import { reportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import type { EmployeeAttendance, LeaveDayRow } from '../../../common/actions/hranalytics/reportRows.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { findDoubtful } from './findDoubtful.ts'
import { readAttendance, roundedHours } from './readAttendance.ts'
import { readLeaveDays } from './readLeaveDays.ts'
import { readPlanning } from './readPlanning.ts'
import { readPunctuality } from './readPunctuality.ts'
import { employeeTitle, type Scope, type Search, scopeOf } from './scope.ts'

export const scheduleHandlers: Handlers<typeof scheduleAnalyses> = {
  async getDailyPunctuality(call, search) {
    const scope = scopeOf(call, reportRoutes.punctuality, search)
    const ws = await listLeave(call, scope)
    // The mere presence of `employees` chooses the shape: employees with nested plans and sheets,
    // or else one flat row for each day.
    if (search.employees !== undefined) return { data: await readAttendance(call, scope, 'punctuality'), ws }
    return { data: await readPunctuality(call, scope), ws, setting: 1 }
  },
  async getDailyPunctualityEss(call, search) {
    const scope = scopeOf(call, 'selfService', search)
    return { data: await readAttendance(call, scope, 'punctuality'), ws: await listLeave(call, scope) }
  },
  async getOTAnalysis(call, search) {
    const scope = scopeOf(call, reportRoutes.overtime, search)
    return { data: await readOvertime(call, scope), unplaced: await nameUnplaced(call, search) }
  },
  async getOTAnalysisEss(call, { locationId, ...search }) {
    // `locationId` is taken out of the search and stands in for the branch. Without it the
    // search's own `branchId` holds.
    const scope = scopeOf(call, 'selfService', { ...search, branchId: locationId ?? search.branchId })
    return { data: await readOvertime(call, scope) }
  },
  getPlanningAnalysis: async (call, search) => ({
    data: await readPlanning(call, scopeOf(call, reportRoutes.planning, search)),
  }),
}

/** Whoever pays by this report reads of the days that no approver has checked. */
async function readOvertime(call: Call, scope: Scope): Promise<EmployeeAttendance[]> {
  // Sheets are marked in place by their id, and those that are not doubtful get no flag at all.
  const [employees, doubtful] = await Promise.all([readAttendance(call, scope, 'overtime'), findDoubtful(call, scope)])
  for (const sheet of employees.flatMap(({ TimeSheets }) => TimeSheets))
    if (doubtful.has(sheet.time_id)) sheet.is_doubtful = true
  return employees
}

/** Whoever pays by this report, one department after the other, would never see them. */
async function nameUnplaced(call: Call, { dateFrom, dateTo, byBranch }: Search): Promise<string[]> {
  // Only the dates and `byBranch` are passed on. A department or branch filter would exclude the
  // very people sought here, who have neither.
  const { people, from, to } = scopeOf(call, reportRoutes.overtime, { dateFrom, dateTo, byBranch })
  // In PostgreSQL `greatest` skips nulls, so one paid figure above 0 is enough, and a sheet with
  // none does not count.
  const found = await call.db.rows<{ emp_title: string }>(sql`select ${employeeTitle} as emp_title from thp_employee
    where ${people} and emp_deptid is null and emp_branchid is null and emp_id in (
      select time_empid from thp_timesheet where time_checkdate between ${from} and ${to} and time_sys_delete_flag = 0
        and greatest(${roundedHours}) > 0)
    order by emp_code`)
  return found.map((row) => row.emp_title)
}

/**
 * The dotted names are flat keys, not nested objects. Whether the leave takes half a day is not
 * passed on.
 */
const listLeave = async (call: Call, scope: Scope): Promise<LeaveDayRow[]> =>
  (await readLeaveDays(call, scope)).map(({ ws_employee, ws_date, aprq_no, approval_name1 }) => ({
    ws_employee,
    ws_date,
    'ApprovalRequestHeader.ApprovalRequestDetails.aprdt_aprq_no': aprq_no,
    'ApprovalRequestHeader.ApprovalRequestDetails.Approval.approval_name1': approval_name1,
  }))
