import { checkFields } from '../../../common/rules/sheetPairs.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { names, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { decisions } from '../attendance/clocks/sheetRecords.ts'
import type { Leave } from './checkLeave.ts'

/**
 * Asks before leave takes whole days on which its employee came to work, as where his request was overlooked until they
 * had passed. Their hours may be approved already, and then nobody would look at them again.
 */
export async function demandUnworked(call: Call, leave: Leave): Promise<void> {
  const { aprq_emp_request: employee, aprq_start_date: start, aprq_end_date: end, aprq_time_options: half } = leave
  if (!call.answers || half) return
  const worked = await call.db.rows<{ name: string; day: string }>(sql`
    select ${employeeName} as name, to_char(time_checkdate, 'DD/MM/YYYY') as day
    from thp_timesheet join thp_employee on emp_id = time_empid
    where time_empid = ${employee} and time_checkdate between ${start} and ${end} and time_sys_delete_flag = 0
      and coalesce(${names(checkFields)}) is not null and time_approval_status is distinct from ${decisions.denied}
    order by time_checkdate`)
  if (!worked.length) return
  const days = someOf(worked.map(({ day }) => day)).join(', ')
  demandYes(call, 'isWorked', cameToWork, { name: worked[0]!.name, days })
}

const cameToWork = '{{name}} came to work on {{days}}. Approve this leave all the same?'
