import { type CheckField, checkFields } from '../../../../common/rules/sheetPairs.ts'
import { startOfMinute } from '../../../../common/rules/wallClock.ts'
import { badRequest, notFound } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { completeSheet } from './completeSheet.ts'
import { readStretches } from './readStretches.ts'
import { columnsOf, type Sheet } from './sheetRecords.ts'
import { writeSheets } from './writeSheets.ts'

/**
 * Gives a sheet times, as ISO texts or null. Those that change count as set by hand from then on, the hours follow,
 * and the sheet is pending again. A whole minute that is the stored one changes nothing: screens show no seconds.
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
  const [stretch] = await readStretches(db, [{ employee, from: date, to: date }])
  const plan = stretch?.plans.find(({ ws_date }) => ws_date === date)
  const whole = completeSheet(sheet, stretch?.clocks ?? [], plan, session.company.timeZone)
  await writeSheets(call, [whole])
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
