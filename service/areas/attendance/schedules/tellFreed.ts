import type { Told } from '../../../../common/actions/replies.ts'
import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call, Row } from '../../../core/call.ts'
import { type Sql, sql } from '../../../database/sql.ts'
import { holidaysOf } from './holidays.ts'
import { nameWithDays } from './nameWithDays.ts'
import { type OwnWeeks, planWeekday, readWeeks, type Weeks, weekdays } from './readWeeks.ts'
import type { Day } from './storedPlans.ts'

/** A weekday, 0 for Sunday, on which somebody no longer works. */
interface FreeWeekday {
  weekday: number
  employee: unknown
}

const isFreeOn = (weeks: Weeks, worker: Row, weekday: number) =>
  !planWeekday(weeks, worker as unknown as OwnWeeks, weekday).ws_normal_start1

/** Tells which days somebody's leave takes that he has free by the week that he has got. */
export async function tellFreedByWeek(call: Call, employee: Row, former: Row): Promise<readonly Told[]> {
  const weeks = await readWeeks(call.db)
  if (!weeks.has(employee.emp_workpattern_day as number | null)) return []
  const free = weekdays.flatMap((_, weekday) =>
    isFreeOn(weeks, employee, weekday) && !isFreeOn(weeks, former, weekday)
      ? { weekday, employee: employee.emp_id }
      : [],
  )
  return tellFreed(call, free)
}

/** The same of all who work by a week that has lost some of its shifts. */
export async function tellFreedInWeek(call: Call, week: Row, former: Row): Promise<readonly Told[]> {
  const free = weekdays.flatMap((day, weekday) => (former[`wpd_${day}`] && !week[`wpd_${day}`] ? weekday : []))
  if (!free.length) return []
  const weeks = await readWeeks(call.db)
  const workers = await call.db.rows(sql`select emp_id, emp_workpattern_day, emp_workpattern_day2 from thp_employee
    where ${week.wpd_id} in (emp_workpattern_day, emp_workpattern_day2) and emp_active = 1 and emp_sys_delete_flag = 0`)
  return tellFreed(
    call,
    workers.flatMap((worker) =>
      free.flatMap((weekday) => (isFreeOn(weeks, worker, weekday) ? { weekday, employee: worker.emp_id } : [])),
    ),
  )
}

/**
 * Leave also uses up the days off within it: whoever wants to keep those asks for the days before and after them, which
 * he couldn't here. It may lie in months that nobody has planned yet.
 */
async function tellFreed(call: Call, free: readonly FreeWeekday[]): Promise<readonly Told[]> {
  if (!free.length) return []
  const days = await readLeaveAhead(
    call,
    sql`(aprq_emp_request, extract(dow from day)) in (select * from unnest(
      ${free.map(({ employee }) => employee)}::integer[], ${free.map(({ weekday }) => weekday)}::integer[]))`,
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
