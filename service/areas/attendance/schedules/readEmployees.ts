import type { PlannedEmployee } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import type { Call } from '../../../core/call.ts'
import { raw, type Sql, sql } from '../../../database/sql.ts'
import { allOf } from '../../../entities/conditions.ts'
import { reachBy, widestReach } from '../clocks/clockReach.ts'
import { isInReach, isInSelfService } from './reach.ts'

export const isActive = raw('emp_active = 1')

/** The employees within reach who fit some conditions, by code. */
export const readEmployees = (call: Call, ...conditions: Sql[]): Promise<PlannedEmployee[]> =>
  readAmong(call, [isInReach(call), ...conditions])

/** The same for check lists: the active ones whom the user plans, or whose clocks he reads. */
export function readListedEmployees(call: Call, condition: Sql): Promise<PlannedEmployee[]> {
  const reach = widestReach(call)
  const isReached = reach === 'himself' ? isInReach(call) : sql`(${isInReach(call)} or ${reachBy(call, reach)})`
  return readAmong(call, [isReached, isActive, condition])
}

/** The same for the department selector: the active ones whom the user plans, or of whom self-service tells him. */
export const readOwnEmployees = (call: Call, condition: Sql): Promise<PlannedEmployee[]> =>
  readAmong(call, [sql`(${isInReach(call)} or ${isInSelfService(call)})`, isActive, condition])

const readAmong = ({ db }: Call, conditions: Sql[]) =>
  db.rows<PlannedEmployee>(sql`select emp_id, emp_code, emp_firstname, emp_lastname, emp_nicname, emp_deptid,
      emp_branchid, emp_workpattern_day, emp_active, emp_datejoined, emp_dateresigned, emp_daterejoined,
      emp_former_return, emp_dateretired
    from thp_employee where ${allOf([raw('emp_sys_delete_flag = 0'), ...conditions])}
    order by emp_code`)
