import { type CheckField, checkFields } from '../../../../common/rules/sheetPairs.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import { badRequest, notFound } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { completeSheet } from './completeSheet.ts'
import { readStretches } from './readStretches.ts'
import { refileDays } from './refileDays.ts'
import { columnsOf, type Sheet } from './sheetRecords.ts'
import { workOutSheets } from './workOutSheets.ts'
import { writeSheets } from './writeSheets.ts'

/**
 * Gives a sheet times, as ISO texts or null. Those that change count as set by hand from then on, the hours follow,
 * and the sheet is pending again. So do the times of a decided sheet that its present plan would change: whoever corrects
 * it has seen them. A whole minute that is the stored one changes nothing: screens show no seconds.
 */
export async function setSheetTimes(
  call: Call,
  timeId: number,
  times: Partial<Record<CheckField, string | null>>,
): Promise<Sheet> {
  const { db, session } = call
  const stored = await lockSheet(db, timeId)
  const changed = checkFields.filter((field) => times[field] !== undefined && !isSame(times[field], stored[field]))
  if (!changed.length) return stored
  const sheet: Sheet = { ...stored, time_approval_status: null }
  for (const field of changed) Object.assign(sheet, { [field]: times[field], [columnsOf[field].setBy]: session.userNo })
  for (const field of changed) demandOrder(sheet, field)

  const { time_empid: employee, time_checkdate: date } = stored
  const zone = session.company.timeZone
  const [stretch] = await readStretches(db, [{ employee, from: date, to: date }])
  if (stored.time_approval_status && stretch) {
    const sheets = stretch.sheets.map((one) => (one.time_id === timeId ? { ...one, time_approval_status: null } : one))
    const filed = workOutSheets({ ...stretch, sheets }, zone).find((day) => day.sheet.time_checkdate === date)
    const moved = checkFields.filter((field) => (filed?.sheet[field] ?? null) !== stored[field])
    for (const field of moved) sheet[columnsOf[field].setBy] ??= session.userNo
  }
  const plan = stretch?.plans.find(({ ws_date }) => ws_date === date)
  const whole = completeSheet(sheet, stretch?.clocks ?? [], plan, zone)
  await writeSheets(call, [whole])
  // The days beside it may have a clock to gain that the decision has held.
  if (stored.time_approval_status) await refileDays(call, [{ employee, date }])
  return whole
}

/** A sheet that no clock or plan can change until this transaction has ended; 404 when there is none. */
export async function lockSheet(db: Db, timeId: number): Promise<Sheet> {
  await db.run(sql`select from thp_employee
    where emp_id = (select time_empid from thp_timesheet where time_id = ${timeId}) for no key update`)
  const sheet = await db.row<Sheet>(sql`select * from thp_timesheet where time_id = ${timeId}`)
  if (!sheet) throw notFound()
  return sheet
}

function isSame(sent: string | null, stored: string | null | undefined): boolean {
  if (!sent || !stored) return !sent && !stored
  const instant = Date.parse(stored)
  return [instant, startOfMinute(instant)].includes(Date.parse(sent))
}

function demandOrder(sheet: Sheet, field: CheckField) {
  const [start, end] = ['checkin', 'checkout'].map((side) => field.replace(/check(in|out)/, side) as CheckField)
  if (Date.parse(sheet[end!] ?? '') < Date.parse(sheet[start!] ?? ''))
    throw badRequest('The clock-out lies before its clock-in.', [end!])
}
