/*
 * Answers the look-ups that planning needs: employees of given departments, employees as select
 * options, and the branches that the caller manages. The handlers only choose conditions and hand
 * them on; who may be seen is left to the readers and to the conditions from `reach.ts`.
 */
import type {
  ExtendedEmployeeBranchMap,
  plannedEmployees,
} from '../../../../common/actions/attendance/schedules/plannedEmployees.ts'
import { tableOf } from '../../../../common/dictionary/dictionary.ts'
import type { Handlers } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { getOptions } from '../../../entities/getOptions.ts'
import { isInReach, managedBranches } from './reach.ts'
import { readListedEmployees, readOwnEmployees } from './readEmployees.ts'

/**
 * No list and an empty list both match nobody, rather than everybody.
 */
const isOfDepartments = (deptId?: number[] | null) => sql`emp_deptid = any(${deptId ?? []})`

export const plannedEmployeeHandlers: Handlers<typeof plannedEmployees> = {
  getEmployeesByDeptId: async (call, { deptId }) => ({
    subordinates: await readListedEmployees(call, isOfDepartments(deptId)),
  }),
  getEmployeeSelfService: async (call, { deptId }) => ({
    subordinates: await readOwnEmployees(call, isOfDepartments(deptId)),
  }),
  // By these the listing is searched, also for the plans of people who have left.
  getSelectOptionsByRole: (call, request) =>
    getOptions(call, tableOf('Employee')!, { ...request, orderColumn: request.orderColumn ?? 'emp_code' }, [
      isInReach(call),
    ]),
}

export const branchMapHandlers: Handlers<typeof ExtendedEmployeeBranchMap> = {
  async getBranchManager(call) {
    const { employeeId } = call.session
    if (!employeeId) return { data: [], status: false, message: 'You do not manage any branch.' }
    // Each branch carries the caller's own employee number. The cast gives the bare parameter a
    // type, so that it comes back as a number.
    return {
      data: await call.db.rows<{ cb_no: number; emp_id: number }>(
        sql`select cb_no, ${employeeId}::integer as emp_id from ${managedBranches(call)} managed order by cb_no`,
      ),
    }
  },
}
