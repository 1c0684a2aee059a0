/*
 * Serves the board on which approvers look at time sheets, decide them and move clocks between
 * them. Every change first passes holdWaiting, which checks that the sheet is on the caller's
 * board, locks it, and refuses it if it is decided or no longer the version that was read. Only
 * then are the card's times compared with the stored ones and the decision entered. Moving clocks
 * changes versions, so the new ones go back to the caller for the approval that follows.
 */
import {
  type ExtendedRawTimeSheet,
  type ExtendedTimeAttendance,
  noRecord,
  type RawClock,
  unclocked,
} from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { timeSheet } from '../../../common/dictionary/people/timeSheet.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { type CheckField, checkFields } from '../../../common/rules/sheetPairs.ts'
import { instantOfMinute, minuteAt } from '../../../common/rules/wallClock.ts'
import { AppError, badRequest, notFound } from '../../core/appError.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { parse } from '../../entities/conditions.ts'
import { moveClocks } from '../attendance/clocks/moveClocks.ts'
import { lockSheet, setSheetTimes } from '../attendance/clocks/setSheetTimes.ts'
import { settleSheet } from '../attendance/clocks/settleSheet.ts'
import { decisions, type Sheet } from '../attendance/clocks/sheetRecords.ts'
import { instantOf, isOnBoard, readBoard, readSheetClocks, versionOf, zoneOf } from './readBoard.ts'

export const boardHandlers: Handlers<typeof ExtendedTimeAttendance> = {
  getTimeAttendance: readBoard,

  async getTimeAttendanceById(call, { time_id, timeZone }) {
    const { time_empid, time_checkdate: day } = await findSheet(call, time_id)
    const between = (from: string, to: string) =>
      readSheetClocks(
        call,
        sql`time_empid = ${time_empid} and time_checkdate between ${from} and ${to}`,
        zoneOf(call, timeZone),
      )
    // The day itself is in both lists, next to the day before and the day after.
    return {
      data: { prevDateData: await between(addDays(day, -1), day), nextDateData: await between(day, addDays(day, 1)) },
    }
  },

  async approvalTimeAttendance(call, { type, data: card, timeZone }) {
    if (type !== 'approve' && type !== 'deny') throw unreadable('type')
    const id = parse(timeSheet, 'time_id', card.time_id) as number
    const zone = zoneOf(call, timeZone)
    // Comes before the clocks are read, so that they are compared with the sheet as it stands
    // under the lock.
    const sheet = await holdWaiting(call, id, card.time_version)
    const clocks = await readSheetClocks(call, sql`time_id = ${id}`, zone)
    const decision = type === 'approve' ? decisions.approved : decisions.denied
    // The changed times go in before the sheet is settled with the hours from the card. A card
    // without hours passes on an empty row.
    await setSheetTimes(call, id, readChangedTimes(card, sheet, clocks, zone), decision)
    await settleSheet(call, id, decision, readRoundedHours(card))
    return { data: true }
  },
}

export const rawClockHandlers: Handlers<typeof ExtendedRawTimeSheet> = {
  async bulkUpdate(call, { clocks }) {
    // Holds all target sheets before any clock moves, so one refusal stops the whole list. A
    // version of null counts as not sent; passed on as null it would differ from every stored
    // version.
    for (const { clock_id, time_version } of clocks) await holdWaiting(call, clock_id, time_version ?? undefined)
    await moveClocks(
      call,
      clocks.map(({ clock_no, clock_id }) => ({ clock_no, time_id: clock_id })),
    )
    // Read again after the move, which may have changed the sheets and with them their versions.
    const sheets = await call.db.rows<Sheet>(
      sql`select * from thp_timesheet where time_id = any(${clocks.map(({ clock_id }) => clock_id)})`,
    )
    const versions = new Map(sheets.map((sheet) => [sheet.time_id, versionOf(sheet)]))
    return clocks.map(({ clock_no, clock_id }) => ({ clock_no, clock_id, time_version: versions.get(clock_id)! }))
  },
}

async function findSheet(call: Call, id: number): Promise<Sheet> {
  const sheet = await call.db.row<Sheet>(sql`select * from thp_timesheet where time_id = ${id} and ${isOnBoard(call)}`)
  if (!sheet) throw notFound()
  return sheet
}

/**
 * One decision settles a sheet: whoever comes second waits here, and is then refused. So is who has read another version
 * of it than the stored one.
 */
async function holdWaiting(call: Call, id: number, seen?: unknown): Promise<Sheet> {
  await findSheet(call, id)
  const sheet = await lockSheet(call.db, id)
  // Has to look at the locked row: the sheet found above may have been decided while this call
  // waited for the lock.
  if (sheet.time_approval_status) throw new AppError(409, 'decided', 'This time sheet has been decided already.')
  if (seen !== undefined && seen !== versionOf(sheet))
    throw new AppError(409, 'changed', 'This time sheet has changed meanwhile. Please look at it again.')
  return sheet
}

/** A card shows minutes. A time that names the minute of one of the sheet's clocks is that clock, to the second. */
function readChangedTimes(card: Row, sheet: Sheet, clocks: readonly RawClock[], zone: string) {
  const times: Partial<Record<CheckField, string | null>> = {}
  for (const field of checkFields) {
    const [sent, stored] = [card[field], sheet[field]]
    // A field that was not sent, or that still shows the stored minute, is left out. With 00:52:31
    // UTC stored, a sent 07:52 at +07:00 changes nothing, and the seconds survive.
    if (sent === undefined || (stored && sent === minuteAt(zone, Date.parse(stored)))) continue
    if (sent === null || sent === noRecord || sent === unclocked) {
      times[field] = null
      continue
    }
    const clock = clocks.find(({ dateTime }) => dateTime === sent)
    const instant = clock ? instantOf(clock) : instantOfMinute(zone, sent as string)
    // Written as a negated comparison so that text that is no time is refused too: it gives NaN,
    // for which every comparison is false. Times must lie within four days of the sheet's date.
    if (!(Math.abs(instant - Date.parse(sheet.time_checkdate)) < 4 * 86_400_000)) throw unreadable(field)
    times[field] = new Date(instant).toISOString()
  }
  return times
}

const roundedFields = Object.keys(timeSheet.columns).filter((field) => field.includes('roundedtime'))

function readRoundedHours(card: Row): Row {
  const sent = roundedFields.filter((field) => card[field] !== undefined)
  // An emptied field counts as 0 hours, while one that was not sent is left out altogether.
  const hours = sent.map((field) => [field, parse(timeSheet, field, card[field] || 0)] as const)
  const wrong = hours.find(([, value]) => Number(value) < 0 || Number(value) > 72)
  if (wrong) throw unreadable(wrong[0])
  return Object.fromEntries(hours)
}

const unreadable = (field: string) => badRequest('{{fields}} has a value that can not be stored.', [field])
