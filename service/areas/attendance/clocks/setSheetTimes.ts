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
import { type WorkedDay, workOutSheets } from './workOutSheets.ts'
import { writeSheets } from './writeSheets.ts'

/** A time that lies further from its clock doesn't correct it: the clock then stands for another time of the sheet. */
export const widestCorrection = 2 * 3_600_000

/**
 * Gives a sheet times, as ISO texts or null. Those that change count as set by hand from then on, the clocks that they
 * correct never fill a time again, and the sheet is pending again. A whole minute that is the stored one changes
 * nothing: screens show no seconds. What is only corrected leaves all other times as they are. `isSeen` tells that
 * whoever sets them has all other times of the sheet before him: they stay as well, as those of a decided sheet do.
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
  const setAfter = { time_set_after: Math.max(0, ...clocks.map(({ clock_no }) => clock_no)) }
  Object.assign(sheet, setAfter)
  const known = sheets.map((one) => (one.time_id === timeId ? sheet : { ...one }))
  const shown = new Set(known.flatMap((one) => checkFields.map((field) => one[field])))
  const isCorrected = (at: number, field: CheckField) =>
    at === Date.parse(stored[field] ?? '') && isNear(stored[field], sheet[field]) && !shown.has(stored[field])
  const taken = clocks.filter(({ at }) => changed.some((field) => isCorrected(at, field)))

  const written = [sheet]
  if (stretch) {
    const left = clocks.map((clock) => (taken.includes(clock) ? { ...clock, clock_is_moved: 1 } : clock))
    const filed = workOutSheets({ ...stretch, clocks: left, sheets: known }, zone)
    // Whoever only corrects a time, or takes it away, means no other, neither here nor on the days beside it.
    const isCorrection = changed.every((field) => stored[field] && isNear(stored[field], sheet[field]))
    if (isSeen || stored.time_approval_status || isCorrection) keepTimes(sheet, sheet, filed, session.userNo)
    const before = isCorrection ? workOutSheets(stretch, zone) : []
    for (const day of before) {
      const one = known.find((other) => other.time_checkdate === day.sheet.time_checkdate)
      if (!one || one === sheet || one.time_approval_status) continue
      if (keepTimes(one, day.sheet, filed, session.userNo)) written.push(Object.assign(one, setAfter))
    }
  }
  const planOf = (one: Sheet) => plans.find(({ ws_date }) => ws_date === one.time_checkdate)
  await writeSheets(
    call,
    written.map((one) => completeSheet(one, clocks, planOf(one), zone)),
  )
  if (taken.length)
    await db.run(sql`update thp_rawtimesheet set clock_is_moved = 1
      where clock_no = any(${taken.map(({ clock_no }) => clock_no)}::int[])`)
  // What the other clocks stand for may have changed, here and on the days beside it.
  await refileDays(call, [{ employee, date }])
}

/** Times that filing would change now count as set by hand. False when there are none. */
function keepTimes(sheet: Sheet, was: Sheet, filed: readonly WorkedDay[], userNo: number): boolean {
  const is = filed.find((day) => day.sheet.time_checkdate === sheet.time_checkdate)?.sheet
  const changed = checkFields.filter((field) => (is?.[field] ?? null) !== (was[field] ?? null))
  for (const field of changed) sheet[columnsOf[field].setBy] ??= userNo
  return changed.length > 0
}

/** An emptied time counts as near. */
const isNear = (one: string | null | undefined, other: string | null | undefined): boolean =>
  !(Math.abs(Date.parse(one ?? '') - Date.parse(other ?? '')) > widestCorrection)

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
