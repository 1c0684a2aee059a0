/*
 * Stores sheets in one statement: a sheet whose employee and date already have an undeleted row
 * replaces it, others are inserted. Callers must pass whole sheets, as a column left out becomes
 * null, and no employee's day twice, as Postgres refuses to update one row twice in a statement.
 */
import { timeSheet } from '../../../../common/dictionary/people/timeSheet.ts'
import type { Call } from '../../../core/call.ts'
import { fixed, join, name, names, Slot, sql } from '../../../database/sql.ts'
import type { Sheet } from './sheetRecords.ts'

/** Stores whole time sheets, new or changed, and gives each its `time_id`. */
export async function writeSheets({ db, session, updatesSince }: Call, sheets: readonly Sheet[]): Promise<void> {
  if (!sheets.length) return
  const stamps = { time_sys_last_mod_date: new Date(), time_sys_last_mod_user: session.userNo, time_sys_delete_flag: 0 }
  // The later spread wins: with `updatesSince` a sheet keeps stamps of its own, otherwise fresh
  // ones replace them.
  const rows = JSON.stringify(sheets.map((sheet) => (updatesSince ? { ...stamps, ...sheet } : { ...sheet, ...stamps })))
  const stored = await db.rows<Sheet>(upsert(rows))
  const ids = new Map(stored.map((sheet) => [keyOf(sheet), sheet.time_id]))
  // Matched by employee and date, not by place, and written into the caller's objects.
  for (const sheet of sheets) sheet.time_id = ids.get(keyOf(sheet))
}

const keyOf = ({ time_empid, time_checkdate }: Sheet) => `${time_empid} ${time_checkdate}`

const columns = Object.keys(timeSheet.columns).filter((column) => column !== 'time_id')
const upsert = fixed(
  'write sheets',
  sql`insert into thp_timesheet (${names(columns)})
    select ${names(columns)} from json_populate_recordset(null::thp_timesheet, ${new Slot(0)}::json)
    on conflict (time_empid, time_checkdate) where time_sys_delete_flag = 0
    do update set ${join(columns.map((column) => sql`${name(column)} = excluded.${name(column)}`))}
    returning time_id, time_empid, time_checkdate`,
)
