import { badRequest, forbidden } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import { join, raw, type Sql, sql } from '../../../database/sql.ts'
import { ownDepartments } from '../../../entities/ownPeople.ts'

const screens = (...names: string[]) => names.map((name) => `/HumanResource/Transaction/${name}`)

const reachingEveryone = [
  ...screens('WorkScheduleGenerate', 'WorkScheduleImport', 'FlexibleWorkSchedule', 'FlexibleWorkScheduleCalendar'),
  '/SetupUtilities/UserSetup/WorkScheduleCalendar',
]
const reachingBranches = screens('FlexibleWorkScheduleCalendarByBranch', 'WorkScheduleListing', 'WorkSchedule')
const reachingDepartments = screens('WorkScheduleCalendar', 'WorkScheduleListing', 'WorkSchedule')

/** The branches actively mapped to the signed-in employee, as a query in brackets. */
export const managedBranches = ({ session }: Call): Sql =>
  sql`(select cb_no from py_companybranch_employee_map
    where emp_id = ${session.employeeId} and bme_active = 1 and bme_sys_delete_flag = 0)`

/** Condition on a row of `thp_employee`: he is the user, or of a department whose manager the user is. */
export const isInSelfService = ({ session: { employeeId } }: Call): Sql =>
  sql`(emp_id = ${employeeId} or emp_deptid in
    (select dept_id from thp_department where dept_managerid = ${employeeId} and dept_sys_delete_flag = 0))`

/**
 * Condition on a row of `thp_employee`: the user reaches him. Whoever plans nobody reads only himself. For writing, a
 * screen that he holds read-only reaches nobody.
 */
export function isInReach(call: Call, purpose: 'read' | 'write' = 'read'): Sql {
  const { rights, employeeId } = call.session
  const holds = (routes: readonly string[]) =>
    routes.some((route) => (purpose === 'read' ? rights.has(route) : rights.get(route) === 'full'))
  const parts = [
    ...(holds(reachingBranches) ? [sql`emp_branchid in ${managedBranches(call)}`] : []),
    ...(holds(reachingDepartments) ? [sql`emp_deptid in ${ownDepartments(call)}`] : []),
  ]
  const keepsEmployees = holds(['/HumanResource/Master/EmployeeListing']) && (purpose === 'read' || parts.length > 0)
  if (keepsEmployees || holds(reachingEveryone)) return raw('true')
  if (parts.length) return sql`(${join(parts, ' or ')})`
  return purpose === 'read' ? sql`emp_id = ${employeeId}` : raw('false')
}

/** Condition on a row of `thp_workschedule`: it is the user's own plan, or that of someone whom he reaches. */
export function isPlanInReach(call: Call): Sql {
  const reach = isInReach(call)
  return reach.values.length
    ? sql`ws_employee in (select emp_id from thp_employee where emp_id = ${call.session.employeeId} or ${reach})`
    : reach
}

/** Ends the call unless the user may plan all these employees: 400 for an unknown one, 403 for one beyond reach. */
export async function demandReach(call: Call, employeeIds: readonly number[]): Promise<void> {
  const found = await call.db.rows<{ reached: boolean | null }>(
    sql`select ${isInReach(call, 'write')} as reached from thp_employee
      where emp_id = any(${employeeIds}) and emp_sys_delete_flag = 0`,
  )
  if (found.length < new Set(employeeIds).size)
    throw badRequest('{{fields}} names a record that does not exist.', ['ws_employee'])
  if (found.some(({ reached }) => !reached)) throw forbidden()
}
