import { addDays, showDay } from '../../../common/rules/businessDays.ts'
import { isFarFromPlan } from '../../../common/rules/isFarFromPlan.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import { instantOfMinute } from '../../../common/rules/wallClock.ts'
import { ask } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { demandMeant } from '../attendance/clocks/demandMeant.ts'
import { readPlans } from '../attendance/schedules/storedPlans.ts'

/**
 * The day of a missed clock. It may belong to the shift of the day before or after, but only a day with planned times, or
 * with a clock of its own, raises a question. Whoever left after midnight may have typed the day on which his night began.
 */
export async function findMissedDay(call: Call, employee: number, date: string, time: string): Promise<string> {
  const { timeZone } = call.session.company
  const atOn = (day: string) => instantOfMinute(timeZone, `${day} ${time.slice(0, 5)}`)
  const plans = await readPlans(call, [employee], addDays(date, -1), addDays(date, 1))
  const own = plans.filter(({ ws_date }) => ws_date === date)
  const clocks = await findOnlyClock(call, employee, date)
  const isFar = (day: string) => isFarFromPlan(atOn(day), own, timeZone, clocks)
  if (!isFar(date)) return date
  const next = addDays(date, 1)
  const isItsEnd = atOn(next) <= Date.now() && !isFar(next)
  if (isItsEnd && (await lacksOnlyItsEnd(call, employee, date))) {
    const values = { meant: `${showDay(next)} ${time.slice(0, 5)}`, date: showDay(date) }
    return ask(call, 'isNextDay', 'Do you mean {{meant}}, the end of the shift of {{date}}?', values) ? next : date
  }
  demandMeant(call, [atOn(date)], plans, timeZone)
  return date
}

/** The clock of a day that has no other. */
async function findOnlyClock({ db }: Call, employee: number, date: string): Promise<number[]> {
  const found = await db.rows<{ time_checkin: string }>(sql`select time_checkin from thp_timesheet
    where time_empid = ${employee} and time_checkdate = ${date} and time_sys_delete_flag = 0
      and time_checkin is not null and time_checkout is null`)
  return found.map(({ time_checkin }) => Date.parse(time_checkin))
}

/**
 * Whether the shift of a day has no end yet, while that of the day before has one or there was none. Whoever has clocked
 * only on the day itself may have left the one before to a colleague.
 */
async function lacksOnlyItsEnd({ db }: Call, employee: number, date: string): Promise<boolean> {
  const both = [addDays(date, -1), date]
  const sheets = sql`select time_checkdate from thp_timesheet
    where time_empid = ${employee} and time_checkdate = any(${both}::date[]) and time_sys_delete_flag = 0`
  const open = await db.rows<{ day: string }>(sql`
    select ws_date as day from thp_workschedule where ws_employee = ${employee} and ws_date = any(${both}::date[])
      and (ws_date = ${date} or not exists (${sheets} and time_checkdate = ${date}))
      and ws_day_type1 = ${dayTypes.work} and ws_sys_delete_flag = 0
    union ${sheets} except ${sheets} and time_checkout is not null
      and (time_checkout2 is not null or time_checkin2 is null)`)
  return open.length === 1 && open[0]!.day === date
}
