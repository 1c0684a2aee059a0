import type { Told } from '../../../../common/actions/replies.ts'
import { requestGroups, statuses } from '../../../../common/rules/approvalRequests.ts'
import { showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { ask } from '../../../core/ask.ts'
import type { Call, Row } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import { portionsOf } from '../../../core/writeLong.ts'
import { names, raw, type Sql, sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import type { SavingRule } from '../../../entities/rules.ts'
import { tellOfUpdate } from '../../access/tellOfUpdate.ts'
import { activeHolidays, findHolidays } from './holidays.ts'
import { nameWithDays } from './nameWithDays.ts'
import { type OwnWeeks, planWeekday, readWeeks, type Weeks } from './readWeeks.ts'
import { savePlans } from './savePlans.ts'
import { isMade, origins } from './settlePlans.ts'
import { type Day as PlannedDay, keyOf, selectDays } from './storedPlans.ts'
import { tellApproved } from './tellApproved.ts'
import { tellWithoutHolidays } from './tellWithoutHolidays.ts'

/** A planned day that a holiday may come to, or leave. */
interface Day extends Plan, OwnWeeks {
  is_clocked: boolean
  is_decided?: boolean
}

/** A holiday gives its days to those whose scheme has it, and gives them back where it is moved, switched off or deleted. */
export const holidayRule: SavingRule = {
  isHeld: true,
  async follow(call, after, before) {
    const [had, has] = [daysOf(before), daysOf(after)]
    if (JSON.stringify(had) === JSON.stringify(has)) return
    // Whoever is planned or clocks in meanwhile waits, and whoever is being planned is waited for.
    const schemes = [had, has].flatMap((days) => days?.scheme ?? [])
    await call.db.run(sql`select from thp_employee where emp_holiday_scheme = any(${schemes})
      order by emp_id for no key update`)
    const told = had ? await giveBack(call, had) : []
    return has ? [...told, ...(await give(call, has, had)), ...(await tellLeave(call, has, had))] : told
  },
}

/** Brings the days ahead in line with the holidays, which changed no plan in older versions, and tells HR of it. */
export async function mendOlderHolidays(call: Call): Promise<void> {
  const days = await readDays(
    call,
    sql`ws_date > ${todayIn(call.session.company.timeZone)} and ws_pattern = ${origins.generated}
      and ws_schedule is not null and (ws_day_type1 = ${dayTypes.holiday}) <> ${isHoliday}`,
  )
  if (!days.length) return
  await store(call, await renewHolidays(call, days))
  const [first] = days.map(({ ws_date }) => ws_date).sort()
  const date = showDay(first!)
  await tellOfUpdate(call, '/HumanResource/Transaction/WorkScheduleListing', followHolidays, {
    count: countPeople(days),
    date,
  })
}

const followHolidays =
  'The work schedules of {{count}} employees follow your holidays since this update, from {{date}} on. Please check who works on them.'

/** Plans that come back after they were set aside, with the holidays that were entered, or moved, since. */
export async function renewHolidays(call: Call, days: readonly Day[]): Promise<Plan[]> {
  const [holidays, weeks] = await Promise.all([findHolidays(call, days), readWeeks(call.db)])
  const today = todayIn(call.session.company.timeZone)
  return days.map((day) => {
    const [wasFree, isFree] = [day.ws_day_type1 === dayTypes.holiday, holidays.has(keyOf(day))]
    if (!isMade(day) || wasFree === isFree || day.is_clocked || (wasFree && day.ws_date <= today)) return day
    return isFree ? { ...day, ws_day_type1: dayTypes.holiday } : planAnew(weeks, day)
  })
}

interface Days {
  scheme: number
  first: string
  last: string
}

/** The days that a holiday makes free; nothing while it is switched off. */
function daysOf(holiday?: Row): Days | undefined {
  if (!holiday?.hol_flag) return undefined
  const { hol_scheme_id: scheme, hol_datehols: first, hol_datehols_to: last } = holiday as Record<string, string>
  return { scheme: Number(scheme), first: first!, last: last && last > first! ? last : first! }
}

/** A holiday that a copied week has taken has no shift to go back to, and the user reads who keeps it. */
async function giveBack(call: Call, had: Days): Promise<readonly Told[]> {
  const days = await readDays(call, sql`${isIn(had)} and ws_day_type1 = ${dayTypes.holiday} and not ${isHoliday}`)
  if (!days.length) return []
  const today = todayIn(call.session.company.timeZone)
  const made = days.filter(isMade)
  const over = made.filter((day) => day.ws_date <= today)
  const isMeant = over.length > 0 && ask(call, 'giveBack', wereFree, { count: countPeople(over) })
  const weeks = await readWeeks(call.db)
  const isOpen = (day: Day) => day.ws_date > today || isMeant
  const back = made.filter(isOpen)
  await store(
    call,
    back.map((day) => planAnew(weeks, day)),
  )
  const free = days.filter((day) => !isMade(day) && isOpen(day))
  const onLeave = await call.db.rows<PlannedDay>(sql`
    select distinct ws_employee, ws_date from ${selectDays(back)} days join approval_request_header
      on aprq_emp_request = ws_employee and ws_date between aprq_start_date and aprq_end_date and ${takesDays}`)
  const { notice = [] } = await tellApproved(call, back, new Map(back.map((day) => [keyOf(day), day])))
  return [...(await tell(call, areStillFree, free)), ...(await tell(call, takeLeave, onLeave)), ...notice]
}

/** A day as those weeks have it that it was planned by. */
function planAnew(weeks: Weeks, day: Plan & OwnWeeks): Plan {
  const { ws_schedule, ws_schedule2 } = day as { ws_schedule?: number | null; ws_schedule2?: number | null }
  const isOwn = ws_schedule === day.emp_workpattern_day
  const worker: OwnWeeks = {
    ...day,
    emp_workpattern_day: ws_schedule ?? null,
    emp_workpattern_day2: ws_schedule2 ?? (isOwn ? day.emp_workpattern_day2 : null),
  }
  return { ...day, ...planWeekday(weeks, worker, new Date(day.ws_date).getUTCDay()) }
}

/** Those who have clocked already keep their shift, and the user reads who they are. */
async function give(call: Call, has: Days, had?: Days): Promise<readonly Told[]> {
  const isNew = had?.scheme === has.scheme ? sql`ws_date not between ${had.first} and ${had.last}` : raw('true')
  const days = await readDays(call, sql`${isIn(has)} and ws_day_type1 <> ${dayTypes.holiday} and ${isNew}`)
  const free = days.filter((day) => isMade(day) && !day.is_clocked && !day.is_decided)
  const clocked = days.filter((day) => isMade(day) && (day.is_clocked || day.is_decided))
  const byHand = days.filter((day) => !isMade(day) && day.ws_day_type1 === dayTypes.work)
  await store(
    call,
    free.map((day) => ({ ...day, ws_day_type1: dayTypes.holiday })),
  )
  return [
    ...(free.length ? [{ text: areFree, values: { count: countPeople(free) } }] : []),
    ...(await tell(call, haveClocked, clocked)),
    ...(await tell(call, areByHand, byHand)),
    ...(await tellWithoutHolidays(call, sql`ws_date between ${has.first} and ${has.last} and ${isNew}`)),
  ]
}

/** Those whom their planner has still to tell, or to plan otherwise. */
const tell = async ({ db }: Call, text: string, days: readonly PlannedDay[]): Promise<readonly Told[]> =>
  days.length ? [{ text, values: { count: countPeople(days), names: await nameWithDays(db, days) } }] : []

/** Leave takes its days from the entitlement as it is asked for. */
const takesDays = sql`approval_group = ${requestGroups.leave} and aprq_approval_status <> ${statuses.rejected}
  and aprq_sys_delete_flag = 0`

/**
 * Leave counts the holidays between its days, and whoever is to keep them asks for the days around them. He couldn't
 * where the holiday came later.
 */
async function tellLeave({ db }: Call, has: Days, had?: Days): Promise<readonly Told[]> {
  const daysOf = ({ first, last }: Days) => sql`datemultirange(daterange(${first}, ${last}, '[]'))`
  const added = had?.scheme === has.scheme ? sql`(${daysOf(has)} - ${daysOf(had)})` : daysOf(has)
  const found = await db.rows<{ name: string }>(sql`
    select ${employeeName} as name from thp_employee where emp_holiday_scheme = ${has.scheme} and emp_id in (
      select aprq_emp_request from approval_request_header where ${takesDays} and daterange(aprq_start_date, aprq_end_date, '[]') && ${added})
    order by emp_code`)
  const called = someOf(found.map(({ name }) => name)).join(', ')
  return found.length ? [{ text: haveLeave, values: { count: found.length, names: called } }] : []
}

const wereFree = 'Employees who had this holiday until today: {{count}}. Shall those days become work days again?'
const areStillFree =
  'Employees who keep the former holiday, as it was planned by hand or copied: {{count}} ({{names}}).'
const takeLeave =
  'Employees whose leave takes the former holiday again: {{count}} ({{names}}). If you have added that day to their entitlement, take it off.'
const areFree = 'Employees who have this holiday now: {{count}}.'
const haveClocked = 'Employees who keep their shift, as they have clocked already: {{count}} ({{names}}).'
const areByHand = 'Employees who keep their shift, as it was planned by hand or imported: {{count}} ({{names}}).'
const haveLeave = 'Employees whose leave still takes days for this holiday: {{count}} ({{names}}).'

const countPeople = (days: readonly PlannedDay[]) => new Set(days.map((day) => day.ws_employee)).size

/** Whether the day of a plan is a holiday of its employee. */
export const isHoliday = sql`exists (
  select from ${activeHolidays} holidays where scheme = emp_holiday_scheme and ws_date between first and last)`

const isIn = ({ scheme, first, last }: Days) =>
  sql`emp_holiday_scheme = ${scheme} and ws_date between ${first} and ${last}`

const readDays = ({ db }: Call, condition: Sql) =>
  db.rows<Day>(sql`
    select thp_workschedule.*, emp_branchid, emp_workpattern_day, emp_workpattern_day2,
      coalesce(time_approval_status, 0) > 0 as is_decided,
      time_id is not null and num_nonnulls(${names(checkFields)}) > 0 as is_clocked
    from thp_workschedule join thp_employee on emp_id = ws_employee
      left join thp_timesheet on time_empid = ws_employee and time_checkdate = ws_date and time_sys_delete_flag = 0
    where ws_sys_delete_flag = 0 and ${condition}
    order by ws_employee, ws_date`)

async function store(call: Call, plans: readonly Plan[]) {
  for await (const some of portionsOf(plans)) await savePlans(call, some, origins.generated)
}
