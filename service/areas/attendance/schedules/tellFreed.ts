import type { Told } from '../../../../common/actions/replies.ts'
import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../../core/call.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { holidaysOf } from './holidays.ts'
import { nameWithDays } from './nameWithDays.ts'
import { type OwnWeeks, planWeekday, readWeeks } from './readWeeks.ts'
import type { Day } from './storedPlans.ts'

/** A weekday, 0 for Sunday, on which some employees no longer work. */
interface FreeWeekday {
  weekday: number
  employees: readonly number[]
}

/**
 * Tells whose leave takes a day that another week has just freed. Leave also uses up the days off within it: whoever
 * wants to keep those asks for the days before and after them, which he couldn't here. Days that nobody has planned yet
 * are told too.
 */
export async function tellFreed(call: Call, free: readonly FreeWeekday[]): Promise<readonly Told[]> {
  const each = free.flatMap(({ weekday, employees }) => employees.map((employee) => ({ weekday, employee })))
  if (!each.length) return []
  const days = await readLeaveAhead(
    call,
    sql`(aprq_emp_request, extract(dow from day)) in (select * from unnest(
      ${each.map(({ employee }) => employee)}::integer[], ${each.map(({ weekday }) => weekday)}::integer[]))`,
  )
  return days.length ? [{ text: takesFreeDays, values: { names: await nameWithDays(call.db, days) } }] : []
}

/** Whoever gets other holidays, as in a branch of another state, has asked for his leave by the former ones. */
export async function tellNewHolidays(call: Call, employee: Row, former: Row): Promise<readonly Told[]> {
  const [has, had] = [employee, former].map((record) => holidaysOf(record.emp_holiday_scheme as number | null))
  const days = await readLeaveAhead(call, sql`aprq_emp_request = ${employee.emp_id} and day::date <@ (${has} - ${had})`)
  if (!days.length) return []
  const [weeks, worker] = [await readWeeks(call.db), employee as unknown as OwnWeeks]
  const taken = days.filter(
    ({ ws_date }) =>
      !weeks.has(worker.emp_workpattern_day) ||
      planWeekday(weeks, worker, new Date(ws_date).getUTCDay()).ws_normal_start1,
  )
  return taken.length ? [{ text: takesHolidays, values: { names: await nameWithDays(call.db, taken) } }] : []
}

/** The days ahead that some leave takes, whether it is approved or still waits. */
const readLeaveAhead = ({ db, session }: Call, isMeant: Sql) =>
  db.rows<Day>(sql`
    select distinct aprq_emp_request as ws_employee, day::date as ws_date
    from approval_request_header,
      generate_series(greatest(aprq_start_date, ${todayIn(session.company.timeZone)}::date + 1), aprq_end_date,
        interval '1 day') as day
    where approval_group = ${requestGroups.leave} and aprq_approval_status <> ${statuses.rejected}
      and aprq_sys_delete_flag = 0 and ${isMeant}`)

const takesFreeDays = 'Leave that still takes days which this change frees: {{names}}.'
const takesHolidays = 'Leave that still takes days which are holidays now: {{names}}.'
