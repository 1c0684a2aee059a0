/*
 * Fills a period with plans made from week patterns and holidays. `generatePlans` locks the
 * employees, reads all it needs at once through `readBasis`, builds the plans in memory, and asks
 * before it replaces days that would come out differently. After saving it collects notices: on
 * approved days, on people without a holiday scheme, and on those who clocked while not employed.
 * The stored plans read at the start decide what is skipped, what is asked and what is told, so
 * they must be read before the save.
 */
import { datesBetween, showDay, todayIn } from '../../../../common/rules/businessDays.ts'
import { dayTypes, type Plan } from '../../../../common/rules/plan.ts'
import { ask } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'
import { names, sql } from '../../../database/sql.ts'
import { hasChanged } from './demandOrder.ts'
import { activeHolidays } from './holidays.ts'
import { type Employment, isEmployed, isExpected } from '../../../../common/rules/isEmployed.ts'
import { nameWithDays } from './nameWithDays.ts'
import { type OwnWeeks, planWeekday, readWeeks, weekdays } from './readWeeks.ts'
import { savePlans } from './savePlans.ts'
import { isMade, origins } from './settlePlans.ts'
import { type Day, employeesOf, keyOf, lockEmployees, selectDays } from './storedPlans.ts'
import { tellApproved } from './tellApproved.ts'
import { planned } from './tellOutdated.ts'
import { tellWithoutHolidays } from './tellWithoutHolidays.ts'

/** What the generation reads of an employee. */
export interface Worker extends Employment, OwnWeeks {
  emp_id: number
  emp_code: string
  emp_firstname: string | null
  emp_lastname: string | null
  emp_nicname: string | null
  /**
   * Null while none is chosen: no holiday matches then, and the days are planned from the week
   * alone.
   */
  emp_holiday_scheme: number | null
}

/**
 * Plans the days of active employees from their week patterns: those that have no plan, and anew its own from tomorrow
 * on, where the user means that. Answers who got a day written and who has no week pattern.
 */
export async function generatePlans(call: Call, employeeIds: readonly number[], from: string, to: string) {
  // Comes before `readBasis`, so that the stored plans are read under the lock that the save
  // relies on.
  await lockEmployees(call, employeeIds)
  const { workers, weeks, holidays, stored } = await readBasis(call, employeeIds, from, to)
  const today = todayIn(call.session.company.timeZone)
  const dates = datesBetween(from, to)
  const plans: Plan[] = []
  for (const worker of workers) {
    if (!weeks.has(worker.emp_workpattern_day)) continue
    // Worked out once for each weekday and then looked up by `getUTCDay`. A date without a time is
    // parsed as midnight UTC, so the weekday is right in whatever zone the server runs.
    const shifts = weekdays.map((_, weekday) => planWeekday(weeks, worker, weekday))
    const ownHolidays = holidays.filter(({ scheme }) => scheme === worker.emp_holiday_scheme)
    for (const date of dates) {
      const day = { ws_employee: worker.emp_id, ws_date: date }
      const plan = stored.get(keyOf(day))
      // If today is the 10th, a plan of the 10th or before stays, and one of the 11th is made anew
      // unless `isMade` denies it. A past day without a plan still gets one.
      if (plan && (date <= today || !isMade(plan))) continue
      if (!isExpected(worker, date)) continue
      plans.push({
        ...day,
        ws_location1: worker.emp_branchid,
        ws_schedule: worker.emp_workpattern_day,
        ...(ownHolidays.some(({ first, last }) => first <= date && date <= last)
          ? // If it is given back, both shifts return.
            { ws_day_type1: dayTypes.holiday, ws_schedule2: worker.emp_workpattern_day2 }
          : shifts[new Date(date).getUTCDay()]),
      })
    }
  }
  // A day that had no plan is compared with itself, and so doesn't count as changed.
  const others = new Set(plans.filter((plan) => hasChanged(planned, plan, stored.get(keyOf(plan)) ?? plan)))
  // A "no" drops just the days that differ: of 30 plans with 12 changed, 18 are still saved.
  const meant = others.size && !isRenewalMeant(call, [...others]) ? plans.filter((plan) => !others.has(plan)) : plans
  await savePlans(call, meant, origins.generated)
  const without = new Set(workers.flatMap((one) => (one.emp_holiday_scheme ? [] : one.emp_id)))
  // Days that had a plan already are left out, so generating the same period again doesn't repeat
  // the notice.
  const first = meant.filter((plan) => without.has(plan.ws_employee) && !stored.has(keyOf(plan)))
  // Of the days that have passed it only plans those that had no plan.
  const { notice = [] } = await tellApproved(call, meant)
  const told = [
    ...notice,
    ...(first.length ? await tellWithoutHolidays(call, sql`(ws_employee, ws_date) in ${selectDays(first)}`) : []),
    ...(await tellNotEmployed(call, workers, dates)),
  ]
  // Taken from what was saved, so whoever lost all his days to a "no" isn't answered as generated.
  const written = new Set(meant.map((plan) => plan.ws_employee))
  return {
    generated: workers.filter((worker) => written.has(worker.emp_id)),
    withoutPattern: workers.filter(
      (worker) => !weeks.has(worker.emp_workpattern_day) && dates.some((date) => isEmployed(worker, date)),
    ),
    told: told.length ? { notice: told } : {},
  }
}

/** Whoever is back while his record still says that he has left gets no plan: his rests would be paid. */
async function tellNotEmployed({ db }: Call, workers: readonly Worker[], dates: readonly string[]) {
  const passedOver = new Map(
    workers.flatMap((one) => (dates.every((date) => isExpected(one, date)) ? [] : [[one.emp_id, one] as const])),
  )
  // An empty list of dates also ends here, since `every` holds for it, and `dates[0]` below is
  // then not read.
  if (!passedOver.size) return []
  const clocked = await db.rows<Day>(sql`
    select time_empid as ws_employee, time_checkdate as ws_date from thp_timesheet
    where time_empid = any(${[...passedOver.keys()]}) and time_checkdate between ${dates[0]} and ${dates.at(-1)}
      and time_checkin is not null and time_sys_delete_flag = 0`)
  // The query covers the whole period, so clocks on days on which he was expected are sorted out
  // here.
  const days = clocked.filter(({ ws_employee, ws_date }) => !isExpected(passedOver.get(ws_employee)!, ws_date))
  return days.length ? [{ text: areNotEmployed, values: { names: await nameWithDays(db, days) } }] : []
}

const areNotEmployed =
  'Clocked on days on which they are not employed: {{names}}. Please correct their dates, then generate again.'

/**
 * Whoever has given a department other hours from the 15th on, and plans a new colleague with it, doesn't mean the days
 * before. Programs mean what they send.
 */
function isRenewalMeant(call: Call, plans: readonly Plan[]): boolean {
  // Dates written as year, month and day sort correctly as text. The caller asks only with at
  // least one changed plan, so both ends exist.
  const dates = plans.map((plan) => plan.ws_date).sort()
  const [from, until] = [dates[0]!, dates.at(-1)!].map(showDay)
  return !call.answers || ask(call, 'renew', areOtherwise, { count: employeesOf(plans).length, from, until })
}

const areOtherwise =
  'Employees who are planned otherwise by now: {{count}}, from {{from}} until {{until}}. Shall those days be planned anew?'

async function readBasis({ db }: Call, employeeIds: readonly number[], from: string, to: string) {
  // Inactive and deleted employees drop out here, so `workers` may be shorter than the ids that
  // were asked for.
  const [workers, weeks, holidays, stored] = await Promise.all([
    db.rows<Worker>(sql`select emp_id, emp_code, emp_firstname, emp_lastname, emp_nicname, emp_branchid,
        emp_holiday_scheme, emp_workpattern_day, emp_workpattern_day2,
        emp_datejoined, emp_dateresigned, emp_dateretired, emp_daterejoined, emp_former_return
      from thp_employee where emp_id = any(${employeeIds}) and emp_active = 1 and emp_sys_delete_flag = 0
      order by emp_code`),
    readWeeks(db),
    db.rows<{ scheme: number; first: string; last: string }>(
      sql`select * from ${activeHolidays} holidays where first <= ${to} and last >= ${from}`,
    ),
    db.rows<Plan>(sql`select ws_employee, ws_date, ws_pattern, ws_schedule, ${names(planned)} from thp_workschedule
      where ws_employee = any(${employeeIds}) and ws_date between ${from} and ${to} and ws_sys_delete_flag = 0`),
  ])
  return {
    workers,
    holidays,
    weeks,
    stored: new Map(stored.map((plan) => [keyOf(plan), plan])),
  }
}
