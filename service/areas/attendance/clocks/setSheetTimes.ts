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

/** A time that lies further from its clock doesn't correct it: the clock then stands for another time of the sheet. */
export const widestCorrection = 2 * 3_600_000

/**
 * Gives a sheet times, as ISO texts or null. Those that change count as set by hand from then on, the clocks that they
 * correct never fill a time again, and the sheet is pending again. A whole minute that is the stored one changes
 * nothing: screens show no seconds. `isSeen` tells that whoever sets them has all other times of the sheet before him:
 * they stay as well, as those of a decided sheet do.
 */
export async function setSheetTimes(
  call: Call,
  timeId: number,
  times: Partial<Record<CheckField, string | null>>,
  isSeen = false,
): Promise<void> {
  const { db, session } = call
  const stored = await lockSheet(db, timeId)
  const changed = checkFields.filter((field) => times[field] !== undefined && !isSame(times[field], stored[field]))
  if (!changed.length) return
  const sheet: Sheet = { ...stored, time_approval_status: null }
  for (const field of changed) Object.assign(sheet, { [field]: times[field], [columnsOf[field].setBy]: session.userNo })
  for (const field of changed) demandOrder(sheet, field)

  const { time_empid: employee, time_checkdate: date } = stored
  const zone = session.company.timeZone
  const [stretch] = await readStretches(db, [{ employee, from: date, to: date }])
  const { clocks = [], plans = [], sheets = [] } = stretch ?? {}
  sheet.time_set_after = Math.max(0, ...clocks.map(({ clock_no }) => clock_no))
  const known = sheets.map((one) => (one.time_id === timeId ? sheet : one))
  const shown = new Set(known.flatMap((one) => checkFields.map((field) => one[field])))
  const isCorrected = (at: number, field: CheckField) =>
    at === Date.parse(stored[field] ?? '') &&
    !(Math.abs(at - Date.parse(sheet[field] ?? '')) > widestCorrection) &&
    !shown.has(stored[field])
  const taken = clocks.filter(({ at }) => changed.some((field) => isCorrected(at, field)))
  if (stretch && (isSeen || stored.time_approval_status)) {
    const left = clocks.map((clock) => (taken.includes(clock) ? { ...clock, clock_is_moved: 1 } : clock))
    const worked = workOutSheets({ ...stretch, clocks: left, sheets: known }, zone)
    const filed = worked.find((day) => day.sheet.time_checkdate === date)?.sheet
    for (const field of checkFields)
      if ((filed?.[field] ?? null) !== (sheet[field] ?? null)) sheet[columnsOf[field].setBy] ??= session.userNo
  }
  const plan = plans.find(({ ws_date }) => ws_date === date)
  await writeSheets(call, [completeSheet(sheet, clocks, plan, zone)])
  if (taken.length)
    await db.run(sql`update thp_rawtimesheet set clock_is_moved = 1
      where clock_no = any(${taken.map(({ clock_no }) => clock_no)}::int[])`)
  // What the other clocks stand for may have changed, here and on the days beside it.
  await refileDays(call, [{ employee, date }])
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
