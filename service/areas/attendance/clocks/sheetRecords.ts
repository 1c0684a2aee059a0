import { type CheckField, checkFields } from '../../../../common/rules/sheetPairs.ts'
import type { Row } from '../../../core/call.ts'
import type { Clock } from './fillShift.ts'

/** A raw clock as filing reads it. One that is moved fills nothing, unless a time of a sheet stands in its place. */
export interface StoredClock extends Clock {
  clock_no: number
  clock_empid: number
  /** Its time sheet; none before it is filed. */
  clock_id: number | null
  clock_is_moved: number
  clock_pict: string | null
  clock_location: string | null
  clock_latitude: number | null
  clock_longitude: number | null
}

/** What becomes of a sheet; it is null while it waits. */
export const decisions = { approved: 1, denied: 2 } as const
export type Decision = (typeof decisions)[keyof typeof decisions]

/** A row of the time sheets; its times are ISO texts. */
export interface Sheet extends Row, Partial<Record<CheckField, string | null>> {
  time_id?: number
  time_empid: number
  time_checkdate: string
  time_approval_status?: number | null
  time_set_after?: number | null
}

/** The columns that go with a time: its picture, its place, who set it by hand, and the clock that it stands for. */
export const columnsOf = Object.fromEntries(
  checkFields.map((field) => [
    field,
    {
      picture: field.replace(/check(in|out)/, 'picture_$1'),
      place: `${field}_loc_addr`,
      setBy: `${field}_last_mod_by`,
      clock: `${field}_clock`,
    },
  ]),
) as Record<CheckField, { picture: string; place: string; setBy: string; clock: string }>
