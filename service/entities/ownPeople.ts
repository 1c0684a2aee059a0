import type { Call } from '../core/call.ts'
import { type Sql, sql } from '../database/sql.ts'

/** The departments that the signed-in employee leads, with all below them, and the one that he sits in. */
export const ownDepartments = ({ session: { employeeId } }: Call): Sql => sql`
  (with recursive led as (
    select dept_id from thp_department where dept_managerid = ${employeeId}
    union select below.dept_id from thp_department below join led on below.dept_deptparentid = led.dept_id)
  select dept_id from led
  union select emp_deptid from thp_employee where emp_id = ${employeeId} and emp_deptid is not null)`

/** The signed-in employee's branch and those that he was given. */
export const ownBranches = ({ session: { employeeId } }: Call): Sql => sql`
  (select emp_branchid from thp_employee where emp_id = ${employeeId}
  union select cb_no from py_companybranch_employee_map
  where emp_id = ${employeeId} and bme_active = 1 and bme_sys_delete_flag = 0)`
