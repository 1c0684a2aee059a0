/*
 * Answers who the user is as an employee, which branches they manage and who works in given
 * branches. Each handler takes what it needs from the session or the input.
 */
import type { reportedEmployees } from '../../../common/actions/hranalytics/analyses.ts'
import { forbidden, notFound } from '../../core/appError.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { managedBranches } from '../attendance/schedules/reach.ts'
import { readListedEmployees } from '../attendance/schedules/readEmployees.ts'

export const lookUpHandlers: Handlers<typeof reportedEmployees> = {
  async getEmployeeByUserId({ session: { employeeId } }) {
    if (!employeeId) throw notFound("This user doesn't map with employee.")
    return { 'Employee.emp_id': employeeId }
  },
  async getManagerWithBranch(call, { empId }) {
    // The branches are read for the caller, not for `empId`, so another's id is refused rather
    // than answered with the caller's branches.
    if (empId !== call.session.employeeId) throw forbidden()
    // An aggregate gives one row even when nothing matches, so `managed` is there and its `ids`
    // null. Branches 3 and 7 give "3,7".
    const managed = await call.db.row<{ ids: string | null }>(
      sql`select string_agg(cb_no::text, ',' order by cb_no) as ids from ${managedBranches(call)} managed`,
    )
    return { data: { 'EmployeeBranchMaps.cbIds': managed!.ids } }
  },
  // Without `branchIds` the list is empty and matches nobody, not everybody.
  getEmployeesByBranchIds: async (call, { branchIds }) => ({
    subordinates: await readListedEmployees(call, sql`emp_branchid = any(${branchIds ?? []})`),
  }),
}
