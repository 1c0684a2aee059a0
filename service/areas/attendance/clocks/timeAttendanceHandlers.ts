/*
 * Draws a station's code as a PNG, lists and reads time sheets, and changes the times of one by
 * hand. A change first fetches the sheet, compares it with what the caller had seen, turns the
 * input into instants and puts the typed ones to demandMeant; the write comes after all of that.
 * Reading and changing a sheet look up its day plan by the same query, so both work from the same
 * plan row.
 */
import {
  type ExtendedTimeAttendance,
  type TimeAttendanceAdjustment,
} from '../../../../common/actions/attendance/clocks/timeAttendance.ts'
import type { RawClock } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import type { ActionInput } from '../../../../common/actions/action.ts'
import { readAdjustedTimes } from '../../../../common/rules/readAdjustedTimes.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { isOffset, startOfMinute } from '../../../../common/rules/wallClock.ts'
import { badRequest, notFound } from '../../../core/appError.ts'
import type { Call, Handlers, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { allOf } from '../../../entities/conditions.ts'
import { changedMeanwhile } from '../../../entities/demandUnchanged.ts'
import { readThumbnail } from '../../files/fileStore.ts'
import { demandMeant } from './demandMeant.ts'
import { lockSheet, setSheetTimes } from './setSheetTimes.ts'
import { decisions, type Sheet } from './sheetRecords.ts'
import { drawStationCode } from './stationCode.ts'

export const timeAttendanceHandlers: Handlers<typeof ExtendedTimeAttendance> = {
  // The spread makes a plain array of byte numbers; a Buffer would go into JSON as an object with
  // `type` and `data`. Without a location, 1 is taken.
  getQRImage: async (call, { loc_id }) => ({ image: { data: [...(await drawStationCode(call, loc_id ?? 1))] } }),

  // One action gives two kinds of answer. A `time_id` of 0 is a number too, so it is looked up and
  // doesn't fall back to the list.
  getTimeAttendanceAdjustment: (call, search) =>
    typeof search.time_id === 'number' ? readAdjustment(call, search.time_id) : listSheets(call, search),

  async setTimeAttendanceAdjustment(call, { ts, seen, timeZone }) {
    if (timeZone && !isOffset(timeZone)) throw badRequest('The time zone can not be read.', ['timeZone'])
    const stored = await lockSheet(call.db, ts.time_id)
    // Each time the caller saw must equal the stored one exactly. If he saw null for
    // `time_checkin` and a clock has filled it since, the change is refused and nothing is
    // written. Without `seen` nothing is compared.
    if (Object.entries(seen ?? {}).some(([field, time]) => time !== (stored as Row)[field])) throw changedMeanwhile()
    const companyZone = call.session.company.timeZone
    const plan = await readPlan(call, stored)
    const clocked = await readClocked(call, ts.time_id)
    const times = readAdjustedTimes(ts, stored, plan, timeZone ?? companyZone, companyZone, clocked)
    // Times that were cleared give no instant and drop out here, but they stay in `times` and are
    // written.
    const instants = Object.values(times).map(startOfMinute).filter(Boolean)
    demandMeant(call, findTyped(clocked, stored, instants), plan ? [plan] : [], timeZone ?? companyZone, instants)
    await setSheetTimes(call, ts.time_id, times)
    // Whoever disputes his hours often has the right times: the office would look for the day on the board in vain.
    const isApproved = await call.db.row(sql`select from thp_timesheet
      where time_id = ${ts.time_id} and time_approval_status = ${decisions.approved}`)
    // The approval is asked for after the write, so it tells how the sheet stands now. The query
    // selects no columns: a row that is found is an empty object, which counts as true, and
    // spreading undefined adds nothing.
    return { result: true, ...(isApproved && { notice: [{ text: staysApproved }] }) }
  },
}

const staysApproved = 'This day stays approved with its hours. Change one of its times to have them decided on again.'

/**
 * Gives milliseconds since 1970. The date and time columns hold UTC, so 2026-03-02 and 01:00:00
 * give 1772413200000.
 */
async function readClocked({ db }: Call, timeId: number): Promise<number[]> {
  const clocks = await db.rows<{ at: number }>(sql`select extract(epoch from clock_date + clock_time) * 1000 as at
    from thp_rawtimesheet where clock_id = ${timeId}`)
  return clocks.map(({ at }) => at)
}

/** The instants that were typed: neither do they stand in the sheet, nor were they chosen from its clocks. */
function findTyped(clocked: readonly number[], stored: Sheet, instants: readonly number[]) {
  // Both sides go through startOfMinute, so a clock at 09:00:42 that was chosen as 09:00 isn't
  // taken for a typed time.
  const known = [...checkFields.map((field) => stored[field]), ...clocked].map(startOfMinute)
  return instants.filter((at) => !known.includes(at))
}

type Search = ActionInput<typeof ExtendedTimeAttendance.getTimeAttendanceAdjustment>

async function listSheets({ db }: Call, { employee, dateFrom, dateTo, limit, offset }: Search) {
  // The same conditions serve the page and the count. A filter that is left out adds none, and the
  // delete flag keeps the list from being empty.
  const where = allOf([
    ...(employee ? [sql`time_empid = ${employee}`] : []),
    ...(dateFrom ? [sql`time_checkdate >= ${dateFrom}`] : []),
    ...(dateTo ? [sql`time_checkdate <= ${dateTo}`] : []),
    sql`time_sys_delete_flag = 0`,
  ])
  // The limit is held between 0 and 1000: 5000 becomes 1000, -3 becomes 0, and none becomes 10.
  // The `time_id` at the end of the order settles ties, so that rows don't change places between
  // pages.
  const [rows, total] = await Promise.all([
    db.rows(sql`select time_id, emp_code, emp_title_name, emp_nicname,
        concat_ws(' ', emp_firstname, emp_lastname) as emp_name,
        time_checkdate as ws_date, time_checkin, time_checkout, time_sys_last_mod_date,
        (select user_login from usermst where user_no = time_sys_last_mod_user) as time_sys_last_mod_user
      from thp_timesheet join thp_employee on emp_id = time_empid where ${where}
      order by time_checkdate desc, coalesce(time_checkin, time_checkout) desc nulls last, time_id desc
      limit ${Math.min(Math.max(limit ?? 10, 0), 1000)} offset ${Math.max(offset ?? 0, 0)}`),
    db.row<{ count: number }>(sql`select count(*) from thp_timesheet where ${where}`),
  ])
  // A count without grouping returns one row even if nothing matches.
  return { data: { rows, count: total!.count } }
}

async function readAdjustment(call: Call, timeId: number): Promise<TimeAttendanceAdjustment> {
  const { db } = call
  const sheet = await db.row<TimeAttendanceAdjustment['data']['TimeSheet']>(
    sql`select * from thp_timesheet where time_id = ${timeId}`,
  )
  if (!sheet) throw notFound()
  const plan = await readPlan(call, sheet)
  const clocks = await db.rows<RawClock & { clock_pict: string | null }>(sql`
    select clock_no, clock_empid, clock_date, clock_time, clock_pict from thp_rawtimesheet
    where clock_id = ${timeId} order by clock_date, clock_time`)
  // The stored path is split off and a thumbnail goes out in its place. Promise.all keeps the
  // clocks in the order of the query.
  const raws = await Promise.all(
    clocks.map(async ({ clock_pict, ...clock }) => ({ ...clock, picture: await readThumbnail(call, clock_pict) })),
  )
  const companyZone = call.session.company.timeZone
  // An undefined plan would vanish from the JSON; null tells that the day has none.
  return { raws, data: { TimeSheet: sheet, WorkSchedule: plan ?? null }, companyZone }
}

const readPlan = ({ db }: Call, { time_empid, time_checkdate }: Row) =>
  db.row<DayPlan>(sql`select * from thp_workschedule
    where ws_employee = ${time_empid} and ws_date = ${time_checkdate} and ws_sys_delete_flag = 0`)
