import type { Told } from '../../../../common/actions/replies.ts'
import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { nameWithDays } from './nameWithDays.ts'
import type { Day } from './storedPlans.ts'

/** A weekday, 0 for Sunday, on which some employees no longer work. */
interface FreeWeekday {
  weekday: number
  employees: readonly number[]
}

/**
 * Leave counts the days off between its days, and whoever is to keep them asks for the days around them. He couldn't
 * where another week frees one only later. Days that nobody has planned yet are told too.
 */
export async function tellFreed({ db, session }: Call, free: readonly FreeWeekday[]): Promise<readonly Told[]> {
  const each = free.flatMap(({ weekday, employees }) => employees.map((employee) => ({ weekday, employee })))
  if (!each.length) return []
  const days = await db.rows<Day>(sql`
    select distinct employee as ws_employee, day::date as ws_date
    from unnest(${each.map(({ employee }) => employee)}::integer[], ${each.map(({ weekday }) => weekday)}::integer[])
        as free (employee, weekday)
      join approval_request_header on aprq_emp_request = employee,
      generate_series(greatest(aprq_start_date, ${todayIn(session.company.timeZone)}::date + 1), aprq_end_date,
        interval '1 day') as day
    where approval_group = ${requestGroups.leave} and aprq_approval_status <> ${statuses.rejected}
      and aprq_sys_delete_flag = 0 and extract(dow from day) = weekday`)
  return days.length ? [{ text: takesFreeDays, values: { names: await nameWithDays(db, days) } }] : []
}

const takesFreeDays = 'Leave that still takes days which this change frees: {{names}}.'
