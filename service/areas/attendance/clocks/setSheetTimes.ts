import { type CheckField, checkFields } from '../../../../common/rules/sheetPairs.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import { badRequest, notFound } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { auditTimes } from './auditSheet.ts'
import { isCountedAlike } from './isCountedAlike.ts'
import { clockAt, completeSheet } from './completeSheet.ts'
import { readStretches } from './readStretches.ts'
import { refileDays } from './refileDays.ts'
import { widestCorrection } from './setTimes.ts'
import { columnsOf, type Decision, decisions, type Sheet, type StoredClock } from './sheetRecords.ts'
import { type Stretch, workOutSheets } from './workOutSheets.ts'
import { writeSheets } from './writeSheets.ts'

/**
 * Gives a sheet times, as ISO texts or null. Those that change count as set by hand from then on, and keep the number of
 * the clock that they correct or take away. The sheet waits again, or is decided at once by `decision`. Unchanged it waits
 * again if it was denied, or if its plan was corrected after its approval and gives other hours now. A whole minute that
 * is the stored one changes nothing: screens show no seconds.
 */
export async function setSheetTimes(
  call: Call,
  timeId: number,
  times: Partial<Record<CheckField, string | null>>,
  decision: Decision | null = null,
): Promise<void> {
  const { db, session } = call
  const stored = await lockSheet(db, timeId)
  const changed = checkFields.filter((field) => times[field] !== undefined && !isSame(times[field], stored[field]))
  if (!changed.length && (decision || !stored.time_approval_status)) return

  const { time_empid: employee, time_checkdate: date } = stored
  const [stretch] = await readStretches(db, [{ employee, from: date, to: date }])
  const { clocks = [], plans = [] } = stretch ?? {}
  const plan = plans.find(({ ws_date }) => ws_date === date)
  const isApproved = stored.time_approval_status === decisions.approved
  const zone = session.company.timeZone
  const isCountedAnew = () => !isCountedAlike(stored, plan, zone) || isFiledAnew(stored, stretch, zone)
  if (!changed.length && isApproved && !((await isPlanNewer(db, stored)) && isCountedAnew())) return

  const sheet: Sheet = {
    ...stored,
    time_approval_status: decision,
    time_set_after: Math.max(0, ...clocks.map(({ clock_no }) => clock_no)),
  }
  // What was decided keeps its clocks, whatever its plan has become since.
  if (changed.length && stored.time_approval_status)
    for (const field of checkFields) sheet[columnsOf[field].clock] ??= clockAt(clocks, stored[field])?.clock_no ?? null
  // One touch may end a shift and begin the next: whoever gives it to the one doesn't take it from the other.
  const kept = checkFields.map((field) => (changed.includes(field) ? undefined : clockAt(clocks, stored[field])))
  const free = clocks.filter((clock) => !kept.includes(clock))
  for (const field of changed)
    Object.assign(sheet, {
      [field]: times[field],
      [columnsOf[field].setBy]: session.userNo,
      [columnsOf[field].clock]: findReplaced(stored, field, times[field], clocks, free),
    })
  for (const field of changed) demandOrder(sheet, field)
  await auditTimes(call, stored, sheet, changed)

  await writeSheets(call, [completeSheet(sheet, clocks, plan, zone)])
  // Should the time be released later, its clock doesn't come back, unless the time was another one's after all.
  const replacedBy = (one: Sheet) => changed.flatMap((field) => (one[columnsOf[field].clock] as number | null) ?? [])
  await db.run(sql`update thp_rawtimesheet set clock_is_moved = (clock_no = any(${replacedBy(sheet)}::int[]))::int
    where clock_no = any(${[...replacedBy(stored), ...replacedBy(sheet)]}::int[])`)
  // What the other clocks stand for may have changed, here and on the days beside it.
  await refileDays(call, [{ employee, date }])
}

/**
 * The number of the clock in whose place a time stands: 0 where the time before it was nobody's, null where none was.
 * `free` are the clocks that it may take besides its own.
 */
function findReplaced(
  stored: Sheet,
  field: CheckField,
  time: string | null | undefined,
  clocks: readonly StoredClock[],
  free: readonly StoredClock[],
) {
  const { setBy, clock } = columnsOf[field]
  const former = stored[setBy] || !stored[field] ? stored[clock] : (clockAt(clocks, stored[field])?.clock_no ?? 0)
  const own = clocks.find(({ clock_no }) => clock_no === former)
  if (own && !(Math.abs(own.at - Date.parse(time ?? '')) > widestCorrection)) return own.clock_no
  return clockAt(free, time)?.clock_no ?? (former === 0 ? 0 : null)
}

/** A sheet that no clock or plan can change until this transaction has ended; 404 when there is none. */
export async function lockSheet(db: Db, timeId: number): Promise<Sheet> {
  await db.run(sql`select from thp_employee
    where emp_id = (select time_empid from thp_timesheet where time_id = ${timeId}) for no key update`)
  const sheet = await db.row<Sheet>(sql`select * from thp_timesheet where time_id = ${timeId}`)
  if (!sheet) throw notFound()
  return sheet
}

/** Whether an approved sheet would have other times by today's plans, such as those of a second shift. */
function isFiledAnew(stored: Sheet, stretch: Stretch | undefined, zone: string): boolean {
  if (!stretch) return false
  const open = { ...stored, time_approval_status: null }
  const sheets = stretch.sheets.map((sheet) => (sheet.time_id === stored.time_id ? open : sheet))
  const [day] = workOutSheets({ ...stretch, sheets }, zone, [], (date) => date === stored.time_checkdate)
  return checkFields.some((field) => (day?.sheet[field] ?? null) !== (stored[field] ?? null))
}

function isSame(sent: string | null, stored: string | null | undefined): boolean {
  if (!sent || !stored) return !sent && !stored
  const instant = Date.parse(stored)
  return [instant, startOfMinute(instant)].includes(Date.parse(sent))
}

/** Whether a day was planned, or lost its plan, after its sheet was decided: hours that an approver typed stay otherwise. */
const isPlanNewer = async (db: Db, sheet: Sheet) =>
  Boolean(
    await db.row(sql`select from thp_workschedule where ws_employee = ${sheet.time_empid}
      and ws_date = ${sheet.time_checkdate} and ws_sys_last_mod_date > ${sheet.time_sys_last_mod_date}`),
  )

function demandOrder(sheet: Sheet, field: CheckField) {
  const [start, end] = ['checkin', 'checkout'].map((side) => field.replace(/check(in|out)/, side) as CheckField)
  if (Date.parse(sheet[end!] ?? '') < Date.parse(sheet[start!] ?? ''))
    throw badRequest('The clock-out lies before its clock-in.', [end!])
}
