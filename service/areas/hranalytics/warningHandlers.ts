/*
 * Lists, exports, decides and steps through face warnings, each joined to its employee and the
 * clock that raised it. The list, the export, the count and the steps share one condition built
 * from the search, and all but the count share one select, so a warning looks alike wherever it is
 * read. Deciding only sets a flag on the row, which moves the warning into or out of what a search
 * finds.
 */
import {
  endOfList,
  type ExtendedFaceWarning,
  type FaceWarning,
  type WarningRow,
  type WarningSearch,
  type warningPictures,
} from '../../../common/actions/hranalytics/faceWarnings.ts'
import { instantAt } from '../../../common/rules/wallClock.ts'
import { AppError, notFound } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { wholeNumber } from '../../entities/read.ts'
import { demandFields } from '../../entities/rights.ts'
import { readAll } from '../../entities/readAll.ts'
import { readThumbnail } from '../files/fileStore.ts'
import { among, checkPeriod, employeeTitle } from './scope.ts'

/**
 * The stored date and time are read as UTC, which gives an instant that can be compared with the
 * bounds of a day in the company's zone.
 */
const clockedAt = raw(`((clock_date + clock_time) at time zone 'UTC')`)
const warnings = raw(
  'thp_face_warning join thp_employee using (emp_id) join thp_rawtimesheet on clock_no = raw_time_id',
)
/**
 * The id breaks ties between clocks of the same instant. Steps compare the same pair, so both must
 * change together.
 */
const newestFirst = sql`order by ${clockedAt} desc, face_warning_id desc`

/**
 * A _display_ column holds what an export shows in place of the plain one. The alias
 * face_warining_sys_last_mod_date must stay spelled as in the exported fields, which look it up by
 * that name.
 */
const select = (where: Sql) => sql`select face_warning_id, emp_id, raw_time_id, face_warning_sys_delete_flag,
    ${employeeTitle} as emp_title, ${employeeTitle} as _display_emp_id,
    ${clockedAt} as raw_datetime, ${clockedAt} as _display_raw_time_id,
    face_warning_sys_last_mod_date as face_warining_sys_last_mod_date
  from ${warnings} where ${where}`

/**
 * Either end may be missing and leaves the search open there; the length is checked only when both
 * are given. The last day counts in full: minute 1440 is the midnight after it, and the comparison
 * excludes that instant.
 */
function isFound({ session }: Call, { dateFrom, dateTo, ...search }: WarningSearch): Sql {
  if (dateFrom && dateTo) checkPeriod(dateFrom, dateTo)
  const at = (date: string, minutes: number) => new Date(instantAt(session.company.timeZone, date, minutes))
  return allOf([
    sql`face_warning_sys_delete_flag = ${search.delete_flag ?? 0}`,
    ...(dateFrom ? [sql`${clockedAt} >= ${at(dateFrom, 0)}`] : []),
    ...(dateTo ? [sql`${clockedAt} < ${at(dateTo, 1440)}`] : []),
    ...among('emp_id', search.emp_id),
    ...among('emp_branchid', search.branchId),
    ...among('emp_deptid', search.departmentId),
  ])
}

const countFound = async (call: Call, search: WarningSearch) =>
  (await call.db.row<{ count: number }>(sql`select count(*) from ${warnings} where ${isFound(call, search)}`))!.count

/**
 * Reads by id alone, whatever the flag, so a warning can still be read after it was decided.
 */
async function readWarning({ db }: Call, id: number): Promise<WarningRow> {
  const warning = await db.row<WarningRow>(select(sql`face_warning_id = ${id}`))
  if (!warning) throw notFound()
  return warning
}

/**
 * An unknown id updates nothing, and the read afterwards then answers that it was not found.
 */
async function decide(call: Call, id: number, flag: number): Promise<WarningRow> {
  await call.db.run(sql`update thp_face_warning set face_warning_sys_delete_flag = ${flag},
      face_warning_sys_last_mod_date = now(), face_warning_sys_last_mod_user = ${call.session.userNo}
    where face_warning_id = ${id}`)
  return readWarning(call, id)
}

const exported = [
  'face_warning_id',
  'emp_id',
  'raw_time_id',
  'face_warining_sys_last_mod_date',
  'face_warning_sys_delete_flag',
]

export const warningHandlers: Handlers<typeof FaceWarning> = {
  async search(call, { limit, offset, ...search }) {
    // Without a limit, null lets all rows through. The count below ignores offset and limit.
    const page = sql`${select(isFound(call, search))} ${newestFirst}
      offset ${wholeNumber(offset, 'offset') ?? 0} limit ${wholeNumber(limit, 'limit') ?? null}`
    const rows = await readAll<WarningRow>(call.db, sql`select * from (${page}) page`)
    return { data: { rows, count: await countFound(call, search) } }
  },
  async export(call, { attributes, ...search }) {
    const fields = attributes?.length ? attributes : exported
    demandFields(fields, exported)
    // With the _display_ values first, emp_id comes out as the employee's title and raw_time_id as
    // the time of the clock.
    const rows = await readAll<Record<string, unknown>>(call.db, sql`${select(isFound(call, search))} ${newestFirst}`)
    return {
      data: rows.map((row) =>
        Object.fromEntries(fields.map((field) => [field, row[`_display_${field}`] ?? row[field]])),
      ),
    }
  },
  delete: (call, { face_warning_id }) => decide(call, face_warning_id, 1),
  update: (call, sent) => decide(call, sent.face_warning_id, sent.face_warning_sys_delete_flag),
}

/** Goes by the place of the current warning's clock, so that one need not be among those found any more. */
async function step(call: Call, id: number, search: WarningSearch, isOnwards: boolean): Promise<WarningRow> {
  const { raw_datetime } = await readWarning(call, id)
  // Newest come first, so onwards means older. Of ids 7 and 5 clocked at the same instant, 5
  // follows 7. Backwards the order is turned round as well, or limit 1 would give the newest of
  // all instead of the nearest.
  const beyond = sql`(${clockedAt}, face_warning_id) ${raw(isOnwards ? '<' : '>')} (${raw_datetime}, ${id})`
  const order = isOnwards ? newestFirst : sql`order by ${clockedAt}, face_warning_id`
  const warning = await call.db.row<WarningRow>(sql`${select(allOf([isFound(call, search), beyond]))} ${order} limit 1`)
  if (!warning) throw new AppError(404, 'end_of_list', endOfList, undefined, { statusText: endOfList })
  return warning
}

export const stepHandlers: Handlers<typeof ExtendedFaceWarning> = {
  getRowPrev: (call, { faceWarnId, params }) => step(call, faceWarnId, params, false),
  getRowNext: (call, { faceWarnId, params }) => step(call, faceWarnId, params, true),
}

export const pictureHandlers: Handlers<typeof warningPictures> = {
  async getTimeSheetPicture(call, { faceWarnId, rawId, params }) {
    // Both ids must belong together, or nothing is found.
    const paths = await call.db.row<{ emp_picture1: string | null; clock_pict: string | null }>(
      sql`select emp_picture1, clock_pict from ${warnings}
        where face_warning_id = ${faceWarnId} and clock_no = ${rawId}`,
    )
    if (!paths) throw notFound()
    return {
      emp_picture: await readThumbnail(call, paths.emp_picture1),
      raw_picture: await readThumbnail(call, paths.clock_pict),
      rows: await countFound(call, params),
    }
  },
}
