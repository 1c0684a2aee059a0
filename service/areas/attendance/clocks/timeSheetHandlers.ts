import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import type { ClockResult, ExtendedTimeSheet } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { AppError, notFound } from '../../../core/appError.ts'
import type { Call, Handlers, Row } from '../../../core/call.ts'
import { columnTypes } from '../../../database/columnTypes.ts'
import { sql } from '../../../database/sql.ts'
import { demand } from '../../../entities/rights.ts'
import { keepFile } from '../../files/fileStore.ts'
import { lockEmployees } from '../schedules/storedPlans.ts'
import { givePicture } from './givePicture.ts'
import { readClocks } from './readClocks.ts'
import { columnsOf } from './sheetRecords.ts'
import { type FiledClock, storeClocks } from './storeClocks.ts'

export const timeSheetHandlers: Handlers<typeof ExtendedTimeSheet> = {
  async create(call, { clocktimes, type }) {
    const records = clocktimes.map(({ data }) => Object(data) as Row)
    const clocks = await readClocks(call, type, records)
    if (typeof clocks === 'string') return { status: 400, msg: clocks }
    const usable = clocks.filter((clock) => clock !== undefined)
    const stored = await storeClocks(call, usable)
    const filed = new Map(usable.map((clock, place) => [clock, stored[place]!]))
    const results: ClockResult[] = []
    for (const [place, { emp_code, photo_content }] of records.entries()) {
      const clock = clocks[place]
      const one = clock && filed.get(clock)
      if (one && photo_content) await keepQueuedPhoto(call, one, photo_content)
      results.push(one ? resultOf(one, emp_code) : { data: { emp_code, empExist: 0 } })
    }
    return { clocktimes: results }
  },

  async setRawTimeSheetPicture(call, { clock_no, picture }) {
    const { db, session } = call
    const clock = await db.row<{ clock_empid: number; clock_pict: string | null }>(
      sql`select clock_empid, clock_pict from thp_rawtimesheet where clock_no = ${clock_no}`,
    )
    if (!clock) throw notFound()
    demand(clock.clock_empid === session.employeeId || session.rights.get(clockRoutes.station) === 'full')
    const file = await db.row(sql`select from kestrova.files where path = ${picture}
      and company_id = ${session.company.id} and user_no = ${session.userNo} and mime_type like 'image/%'`)
    demand(file !== undefined)
    await lockEmployees(call, [clock.clock_empid])
    if (clock.clock_pict !== picture && !(await givePicture(call, clock_no, picture)))
      throw new AppError(409, 'has_picture', 'This clock has its picture already.')
    return { result: true }
  },
}

/** A photo that can't be read doesn't cost its clock. */
async function keepQueuedPhoto(call: Call, { clock }: FiledClock, photo: unknown) {
  const bytes = columnTypes.picture.parse(photo, { type: 'picture' }) as Buffer | undefined
  if (!bytes || clock.clock_pict) return
  try {
    clock.clock_pict = await keepFile(call, 'photo.jpg', bytes)
    await givePicture(call, clock.clock_no, clock.clock_pict)
  } catch (error) {
    if (!(error instanceof AppError)) throw error
  }
}

function resultOf({ clock, clocks, sheet }: FiledClock, emp_code: unknown): ClockResult {
  const instant = new Date(clock.at).toISOString()
  const filled = checkFields.find((field) => sheet[field] === instant)
  return {
    data: {
      emp_code,
      empExist: 1,
      datetime: instant.slice(0, 19).replace('T', ' '),
      clock_no: clock.clock_no,
      time_id: sheet.time_id,
      photo_column_saved: filled ? columnsOf[filled].picture : '',
    },
    rawTimeSheetsData: [clock, ...clocks.filter((other) => other !== clock).toReversed()].map(({ clock_empid, at }) => {
      const text = new Date(at).toISOString()
      return { clock_empid, clock_date: text.slice(0, 10), clock_time: text.slice(11, 19) }
    }),
  }
}
