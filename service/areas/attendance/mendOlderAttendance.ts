import { clockRoutes } from '../../../common/actions/attendance/clocks/clockRoutes.ts'
import { firstOfMonth, todayIn } from '../../../common/rules/businessDays.ts'
import { addHours } from '../../../common/rules/roundHours.ts'
import { pairs } from '../../../common/rules/sheetPairs.ts'
import { dayTypes } from '../../../common/rules/plan.ts'
import type { Call } from '../../core/call.ts'
import { join, name, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { tellOfUpdate } from '../access/tellOfUpdate.ts'
import { mendSetTimes } from './clocks/mendSetTimes.ts'
import type { EmployeeDay } from './clocks/refileDays.ts'
import { refileInLots } from './clocks/refileUndecided.ts'
import { followEmployment } from './schedules/followEmployment.ts'
import { mendOlderHolidays } from './schedules/holidayRule.ts'
import { mendOlderPlans } from './schedules/mendOlderPlans.ts'
import { nameWithDays } from './schedules/nameWithDays.ts'

/**
 * Mends what older versions stored of hours and plans: they filed clocks by other rules, didn't keep which clock a time
 * set by hand had replaced, took a day under leave for one planned by hand, and went on planning who had left. Sheets
 * that are decided, or older than last month, keep their hours: they are paid.
 */
export async function mendOlderAttendance(update: Call): Promise<void> {
  const { db, session } = update
  const call = { ...update, updatesSince: firstOfMonth(todayIn(session.company.timeZone), -1) }
  const before = await readPaidHours(call)
  await mendOlderPlans(call)
  await mendSetTimes(call)
  await refileSince(call)

  const gone = await db.rows<{ emp_id: number }>(sql`select emp_id from thp_employee
    where emp_active = 0 or emp_dateresigned is not null or emp_dateretired is not null
      or emp_id in (select ws_employee from thp_workschedule where ws_sys_delete_flag > 1)`)
  await followEmployment(
    call,
    gone.map(({ emp_id }) => emp_id),
  )
  await mendOlderHolidays(call)
  await tellChanges(call, before)
}

/** Files the clocks of the same undecided days by today's rules alone. */
export async function fileOlderClocks(update: Call): Promise<void> {
  const call = { ...update, updatesSince: firstOfMonth(todayIn(update.session.company.timeZone), -1) }
  const before = await readPaidHours(call)
  await refileSince(call)
  await tellChanges(call, before)
}

/**
 * Gives back the leave of who was set inactive before his last day: payroll heard of none of it. Who had left before last
 * month is paid.
 */
export async function returnLastLeave(update: Call): Promise<void> {
  const { db, session } = update
  const readLeavers = () =>
    db.rows<{ emp_id: number; name: string; days: number }>(sql`
      select emp_id, ${employeeName} as name, (select count(*)::integer from thp_workschedule
        where ws_employee = emp_id and ws_day_type1 = ${dayTypes.leave} and ws_sys_delete_flag = 0) as days
      from thp_employee where emp_active = 0
        and least(emp_dateresigned, emp_dateretired) > ${firstOfMonth(todayIn(session.company.timeZone), -1)}
      order by emp_code, emp_id`)
  const before = await readLeavers()
  await followEmployment(
    update,
    before.map(({ emp_id }) => emp_id),
  )
  const paid = (await readLeavers()).filter(({ days }, place) => days > before[place]!.days)
  const names = paid.map(({ name }) => name).join(', ')
  if (names) await tellOfUpdate(update, '/HumanResource/Transaction/WorkScheduleListing', isPaid, { names })
}

const isPaid =
  'Leave until the last day counts again since this update for {{names}}, who had been set inactive before. Please check what you have paid them.'

/** Files the clocks of undecided days anew, and tells HR which approved ones lack some since. */
async function refileSince(call: Call): Promise<void> {
  const undecided = await call.db.rows<EmployeeDay>(sql`
    select time_empid as employee, time_checkdate as date from thp_timesheet
    where time_approval_status is null and time_sys_delete_flag = 0 and time_checkdate >= ${call.updatesSince}`)
  const lacking = await refileInLots(call, undecided)
  if (!lacking.length) return
  // Each is to be looked at, so none is left out.
  const named = await Promise.all(lacking.map((day) => nameWithDays(call.db, [day])))
  await tellOfUpdate(call, clockRoutes.adjustment, isLacking, { names: named.join(', ') })
}

const isLacking =
  'Approved days whose hours leave out a clock that had stood on another day until this update: {{names}}. Please check their times.'

/** The paid hours of each sheet that an update may change, by employee and day. */
async function readPaidHours({ db, updatesSince }: Call): Promise<Map<string, number>> {
  const paid = join(
    pairs.map(({ rounded }) => sql`coalesce(${name(rounded)}, 0)`),
    ' + ',
  )
  const rows = await db.rows<{ day: string; hours: number }>(sql`
    select concat_ws(' ', time_empid, time_checkdate) as day, (${paid})::float as hours from thp_timesheet
    where time_sys_delete_flag = 0 and time_checkdate >= ${updatesSince}`)
  return new Map(rows.map(({ day, hours }) => [day, hours]))
}

/** Tells HR of the days whose hours are no longer what they were. */
async function tellChanges(call: Call, before: ReadonlyMap<string, number>): Promise<void> {
  const after = await readPaidHours(call)
  const changes = [...new Set([...before.keys(), ...after.keys()])]
    .map((day) => addHours([after.get(day), -(before.get(day) ?? 0)]))
    .filter((hours) => hours !== 0)
  if (!changes.length) return
  const sum = (sign: number) => addHours(changes.map((hours) => Math.max(hours * sign, 0)))
  await tellOfUpdate(
    call,
    clockRoutes.adjustment,
    'Undecided hours were counted anew: {{days}} days have changed, {{more}} hours more and {{fewer}} hours fewer.',
    { days: changes.length, more: sum(1), fewer: sum(-1) },
  )
}
