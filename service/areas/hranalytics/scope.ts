import type { ActionInput } from '../../../common/actions/action.ts'
import type { scheduleAnalyses } from '../../../common/actions/hranalytics/analyses.ts'
import type { ReportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import { daysBetween, todayIn } from '../../../common/rules/businessDays.ts'
import { instantAt, isOffset } from '../../../common/rules/wallClock.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { reachBy } from '../attendance/clocks/clockReach.ts'
import { isInSelfService } from '../attendance/schedules/reach.ts'

export type Search = ActionInput<typeof scheduleAnalyses.getOTAnalysis>

/** Whom and which days a report is about. */
export interface Scope {
  /** Condition on a row of `thp_employee`. Those who have left are among them. */
  people: Sql
  from: string
  to: string
  /** The zone in which the caller cuts his days. */
  zone: string
}

const mostDays = 400

/** The user's reach under a report's routes, or in self-service, narrowed by all that a search names. */
export function scopeOf(call: Call, routes: ReportRoutes | 'selfService', search: Search): Scope {
  const { timeZone } = call.session.company
  if (search.timeZone && !isOffset(search.timeZone))
    throw badRequest('A value is too large or can not be read.', ['timeZone'])
  const zone = search.timeZone ?? timeZone
  const [from, to] = [search.dateFrom ?? todayIn(timeZone), search.dateTo ?? todayIn(timeZone)]
  checkPeriod(from, to)
  const people = allOf([
    raw('emp_sys_delete_flag = 0'),
    reachOf(call, routes, Boolean(search.byBranch)),
    ...among('emp_branchid', search.branchId),
    ...among('emp_deptid', search.departmentId, search.deptId),
    ...among('emp_id', search.employee, search.employees),
  ])
  return { people, from, to, zone }
}

function reachOf(call: Call, routes: ReportRoutes | 'selfService', isByBranch: boolean): Sql {
  const { rights } = call.session
  if (routes === 'selfService') return isInSelfService(call)
  const [isPlain, hasTwin] = routes.map((route) => rights.has(route ?? ''))
  return reachBy(call, isPlain && !isByBranch ? 'everyone' : isPlain || hasTwin ? 'branches' : 'himself')
}

/** Refuses a period that runs backwards or is too long for one answer. */
export function checkPeriod(from: string, to: string): void {
  if (to < from) throw badRequest('The end can not lie before the start.', ['dateTo'])
  if (daysBetween(from, to) >= mostDays) throw badRequest('A report covers at most 400 days.', ['dateTo'])
}

/** A condition for each list that names something. */
export const among = (column: string, ...lists: (readonly number[] | null | undefined)[]): Sql[] =>
  lists.flatMap((list) => (list?.length ? [sql`${name(column)} = any(${list})`] : []))

/** The first instant of a scope's days, and the first after them. */
export const instantsOf = ({ zone, from, to }: Scope): [string, string] => [
  new Date(instantAt(zone, from, 0)).toISOString(),
  new Date(instantAt(zone, to, 1440)).toISOString(),
]

export const withClocks = raw('join thp_rawtimesheet on clock_empid = emp_id and clock_sys_delete_flag = 0')

/** Condition on a clock: it was made in the scope's days. */
export function isClockedIn(scope: Scope): Sql {
  const [start, end] = instantsOf(scope)
  return sql`clock_date between ${start.slice(0, 10)} and ${end.slice(0, 10)}
    and clock_date + clock_time >= ${start}::timestamp and clock_date + clock_time < ${end}::timestamp`
}

export const employeeColumns = raw('emp_id, emp_code, emp_firstname, emp_lastname, emp_nicname')

/** "E005 : Wei Jian Tan (WJ)". */
export const employeeTitle = raw(
  `concat_ws(' ', emp_code, ':', emp_firstname, emp_lastname, '(' || nullif(emp_nicname, '') || ')')`,
)

/** A column of dates as the wire carries days. */
export const asDay = (column: string): Sql => sql`${name(column)} || 'T00:00:00.000Z' as ${name(column)}`
