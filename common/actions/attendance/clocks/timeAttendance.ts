import { type DateField, dateFieldOf } from '../../../rules/readAdjustedTimes.ts'
import { type CheckField, checkFields, type RoundedField } from '../../../rules/sheetPairs.ts'
import type { DayPlan } from '../../../rules/timedShifts.ts'
import { action, type } from '../../action.ts'
import type { Noticed, SearchReply } from '../../replies.ts'
import { clockRoutes } from './clockRoutes.ts'
import type { RawClock } from './timeSheet.ts'

/** One day of an employee, with the clocks that it was made of. */
export interface TimeAttendanceAdjustment {
  raws: (RawClock & { picture: { data: number[] } | null })[]
  data: {
    TimeSheet: Record<string, unknown> &
      Record<CheckField, string | null> &
      Record<RoundedField, number | null> & { time_checkdate: string }
    WorkSchedule: DayPlan | null
  }
  /** The zone in which the plan's times stand. */
  companyZone: string
}

/** Each time of a sheet, and its date. */
const adjustedFields = Object.fromEntries(
  checkFields.flatMap((field) => [
    [field, 'time?'],
    [dateFieldOf(field), 'date?'],
  ]),
) as Record<CheckField, 'time?'> & Record<DateField, 'date?'>

export const ExtendedTimeAttendance = {
  /** A fresh station code of the session's company, as a PNG. */
  getQRImage: action({
    method: 'PUT',
    path: '/api/TimeAttendance/getQRImage',
    isRead: true,
    right: { routes: [clockRoutes.station], write: true },
    input: { loc_id: 'integer?', compName: 'text?' },
    reply: type<{ image: { data: number[] } }>(),
  }),
  /** The one sheet that `time_id` names, else a page of sheets. */
  getTimeAttendanceAdjustment: action({
    method: 'POST',
    path: '/api/TimeAttendance/Get/TimeAttendanceAdjustment',
    right: { routes: [clockRoutes.adjustment] },
    input: {
      time_id: 'integer?',
      employee: 'integer?',
      dateFrom: 'date?',
      dateTo: 'date?',
      limit: 'integer?',
      offset: 'integer?',
    },
    reply: type<SearchReply | TimeAttendanceAdjustment>(),
  }),
  /**
   * Dates and times are those of `timeZone`, such as "+07:00", else of the company. `seen` holds the times that are
   * changed as the card has read them: one that somebody else has changed since is refused.
   */
  setTimeAttendanceAdjustment: action({
    method: 'PUT',
    path: '/api/TimeAttendance/Set/TimeAttendanceAdjustment',
    right: { routes: [clockRoutes.adjustment], write: true },
    input: {
      ts: {
        time_id: 'integer',
        ...adjustedFields,
      },
      seen: 'record?',
      ws: 'any',
      timeZone: 'text?',
    },
    reply: type<{ result: true } & Noticed>(),
  }),
}
