/*
 * Takes moves one at a time: relinks the clock, clears what its old sheet held of it, then refiles
 * and audits. Each move ends before the next begins, so a later one sees the sheets as earlier
 * ones left them.
 */
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { badRequest } from '../../../core/appError.ts'
import type { Call } from '../../../core/call.ts'
import { join, name, sql } from '../../../database/sql.ts'
import { auditRefiled } from './auditSheet.ts'
import { refileDays } from './refileDays.ts'
import { lockSheet } from './setSheetTimes.ts'
import { columnsOf, type Sheet } from './sheetRecords.ts'

/**
 * Puts clocks on other sheets of their employee for good. They fill nothing there: who moves one sets its time by
 * hand. A decided sheet that loses one of its times is pending again.
 */
export async function moveClocks(call: Call, moves: readonly { clock_no: number; time_id: number }[]): Promise<void> {
  const { db } = call
  for (const { clock_no, time_id } of moves) {
    const { time_empid: employee, time_checkdate } = await lockSheet(db, time_id)
    // The inner join gives no row for a clock without a sheet, which is refused like one too far
    // away: a sheet of the 10th takes clock dates 8 to 12.
    const old = await db.row<Sheet & { at: string; is_near: boolean }>(sql`
      select thp_timesheet.*, (clock_date + clock_time) at time zone 'UTC' as at,
        abs(clock_date - ${time_checkdate}::date) <= 2 as is_near
      from thp_rawtimesheet join thp_timesheet on time_id = clock_id
      where clock_no = ${clock_no} and clock_empid = ${employee}`)
    if (!old?.is_near) throw badRequest('This clock can not be moved to that day.', ['clock_no'])
    if (old.time_id === time_id) continue
    await db.run(
      sql`update thp_rawtimesheet set clock_id = ${time_id}, clock_is_moved = 1 where clock_no = ${clock_no}`,
    )
    // A clock column still naming it would make fileBeside settle it on the old day again.
    const left = checkFields.map((field) => columnsOf[field].clock).filter((field) => old[field] === clock_no)
    if (left.length || checkFields.some((field) => old[field] === old.at))
      await db.run(sql`update thp_timesheet set
        ${join(['time_approval_status', ...left].map((field) => sql`${name(field)} = null`))} where time_id = ${old.time_id}`)
    // Must follow the updates, whose rows it reads. Both dates become one range, widened by three
    // days: 10 and 12 give 7 to 15.
    const refiled = await refileDays(
      call,
      [old.time_checkdate, time_checkdate].map((date) => ({ employee, date })),
    )
    await auditRefiled(call, refiled)
  }
}
