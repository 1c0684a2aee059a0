import type { Told } from '../../../../common/actions/replies.ts'
import { addDays, showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import { type Employment, hasLeft, isBeforeReturn, isEmployed } from '../../../../common/rules/isEmployed.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { demandYes } from '../../../core/ask.ts'
import type { Call, Row } from '../../../core/call.ts'
import { fixed, listSlot, names, sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import type { EmployeeDay } from '../clocks/refileDays.ts'
import { renewHolidays } from './holidayRule.ts'
import { type OwnWeeks, planWeekday, readWeeks, type Weeks } from './readWeeks.ts'
import { removePlans, restorePlans, setAside } from './savePlans.ts'
import { isMade, origins } from './settlePlans.ts'
import { lockEmployees, planFields } from './storedPlans.ts'
import { tellFormerHolidays } from './tellFormerHolidays.ts'
import { tellFreedByWeek, tellNewHolidays } from './tellFreed.ts'
import { tellKept } from './tellKept.ts'
import { tellAfter } from './tellOutdated.ts'
import { tellUnplanned } from './tellUnplanned.ts'

/** A plan with what decides whether it stands. */
interface PlannedDay extends Plan, Employment, OwnWeeks {
  emp_active: number
  is_clocked: boolean
  /** Its employee had clocked by then, and so had begun to work here whatever his date says. */
  has_begun: boolean
  is_leave: boolean
  ws_sys_delete_flag: number
}

/**
 * Takes away the plans of days on which some employees don't work here: nobody misses them then. Those of days on which
 * they work after all, since a date was corrected, come back; answers those that have passed without a clock.
 */
export async function followEmployment(call: Call, employeeIds: readonly number[]): Promise<readonly Plan[]> {
  await lockEmployees(call, employeeIds)
  const today = todayIn(call.session.company.timeZone)
  const days = await call.db.rows<PlannedDay>(sql`
    with clocked as materialized (
      select time_empid, time_checkdate from thp_timesheet
      where time_empid = any(${employeeIds}) and time_sys_delete_flag = 0 and num_nonnulls(${names(checkFields)}) > 0
    )
    select thp_workschedule.*, emp_branchid, emp_workpattern_day, emp_workpattern_day2, emp_active,
      emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined, emp_former_return,
      (ws_employee, ws_date) in (select * from clocked) as is_clocked, coalesce(first <= ws_date, false) as has_begun,
      (ws_pattern is not distinct from ${origins.leaveByHand} or ws_normal_start1 is not null and exists (
        select from approval_request_header where aprq_emp_request = ws_employee
          and approval_group = ${requestGroups.leave} and aprq_approval_status = ${statuses.approved}
          and aprq_sys_delete_flag = 0 and ws_date between aprq_start_date and aprq_end_date)) as is_leave
    from thp_workschedule join thp_employee on emp_id = ws_employee
      left join (select time_empid, min(time_checkdate) as first from clocked group by 1) begun on time_empid = emp_id
    where ws_employee = any(${employeeIds}) and ws_sys_delete_flag <> 1
      and (ws_sys_delete_flag > 0 or ws_date > ${today} or ws_date < emp_datejoined
        or ws_date >= least(emp_dateresigned, emp_dateretired))`)
  const moved = days.filter((day) => markOf(day, today) !== day.ws_sys_delete_flag)
  for (const mark of Object.values(setAside))
    await removePlans(
      call,
      moved.filter((day) => markOf(day, today) === mark),
      mark,
    )
  const back = moved.filter((day) => markOf(day, today) === 0)
  if (back.length) {
    const weeks = await readWeeks(call.db)
    const present = back.map((day) => (day.ws_date < today ? day : followWeek(weeks, day)))
    await restorePlans(call, await renewHolidays(call, present))
  }
  return back.filter((day) => day.ws_date < today && day.ws_day_type1 === dayTypes.work && !day.is_clocked)
}

/** Whoever comes back to another week works by that from his first day on, not by the one that planned him before. */
function followWeek(weeks: Weeks, day: PlannedDay): PlannedDay {
  const { emp_workpattern_day: week, emp_workpattern_day2: second, ws_schedule } = day
  const isOwn = ws_schedule === week || ws_schedule === second
  if (!isMade(day) || day.is_clocked || isOwn || !weeks.has(week)) return day
  return {
    ...day,
    ...Object.fromEntries(planFields.map((field) => [field, null])),
    ws_employee: day.ws_employee,
    ws_date: day.ws_date,
    ws_pattern: day.ws_pattern,
    ws_location1: day.emp_branchid,
    ws_schedule: week,
    ...planWeekday(weeks, day, new Date(day.ws_date).getUTCDay()),
  }
}

/** 0 for a plan that stands, or one of `setAside`. */
function markOf(day: PlannedDay, today: string): number {
  const { ws_date: date, ws_sys_delete_flag: mark } = day
  const isAhead = date > today
  if (!isAhead && day.is_clocked) return 0
  const isPaid = takesLastLeave(day)
  // Nobody missed him while he was inactive, so nobody does later. Leave counts again, as its budget has borne it.
  if (mark === setAside.inactive && !isPaid && (!day.emp_active || (date < today && !day.is_leave))) return mark
  if (isBeforeReturn(day, date) && (isAhead || mark === setAside.left)) return setAside.left
  // The date of joining may be that of a return, and then his former days stay.
  if (!isEmployed(day, date) && (isAhead || !day.has_begun || hasLeft(day, date))) return setAside.left
  return isAhead && !isPaid && !day.emp_active ? setAside.inactive : 0
}

/**
 * Whether a day is leave before a date of leaving. Many are set inactive on their last working day, and paid for the leave
 * that is left. Who is inactive without such a date has left already.
 */
const takesLastLeave = ({ ws_date, is_leave, emp_dateresigned, emp_dateretired }: PlannedDay): boolean =>
  is_leave && [emp_dateresigned, emp_dateretired].some((left) => left !== null && ws_date < left)

/** Those of some employees whose plan of a day is set aside, though they have clocked on it. */
export async function findSetAside({ db }: Call, days: readonly EmployeeDay[]): Promise<number[]> {
  const lists = [days.map(({ employee }) => employee), days.map(({ date }) => date)] as const
  const found = await db.rows<{ employee: number }>(selectAside(...lists))
  return [...new Set(found.map(({ employee }) => employee))]
}

const selectAside = fixed(
  'plans set aside',
  sql`select employee from unnest(${listSlot(0, 'int')}, ${listSlot(1, 'date')}) as clocked (employee, date)
    where exists (select from thp_workschedule
      where ws_employee = employee and ws_date = date and ws_sys_delete_flag > 1)`,
)

const weekFields = ['emp_workpattern_day', 'emp_workpattern_day2']
const deciding = ['emp_active', 'emp_datejoined', 'emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Plans that come back may follow a week, or hours, that have changed meanwhile. */
const tellOfEmployee = tellAfter([...deciding, ...weekFields, 'emp_holiday_scheme'], ({ emp_id }) => ({
  isPlanned: sql`ws_employee = ${emp_id}`,
}))

/** Whoever leaves is no longer planned. */
export const employmentRule: SavingRule = {
  isHeld: true,
  async follow(call, after, before) {
    const told: Told[] = []
    const hasChanged = (field: string) => (after as Row)[field] !== before?.[field]
    if (after && before && deciding.some(hasChanged)) {
      const missed = await followEmployment(call, [after.emp_id as number])
      const isBack = ['emp_datejoined', 'emp_daterejoined'].some((date) => after[date] && hasChanged(date))
      if (!isBack) demandAbsence(call, missed)
      told.push(...(await tellUnplanned(call, after)))
      told.push(...(await tellLostLeave(call, after)))
    }
    told.push(...((await tellOfEmployee(call, after, before)) ?? []))
    if (after && before) told.push(...(await tellKept(call, after, before)))
    if (after && before && weekFields.some(hasChanged)) told.push(...(await tellFreedByWeek(call, after, before)))
    if (after && before && hasChanged('emp_holiday_scheme'))
      told.push(...(await tellFormerHolidays(call, after)), ...(await tellNewHolidays(call, after, before)))
    return after ? [...told, ...tellLastDay(after, hasChanged)] : told
  },
}

/** Whoever comes back after months is not absent for them, as he would be if his leaving date had been a mistake. */
function demandAbsence(call: Call, missed: readonly Plan[]): void {
  const dates = missed.map((day) => day.ws_date).sort()
  const [from, until] = [dates[0], dates.at(-1)].map((date) => date && showDay(date))
  if (missed.length) demandYes(call, 'isAbsent', isMissed, { count: missed.length, from, until })
}

const isMissed =
  'Past days on which this employee will count as absent: {{count}}, from {{from}} until {{until}}. Save all the same?'

/**
 * Some who are only away, as on maternity leave, are set inactive, or get the day of their return ahead: payroll would hear
 * of none of their leave.
 */
async function tellLostLeave({ db, session }: Call, employee: Row): Promise<readonly Told[]> {
  const { emp_id, emp_active, emp_dateresigned, emp_dateretired, emp_daterejoined } = employee
  if (emp_dateresigned || emp_dateretired) return []
  const leave = await db.row<{ until: string | null }>(sql`
    select max(aprq_end_date) as until from approval_request_header
    where aprq_emp_request = ${emp_id} and approval_group = ${requestGroups.leave} and aprq_sys_delete_flag = 0
      and aprq_approval_status = ${statuses.approved} and aprq_end_date > ${todayIn(session.company.timeZone)}
      and (${emp_active} = 0 or aprq_end_date < ${emp_daterejoined}::date)`)
  return leave?.until ? [{ text: isLost, values: { until: showDay(leave.until) } }] : []
}

const isLost =
  'By this record the employee has left, and approved leave until {{until}} no longer counts. Whoever is only away stays active, without a "Date Rejoined".'

/** Contracts name the last day of work, and the dates of leaving the day after: whoever types the former loses a day. */
function tellLastDay(employee: Row, hasChanged: (field: string) => boolean): readonly Told[] {
  const [left] = ['emp_dateresigned', 'emp_dateretired'].flatMap((field) =>
    employee[field] && hasChanged(field) ? [employee[field] as string] : [],
  )
  return left ? [{ text: lastDay, values: { day: showDay(addDays(left, -1)) } }] : []
}

const lastDay = 'Last day of employment: {{day}}. The date entered is the first day without work or leave.'
