import type { Plan } from '../../rules/plan.ts'
import type { CheckField, HoursField, RestField } from '../../rules/sheetPairs.ts'
import { action, type } from '../action.ts'

/** A time of a sheet that was not clocked: as the service sends it, and as a card shows it and sends it back. */
export const [unclocked, noRecord] = ['0000-00-00 00:00:00', 'No record']

export interface RawClock {
  clock_no: number
  /** Its time sheet. */
  clock_id: number
  /** Date and time in UTC. */
  clock_date: string
  clock_time: string
  /** "YYYY-MM-DD HH:mm" in the caller's zone. */
  dateTime: string
}

/** Times are ISO texts. Each picture field, such as `time_picture_in`, holds a thumbnail or null. */
export interface WaitingSheet
  extends Record<CheckField, string>,
    Record<RestField, string | null>,
    Record<HoursField, number | null> {
  time_id: number
  time_checkdate: string
  /** Stands for its times and paid hours as they are stored; a decision that names others is refused. */
  time_version: string
  /** Whether its employee has clocked a rest about that time. */
  clocks_rests: boolean
  RawTimeSheets: RawClock[]
  [picture: `time_${string}picture_${string}`]: { data: number[] } | string | null
}

export interface WaitingEmployee {
  emp_id: number
  emp_code: string
  emp_firstname: string
  emp_lastname: string | null
  emp_workpattern_day: number | null
  emp_workpattern_day2: number | null
  TimeSheets: WaitingSheet[]
  /** The plan of each sheet, in the sheet's place. */
  WorkSchedules: (Plan | null)[]
}

/** The last sheet of a page. */
export interface BoardPlace {
  afterDate: string
  afterId: number
}

/** The board's screen. */
export const boardRoute = '/Approval/Transaction/TimeAttendanceApproval'
const routes = [boardRoute]

/** `timeZone` is the device's offset, e.g. "+07:00"; without it the company's zone holds. */
export const ExtendedTimeAttendance = {
  /**
   * The oldest 100 sheets that wait for the user; `next` leads to those after them. With `asBase64` the thumbnails come
   * as texts, a third as long as lists of bytes.
   */
  getTimeAttendance: action({
    method: 'PUT',
    path: '/api/TimeAttendance/GetTimeAttendance',
    isRead: true,
    right: { routes },
    input: { timeZone: 'text?', afterDate: 'date?', afterId: 'integer?', asBase64: 'flag?' },
    reply: type<{ data: WaitingEmployee[]; companyZone: string; next?: BoardPlace }>(),
  }),
  /** The clocks of a sheet's day, with those of the day before and with those of the day after. */
  getTimeAttendanceById: action({
    method: 'PUT',
    path: '/api/TimeAttendance/TimeAttendance/GetById',
    isRead: true,
    right: { routes },
    input: { time_id: 'integer', timeZone: 'text?' },
    reply: type<{ data: { prevDateData: RawClock[]; nextDateData: RawClock[] } }>(),
  }),
  /** Settles a sheet, as "approve" or "deny". Of the card only the times and the rounded hours count. */
  approvalTimeAttendance: action({
    method: 'PUT',
    path: '/api/TimeAttendance/ApprovalTimeAttendance',
    right: { routes, write: true },
    input: { type: 'text', data: 'record', timeZone: 'text?' },
    reply: type<{ data: boolean }>(),
  }),
}

export const ExtendedRawTimeSheet = {
  /**
   * Moves clocks to the sheets that `clock_id` names. They keep their instants. With its `time_version` a sheet that has
   * changed since is refused, and the answer has the one that it has now.
   */
  bulkUpdate: action({
    method: 'PUT',
    path: '/api/BulkUpdate/RawTimeSheet/',
    list: true,
    listBody: 'clocks',
    right: { routes, write: true },
    input: { clocks: [{ clock_no: 'integer', clock_id: 'integer', time_version: 'text?' }] },
    reply: type<{ clock_no: number; clock_id: number; time_version: string }[]>(),
  }),
}
