/*
 * Files incoming clocks, each perhaps with a photo, and gives a picture to a clock that is stored
 * already. Photos are checked in a first step; the second reads and stores the clocks, keeps the
 * photos and answers each record. Records, clocks and photos belong together by their place in the
 * list, so an unusable one must leave a gap and not shift the others. Both ways end in
 * givePicture.
 */
import { clockRoutes } from '../../../../common/actions/attendance/clocks/clockRoutes.ts'
import type { ClockResult, ExtendedTimeSheet } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import { AppError, notFound } from '../../../core/appError.ts'
import { Beforehand, type Call, type Handlers, type Row } from '../../../core/call.ts'
import { columnTypes } from '../../../database/columnTypes.ts'
import { sql } from '../../../database/sql.ts'
import { demand } from '../../../entities/rights.ts'
import { type CheckedFile, checkFile, keepFile } from '../../files/fileStore.ts'
import { lockEmployees } from '../schedules/storedPlans.ts'
import { givePicture } from './givePicture.ts'
import { readClocks } from './readClocks.ts'
import { columnsOf } from './sheetRecords.ts'
import { type FiledClock, storeClocks } from './storeClocks.ts'

export const timeSheetHandlers: Handlers<typeof ExtendedTimeSheet> = {
  async create(call, { clocktimes, type }) {
    // Object turns null or undefined into an empty object, so that a record without data can still
    // be read and answered in its place.
    const records = clocktimes.map(({ data }) => Object(data) as Row)
    if (!records.some(({ photo_content }) => photo_content)) return fileRecords(call, type, records)
    // The second function must work with the call that it is handed, not with the outer one.
    return new Beforehand(
      () => Promise.all(records.map(({ photo_content }) => checkPhoto(call, photo_content))),
      (later, photos: Photo[]) => fileRecords(later, type, records, photos),
    )
  },

  async setRawTimeSheetPicture(call, { clock_no, picture }) {
    const { db, session } = call
    const clock = await db.row<{ clock_empid: number; clock_pict: string | null }>(
      sql`select clock_empid, clock_pict from thp_rawtimesheet where clock_no = ${clock_no}`,
    )
    if (!clock) throw notFound()
    // Whoever is neither the clock's own employee nor has the full right to the station may not
    // set its picture.
    demand(clock.clock_empid === session.employeeId || session.rights.get(clockRoutes.station) === 'full')
    // The path comes from the request, so it counts only if this user of this company stored an
    // image there. The query selects no columns; a row that is found is an empty object.
    const file = await db.row(sql`select from kestrova.files where path = ${picture}
      and company_id = ${session.company.id} and user_no = ${session.userNo} and mime_type like 'image/%'`)
    demand(file !== undefined)
    await lockEmployees(call, [clock.clock_empid])
    // The same picture again is answered as done without a write, so a repeated request doesn't
    // end in a conflict.
    if (clock.clock_pict !== picture && !(await givePicture(call, clock_no, picture)))
      throw new AppError(409, 'has_picture', 'This clock has its picture already.')
    return { result: true }
  },
}

type Photo = CheckedFile | undefined

/** A photo that can't be read doesn't cost its clock. */
async function checkPhoto({ session }: Call, photo: unknown): Promise<Photo> {
  const bytes = photo ? (columnTypes.picture.parse(photo, { type: 'picture' }) as Buffer | undefined) : undefined
  return bytes && checkFile(session, 'photo.jpg', bytes).catch(passOver)
}

/** Files clocks, each with the photo at its place. */
async function fileRecords(call: Call, type: string, records: readonly Row[], photos: readonly Photo[] = []) {
  const clocks = await readClocks(call, type, records)
  // A text in place of the list refuses the whole request; a text within the list refuses just its
  // own record.
  if (typeof clocks === 'string') return { status: 400, msg: clocks }
  const usable = clocks.filter((clock) => typeof clock === 'object')
  const stored = await storeClocks(call, usable)
  // storeClocks answers in the order of what it was given, so places in `usable` and `stored`
  // agree, though not with places in `records`. The clock object itself therefore serves as the
  // key.
  const filed = new Map(usable.map((clock, place) => [clock, stored[place]!]))
  const results: ClockResult[] = []
  for (const [place, { emp_code }] of records.entries()) {
    const clock = clocks[place]
    const one = typeof clock === 'object' ? filed.get(clock) : undefined
    const photo = photos[place]
    // Photos are kept one after the other: two records of the same employee and second share one
    // filed clock, and the second must see the picture that the first has set.
    if (one && photo) await keepPhoto(call, one, photo)
    const refused = typeof clock === 'string' ? clock : undefined
    results.push(one ? resultOf(one, emp_code) : { data: { emp_code, empExist: 0, refused } })
  }
  return { clocktimes: results }
}

async function keepPhoto(call: Call, { clock }: FiledClock, photo: CheckedFile) {
  if (clock.clock_pict) return
  const path = await keepFile(call, photo).catch(passOver)
  if (!path) return
  // Noted on the shared clock, so that a second photo for it is not stored as well, and the answer
  // carries it.
  clock.clock_pict = path
  await givePicture(call, clock.clock_no, path)
}

/** Only a refusal is passed over. */
function passOver(error: unknown): undefined {
  // Returning nothing makes the caller go on without a photo; every other error is thrown on and
  // fails the call.
  if (!(error instanceof AppError)) throw error
}

function resultOf({ clock, clocks, sheet }: FiledClock, emp_code: unknown): ClockResult {
  // The sheet's times are ISO texts of the same form, so comparing texts finds the time that this
  // clock fills.
  const instant = new Date(clock.at).toISOString()
  // The last clock so far may still turn out to be the out, also of who is only back from his break.
  const filled =
    checkFields.find((field) => sheet[field] === instant) ?? (clocks.at(-1) === clock ? 'time_checkout' : undefined)
  // A clock that fills `time_checkin` names the column `time_picture_in`. One that fills nothing
  // and has a later clock after it gets an empty text.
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
