/*
 * Finds sheets whose hours may not fit their clocks. One query brings each undecided sheet of a
 * finished day with its clocks and its plan, and `isDoubtful` then judges them in memory, without
 * a further query for each sheet.
 */
import { isDoubtful } from '../../../common/rules/isDoubtful.ts'
import { shiftFields, timeFieldsOf } from '../../../common/rules/plan.ts'
import { type CheckField, checkFields, type HoursField, pairs } from '../../../common/rules/sheetPairs.ts'
import { type DayPlan, timedShifts } from '../../../common/rules/timedShifts.ts'
import { startOfMinute } from '../../../common/rules/wallClock.ts'
import type { Call } from '../../core/call.ts'
import { names, sql } from '../../database/sql.ts'
import { readAll } from '../../entities/readAll.ts'
import { isDayOver } from '../approval/isDayOver.ts'
import { clocksRests } from '../attendance/clocks/clocksRests.ts'
import type { Scope } from './scope.ts'

interface Sheet extends Record<CheckField, string | null>, Record<HoursField, number | null> {
  time_id: number
  /**
   * Milliseconds, in order of time; an empty list when the sheet has no clocks.
   */
  clocks: number[]
  clocks_rests: boolean
  /** Null without a plan. */
  ws_date: string | null
}

/** The undecided sheets of a scope whose clocks may tell other hours than theirs. */
export async function findDoubtful(call: Call, { people, from, to }: Scope): Promise<ReadonlySet<number | undefined>> {
  const hours = pairs.flatMap(({ raw, rounded }) => [raw, rounded])
  const planned = ['ws_date', ...shiftFields.flatMap(timeFieldsOf)]
  // The plan's delete flag is tested in the join: in the `where` it would also drop the sheets
  // without a plan, whose flag is null.
  const sheets = await readAll<Sheet>(
    call.db,
    sql`select time_id, ${names([...checkFields, ...hours, ...planned])}, ${clocksRests} as clocks_rests, array(
          select extract(epoch from clock_date + clock_time)::float8 * 1000 from thp_rawtimesheet
          where clock_id = time_id order by clock_date, clock_time) as clocks
        from thp_employee join thp_timesheet on time_empid = emp_id
          left join thp_workschedule on ws_employee = emp_id and ws_date = time_checkdate and ws_sys_delete_flag = 0
        where ${people} and time_checkdate between ${from} and ${to} and time_sys_delete_flag = 0
          and time_approval_status is null and ${isDayOver(call)}`,
  )
  const doubtful = sheets.filter((sheet) => {
    // Empty fields are left out, so `times` has no entry for them. Clocks and times both pass
    // through `startOfMinute`, which makes them comparable.
    const clocked = checkFields.filter((field) => sheet[field])
    const times = Object.fromEntries(clocked.map((field) => [field, startOfMinute(sheet[field])]))
    // Without a plan its columns are still there, as nulls, so `ws_date` decides whether the row
    // counts as a plan.
    const shifts = timedShifts(sheet.ws_date ? (sheet as DayPlan) : null, call.session.company.timeZone)
    return isDoubtful(sheet.clocks.map(startOfMinute), times, sheet, shifts, sheet.clocks_rests)
  })
  return new Set(doubtful.map(({ time_id }) => time_id))
}
