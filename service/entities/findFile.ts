import { tables } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { AppError, badRequest, forbidden, notFound } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import { deleteFlagOf } from '../database/schema.ts'
import { join, name, raw, type Sql, sql } from '../database/sql.ts'
import { allOf } from './conditions.ts'
import { seenBy } from './read.ts'
import { canDeleteFile, canOpen, isLeftOut, isPartEditor } from './rights.ts'

export interface StoredFile {
  path: string
  user_no: number
  extension: string
  mimeType: string
}

/** Columns that hold paths of files. */
const fileColumns = tables.flatMap((table) =>
  Object.keys(table.columns).flatMap((column) => (table.columns[column]!.type === 'file' ? [{ table, column }] : [])),
)

/** Columns that name the employee whom a record is about: what is about himself everybody may read. */
const subjects: Readonly<Record<string, string>> = {
  ApprovalRequestHeader: 'aprq_emp_request',
  Employee: 'emp_id',
  FaceRecognitionRegister: 'face_empid',
  RawTimeSheet: 'clock_empid',
  TimeSheet: 'time_empid',
  WorkSchedule: 'ws_employee',
}

/**
 * A file of the company that a record holds which the user may read, or that he has uploaded for none yet; 404 for all
 * others.
 */
export async function findFile(call: Call, path: string): Promise<StoredFile> {
  const { db, session } = call
  const file = await db.row<StoredFile>(
    sql`select path, user_no, extension, mime_type as "mimeType" from kestrova.files
      where path = ${path} and company_id = ${session.company.id}`,
  )
  if (!file) throw notFound()
  const isOwn = file.user_no === session.userNo && !(await isHeld(call, path, () => true))
  if (!isOwn && !(await isHeld(call, path, (table, column) => readableRows(call, table, column)))) throw notFound()
  return file
}

/** On which rows the user may read the files of a column; false for none. */
function readableRows(call: Call, table: Table, column: string): Sql | false {
  const { session } = call
  const subject = subjects[table.entity]
  const grounds = [
    ...(canOpen(session, table) && !isLeftOut(session, table, column) ? [allOf(seenBy(call, table))] : []),
    ...(isPartEditor(session, table, [column]) ? [raw('true')] : []),
    ...(subject ? [sql`${name(subject)} = ${session.employeeId}`] : []),
  ]
  return grounds.length > 0 && sql`(${join(grounds, ' or ')})`
}

/** Refuses a path that the writer may not read: else every reader of his record could. What stood `before` may stay. */
export async function demandReadableFiles(call: Call, table: Table, values: Row, before: Row = {}): Promise<void> {
  for (const [field, path] of Object.entries(values)) {
    if (table.columns[field]?.type !== 'file' || !path || path === before[field]) continue
    await findFile(call, path as string).catch((error: unknown) => {
      throw error instanceof AppError ? badRequest('{{fields}} names a record that does not exist.', [field]) : error
    })
  }
}

/** A file that records hold goes with the right to change all of them; any other with its uploader. */
export async function demandRemoval(call: Call, { path, user_no }: StoredFile): Promise<void> {
  const mayGo = (table: Table, column: string) => canDeleteFile(call.session, table, column)
  if (await isHeld(call, path, (table, column) => !mayGo(table, column))) throw forbidden()
  if (user_no !== call.session.userNo && !(await isHeld(call, path, mayGo))) throw forbidden()
}

/** Takes a deleted file out of all records that held it. */
export async function emptyHolders({ db }: Call, path: string): Promise<void> {
  for (const table of new Set(fileColumns.map((one) => one.table))) {
    const columns = fileColumns.flatMap((one) => (one.table === table ? [name(one.column)] : []))
    const emptied = columns.map((column) => sql`${column} = nullif(${column}, ${path})`)
    await db.run(sql`update ${name(table.table)} set ${join(emptied)} where ${path} in (${join(columns)})`)
  }
}

/**
 * Whether a record holds the file in one of the columns that are meant, or only on some of their rows. A deleted one
 * holds nothing; a plan that is only set aside has another mark.
 */
export async function isHeld(
  call: Call,
  path: string,
  isMeant: (table: Table, column: string) => Sql | boolean,
): Promise<boolean> {
  const holders = fileColumns.flatMap(({ table, column }) => {
    const rows = isMeant(table, column)
    const flag = deleteFlagOf(table)
    const where = allOf([
      sql`${name(column)} = ${path}`,
      ...(flag ? [sql`${name(flag)} is distinct from 1`] : []),
      ...(typeof rows === 'boolean' ? [] : [rows]),
    ])
    return rows ? [sql`exists (select from ${name(table.table)} where ${where})`] : []
  })
  const held = holders.length
    ? await call.db.row<{ is_held: boolean }>(sql`select ${join(holders, ' or ')} as is_held`)
    : undefined
  return Boolean(held?.is_held)
}
