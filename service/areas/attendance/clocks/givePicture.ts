import { EventEmitter } from 'node:events'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import type { Call, Company } from '../../../core/call.ts'
import { join, name, sql } from '../../../database/sql.ts'
import { columnsOf } from './sheetRecords.ts'

/** Tells of each photo that is stored and has yet to be compared with the registered face. */
export const photoArrivals = new EventEmitter<{ arrived: [Company] }>()

/**
 * The one way in which a clock gets its photo; the times that it fills show the photo too. False when it has one
 * already. The caller holds its employee's lock.
 */
export async function givePicture({ db, session }: Call, clockNo: number, path: string): Promise<boolean> {
  const clock = await db.row<{ clock_id: number; at: string }>(sql`update thp_rawtimesheet
    set clock_pict = ${path}, clock_full_pict = ${path}, clock_face_due = 1
    where clock_no = ${clockNo} and clock_pict is null
    returning clock_id, (clock_date + clock_time) at time zone 'UTC' as at`)
  if (!clock) return false
  const pictures = checkFields.map((field) => {
    const picture = name(columnsOf[field].picture)
    return sql`${picture} = case when ${name(field)} = ${clock.at} then ${path} else ${picture} end`
  })
  await db.run(sql`update thp_timesheet set ${join(pictures)} where time_id = ${clock.clock_id}`)
  db.afterCommit(() => photoArrivals.emit('arrived', session.company))
  return true
}
