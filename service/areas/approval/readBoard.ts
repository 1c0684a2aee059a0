/*
 * Builds the board of time sheets that wait for the calling user, grouped under their employees,
 * one page at a time. readBoard picks the sheets first, then loads employees, plans, clocks and
 * thumbnails for just those sheets in parallel, and merges them in memory in the order of the
 * sheets. The pair of time_checkdate and time_id carries the paging: it sorts the query and comes
 * back as the cursor of the next page. The exported helpers hold the condition for a sheet to be
 * on the board, the version of its times, and the reading of clocks in a chosen zone.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import {
  type ExtendedTimeAttendance,
  type RawClock,
  unclocked,
  type WaitingEmployee,
  type WaitingSheet,
} from '../../../common/actions/approval/timeAttendanceBoard.ts'
import type { Plan } from '../../../common/rules/plan.ts'
import { checkFields, pairs, restFields } from '../../../common/rules/sheetPairs.ts'
import { isOffset, minuteAt } from '../../../common/rules/wallClock.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { clocksRests } from '../attendance/clocks/clocksRests.ts'
import { columnsOf, type Sheet } from '../attendance/clocks/sheetRecords.ts'
import { readThumbnailBytes } from '../files/fileStore.ts'
import { sheetLevels } from './chains.ts'
import { isDayOver } from './isDayOver.ts'

const pageSize = 100

/** The sheets that wait for the user, the oldest first, under their employees. */
export async function readBoard(call: Call, sent: ActionInput<typeof ExtendedTimeAttendance.getTimeAttendance>) {
  const { db, session } = call
  // The pair is compared as a row, so later ids of the same day still follow the cursor. Without
  // afterId the comparison starts at id 0 of that day.
  const isAfter = sent.afterDate
    ? sql`(time_checkdate, time_id) > (${sent.afterDate}, ${sent.afterId ?? 0})`
    : sql`true`
  // One sheet more than a page is read: a 101st row proves that another page exists, without a
  // second query to count.
  const found = await db.rows<Sheet & Pick<WaitingSheet, 'time_id' | 'clocks_rests'>>(sql`
    select *, ${clocksRests} as clocks_rests from thp_timesheet
    where time_approval_status is null and ${isOnBoard(call)} and ${isAfter}
    order by time_checkdate, time_id limit ${pageSize + 1}`)
  const sheets = found.slice(0, pageSize)
  const ids = sheets.map(({ time_id }) => time_id)
  const [employees, plans, clocks, thumbnails] = await Promise.all([
    db.rows<WaitingEmployee>(sql`
      select emp_id, emp_code, emp_firstname, emp_lastname, emp_workpattern_day, emp_workpattern_day2
      from thp_employee where emp_id = any(${sheets.map(({ time_empid }) => time_empid)})`),
    db.rows<Plan & { time_id: number }>(sql`
      select time_id, thp_workschedule.* from thp_timesheet
      join thp_workschedule on ws_employee = time_empid and ws_date = time_checkdate and ws_sys_delete_flag = 0
      where time_id = any(${ids})`),
    readSheetClocks(call, sql`time_id = any(${ids})`, zoneOf(call, sent.timeZone)),
    Promise.all(sheets.map((sheet) => readThumbnails(call, sheet, Boolean(sent.asBase64)))),
  ])
  const data = new Map<number, WaitingEmployee>()
  for (const [place, sheet] of sheets.entries()) {
    const { time_id, time_empid, time_checkdate } = sheet
    // The employees were selected by the ids of these same sheets, so each sheet counts on finding
    // its employee here.
    const known = employees.find(({ emp_id }) => emp_id === time_empid)!
    // A Map keeps the order of insertion, so employees stand in the order of their oldest sheet on
    // this page.
    const employee = data.get(time_empid) ?? { ...known, TimeSheets: [], WorkSchedules: [] }
    data.set(time_empid, employee)
    // Pushes null where no plan exists, so that the plan at an index always belongs to the sheet
    // at the same index of TimeSheets.
    employee.WorkSchedules.push(plans.find((plan) => plan.time_id === time_id) ?? null)
    employee.TimeSheets.push({
      time_id,
      time_checkdate,
      time_version: versionOf(sheet),
      clocks_rests: sheet.clocks_rests,
      ...Object.fromEntries(checkFields.map((field) => [field, sheet[field] ?? unclocked])),
      ...Object.fromEntries(restFields.map((field) => [field, sheet[field]])),
      ...Object.fromEntries(Object.entries(sheet).filter(([field]) => /(raw|rounded)time2?$/.test(field))),
      ...thumbnails[place],
      RawTimeSheets: clocks.filter(({ clock_id }) => clock_id === time_id),
    } as WaitingSheet)
  }
  // With exactly 100 sheets found there is no next page; with 101 the cursor is the 100th, and the
  // next page begins with the 101st.
  const last = found.length > pageSize ? sheets.at(-1) : undefined
  const next = last && { afterDate: last.time_checkdate, afterId: last.time_id }
  return { data: [...data.values()], companyZone: session.company.timeZone, next }
}

/** Condition on a time sheet: its day is over, and the user approves for its employee. */
export const isOnBoard = (call: Call): Sql =>
  sql`${isDayOver(call)}
    and time_empid = any(array(select requester from ${sheetLevels} where ${call.session.employeeId} = any(approvers)))`

/** Stands for the times of a sheet, and for its paid hours, which also follow from its plan. */
export const versionOf = (sheet: Sheet): string =>
  [
    ...checkFields.map((field) => (sheet[field] ? (Date.parse(sheet[field]) / 1000).toString(36) : '')),
    ...pairs.map(({ rounded }) => sheet[rounded]),
  ].join('.')

/** The zone in which a call's times are written. */
export function zoneOf({ session }: Call, sent: string | null | undefined): string {
  // An empty or absent zone passes and falls back to that of the company; a value that is sent
  // must be an offset.
  if (sent && !isOffset(sent)) throw badRequest('{{fields}} has a value that can not be stored.', ['timeZone'])
  return sent || session.company.timeZone
}

/** The clocks of the sheets that a condition names, in the order of time. */
export async function readSheetClocks({ db }: Call, where: Sql, zone: string): Promise<RawClock[]> {
  const clocks = await db.rows<RawClock>(sql`
    select clock_no, clock_id, clock_date, clock_time from thp_rawtimesheet join thp_timesheet on time_id = clock_id
    where ${where} order by clock_date, clock_time`)
  // The stored date and time are read as UTC first and only then written in the wanted zone.
  return clocks.map((clock) => ({ ...clock, dateTime: minuteAt(zone, instantOf(clock)) }))
}

/** When a clock was made, in milliseconds since 1970. */
export const instantOf = ({ clock_date, clock_time }: RawClock): number => Date.parse(`${clock_date}T${clock_time}Z`)

/**
 * Answers one entry for each check field, under its picture column. Without bytes the falsy value
 * itself is passed on, so the key is present even where there is no picture.
 */
async function readThumbnails(call: Call, sheet: Sheet, asBase64: boolean): Promise<Row> {
  const pictures = checkFields.map(async (field) => {
    const { picture } = columnsOf[field]
    const bytes = await readThumbnailBytes(call, sheet[picture] as string | null)
    return [picture, bytes && (asBase64 ? bytes.toString('base64') : { data: [...bytes] })]
  })
  return Object.fromEntries(await Promise.all(pictures))
}
