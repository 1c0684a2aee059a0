import type { Call } from '../core/call.ts'
import { type Sql, sql } from '../database/sql.ts'

/** The signed-in employee's department, those that he leads and all below them. */
export const ownDepartments = ({ session: { employeeId } }: Call): Sql => sql`
  (with recursive own as (
    select dept_id from thp_department
    where dept_managerid = ${employeeId} or dept_id = (select emp_deptid from thp_employee where emp_id = ${employeeId})
    union select below.dept_id from thp_department below join own on below.dept_deptparentid = own.dept_id)
  select dept_id from own)`

/** The signed-in employee's branch and those that he was given. */
export const ownBranches = ({ session: { employeeId } }: Call): Sql => sql`
  (select emp_branchid from thp_employee where emp_id = ${employeeId}
  union select cb_no from py_companybranch_employee_map
  where emp_id = ${employeeId} and bme_active = 1 and bme_sys_delete_flag = 0)`
