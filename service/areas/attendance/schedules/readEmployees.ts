import type { PlannedEmployee } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import type { Call } from '../../../core/call.ts'
import { raw, type Sql, sql } from '../../../database/sql.ts'
import { allOf } from '../../../entities/conditions.ts'
import { isInReach } from './reach.ts'

export const isActive = raw('emp_active = 1')

/** The employees within reach who fit some conditions, by code. */
export const readEmployees = (call: Call, ...conditions: Sql[]): Promise<PlannedEmployee[]> =>
  call.db.rows<PlannedEmployee>(sql`select emp_id, emp_code, emp_firstname, emp_lastname, emp_nicname, emp_deptid,
      emp_branchid, emp_workpattern_day, emp_datejoined, emp_dateresigned, emp_daterejoined, emp_dateretired
    from thp_employee where ${allOf([raw('emp_sys_delete_flag = 0'), isInReach(call), ...conditions])}
    order by emp_code`)
