import type { Told } from '../../common/actions/replies.ts'
import { tableOf } from '../../common/dictionary/dictionary.ts'
import { isAudited } from '../../common/dictionary/system/auditHeaderOf.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { AppError, badRequest, duplicate, notFound } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import { columnTypes } from '../database/columnTypes.ts'
import { deleteFlagOf } from '../database/schema.ts'
import { assign, join, name, names, raw, sql } from '../database/sql.ts'
import { refusedColumns } from '../database/updateSchema.ts'
import { auditModified, auditRecords } from './audit.ts'
import { checkDateOrder, checkFigures, unstorable } from './checkValues.ts'
import { allOf, isLive, parse } from './conditions.ts'
import { isOwnPicture } from './isOwnPicture.ts'
import { dropGivenUp } from './dropFile.ts'
import { demandUnused, isKept } from './demandUnused.ts'
import { emptyDeleted } from './emptyDeleted.ts'
import { findRow, isKey, openColumns, ownedBy, toWire } from './read.ts'
import { isRecord } from './readInput.ts'
import { canRead, canSet, canWrite, demand, isLeftOut, isPartEditor, withoutLeftOut } from './rights.ts'
import { ruleOf } from './rules.ts'
import { readColumns } from './sourceOf.ts'
import { demandReadableFiles } from './findFile.ts'

/** Stores a new record for a user: right, allowed columns, defaults, checks, write, follow-up. */
export const create = async (call: Call, table: Table, record: Row): Promise<Row> =>
  (await createAll(call, table, [record]))[0]!

/** Stores many new records for a user, each as `create` does, with no more statements than for one. */
export async function createAll(call: Call, table: Table, records: readonly Row[]): Promise<Row[]> {
  demand(canWrite(call.session, table))
  const rows = records.map((record) => editable(call, table, record, true))
  for (const values of rows) {
    if (table.owner && table.writers === 'own') values[table.owner] = call.session.userNo
    await demandReadableFiles(call, table, values)
  }
  return (await insertAll(call, table, rows)).map((stored) => withoutLeftOut(call.session, table, stored))
}

/** Stores a new record with values that the service itself vouches for. */
export const insert = async (call: Call, table: Table, given: Row): Promise<Row> =>
  (await insertAll(call, table, [given]))[0]!

/** Stores many records at once, each as `insert` does, with no more statements than for one. */
export async function insertAll(call: Call, table: Table, given: readonly Row[]): Promise<Row[]> {
  if (!given.length) return []
  await ruleOf(table.entity).lock?.(call)
  const rows = given.map((row): Row => ({ ...defaultsOf(table), ...row }))
  for (const values of rows) {
    for (const field of closedFields(call, table)) values[field] = 0
    await ruleOf(table.entity).prepare?.(call, values)
    checkRequired(table, values)
    checkDateOrder(table, values)
  }
  await checkReferences(call, table, rows)
  for (const values of rows) stamp(call, table, values, true)
  // Keys that people choose, such as an employee's day, are free again once the record is deleted.
  const flag = deleteFlagOf(table)
  if (flag && table.key.every((key) => table.columns[key]!.type !== 'serial')) {
    const keys = join(
      rows.map((values) => sql`(${allOf(isKey(table, values))})`),
      ' or ',
    )
    await call.db.run(sql`delete from ${name(table.table)} where (${keys}) and ${name(flag)} = 1`)
  }
  const fields = [...new Set(rows.flatMap((values) => Object.keys(values)))]
  const lines = rows.map(
    (values) => sql`(${join(fields.map((field) => (field in values ? sql`${values[field]}` : raw('default'))))})`,
  )
  const stored = await call.db
    .rows(
      sql`insert into ${name(table.table)} (${names(fields)}) values ${join(lines)}
        returning ${names(openColumns(table))}`,
    )
    .catch(refuse(table))
  if (isAudited(table)) await auditRecords(call, table, 'Insert', stored)
  await ruleOf(table.entity).followNew?.(call, stored)
  const records: Row[] = []
  for (const row of stored) records.push(await finish(call, table, row))
  return records
}

/** Changes the fields sent; the key comes from the address and never changes. */
export async function update(call: Call, table: Table, keys: Row, record: Row): Promise<Row> {
  const values = editable(call, table, record, false)
  const { session } = call
  const fields = Object.keys(values)
  const isEditor = canWrite(session, table, fields)
  demand(isEditor || (await isOwnPicture(call, table, keys, values)))
  if (fields.some((field) => values[field] && table.columns[field]!.type === 'file'))
    await demandReadableFiles(call, table, values, await findRow(call.db, table, keys))
  const changed = await change(call, table, keys, values, record.seen)
  // Whoever may change a single field need not be one who may read the others.
  return canRead(session, table) || (isEditor && !isPartEditor(session, table, fields))
    ? withoutLeftOut(session, table, changed)
    : values
}

/**
 * Changes a record with values that the service itself vouches for. `seen` holds the lists of choices as the sender has
 * read them.
 */
export async function change(call: Call, table: Table, keys: Row, given: Row, seen?: unknown): Promise<Row> {
  const values = { ...given }
  await ruleOf(table.entity).lock?.(call, values)
  const lists = isRecord(seen) ? Object.keys(seen).filter((field) => isList(table, field) && field in values) : []
  // Of two who change it at once, the second waits here and then reads what the first has stored.
  if (lists.length || ruleOf(table.entity).isHeld)
    await call.db.run(sql`select from ${name(table.table)} where ${allOf(isKey(table, keys))} for no key update`)
  const before = await findRow(call.db, table, keys, ownedBy(call, table))
  if (!before) throw notFound()
  for (const field of lists) values[field] = mergeChoices(before[field], (seen as Row)[field], values[field])
  for (const field of closedFields(call, table)) {
    demand(!(field in values) || Number(values[field]) === Number(before[field]))
    delete values[field]
  }
  await ruleOf(table.entity).prepare?.(call, values, before)
  checkRequired(table, { ...before, ...values })
  checkDateOrder(table, values, before)
  // A record that another one has named for long may have been deleted since; that one can still be saved.
  await checkReferences(call, table, [values], { before })
  stamp(call, table, values, false)
  const fields = Object.keys(values)
  if (!fields.length) return before
  const stored = await call.db
    .row(
      sql`update ${name(table.table)} set ${assign(values)}
        where ${allOf([...isKey(table, keys), ...isLive(table)])} returning ${readColumns(table, openColumns(table))}`,
    )
    .catch(refuse(table))
  // Somebody has deleted it in this moment.
  if (!stored) throw notFound()
  await dropGivenUp(call, table, before, stored)
  if (isAudited(table)) await auditModified(call, table, fields, before, toWire(table, stored))
  return finish(call, table, stored, before)
}

/** Marks a record deleted, or removes it where the table has no mark. */
export async function remove(call: Call, table: Table, keys: Row): Promise<{ notice?: readonly Told[] }> {
  demand(canWrite(call.session, table))
  await ruleOf(table.entity).lock?.(call)
  await ruleOf(table.entity).lockDeletion?.(call)
  const before = await findRow(call.db, table, keys, ownedBy(call, table))
  if (!before) throw notFound()
  if (isKept(table)) await demandUnused(call, table, before)
  const flag = deleteFlagOf(table)
  const where = allOf([...isKey(table, keys), ...isLive(table)])
  if (flag) {
    const values: Row = { [flag]: 1 }
    stamp(call, table, values, false)
    await call.db.run(sql`update ${name(table.table)} set ${assign(values)} where ${where}`)
  } else await call.db.run(sql`delete from ${name(table.table)} where ${where}`)
  if (isAudited(table)) await auditRecords(call, table, 'Delete', [before])
  const told = await ruleOf(table.entity).follow?.(call, undefined, before)
  await dropGivenUp(call, table, before)
  await emptyDeleted(call, table, allOf(isKey(table, keys)))
  return noticeOf(told)
}

const noticeOf = (told: readonly Told[] | void) => (told?.length ? { notice: told } : {})

async function finish(call: Call, table: Table, stored: Row, before?: Row): Promise<Row> {
  const rule = ruleOf(table.entity)
  const record = toWire(table, stored)
  const told = before || !rule.followNew ? await rule.follow?.(call, record, before) : undefined
  await rule.answer?.(call, record)
  return Object.assign(record, noticeOf(told))
}

/** The fields that a client may set, as the columns store them. Unknown names are passed over. */
export function editable({ service, session }: Call, table: Table, record: Row, isNew: boolean): Row {
  const wrong: string[] = []
  const values: Row = {}
  for (const [field, value] of Object.entries(record)) {
    const column = table.columns[field]
    if (isLeftOut(session, table, field)) continue
    const isFixed = !isNew && table.key.includes(field) && field !== table.counter
    if (!column || column.readOnly || column.type === 'serial' || isFixed) continue
    // Only those that stand in the form; all others have calls of their own.
    if (column.type === 'secret' && !Object.values(table.groups ?? {}).some((group) => group.includes(field))) continue
    // What a form leaves empty, and the 0 of an untouched reference, mean "nothing".
    const isEmpty =
      value === null ||
      value === undefined ||
      (typeof value === 'string' && !value.trim()) ||
      ((column.type === 'reference' || column.type === 'choice') &&
        Number(value) === 0 &&
        !column.choices?.some(([known]) => known === 0))
    // A form never shows a stored secret, so an empty one keeps it.
    if (isEmpty && !isNew && (column.required === 'new' || column.type === 'secret')) continue
    const parsed = isEmpty
      ? column.type === 'flag'
        ? 0
        : null
      : columnTypes[column.type].parse(value, column, session.company.timeZone)
    if (parsed === undefined) wrong.push(field)
    else
      values[field] = column.type === 'secret' && parsed !== null ? service.secretKey.encrypt(parsed as string) : parsed
  }
  if (wrong.length) throw unstorable(table, record, wrong)
  checkFigures(table, values)
  return values
}

/** Figures that others decide on. */
const closedFields = ({ session }: Call, { columns }: Table): string[] =>
  Object.keys(columns).filter((field) => columns[field]!.deciders && !canSet(session, columns[field]!))

function defaultsOf(table: Table): Row {
  return Object.fromEntries(
    Object.entries(table.columns)
      .filter(([, { initial }]) => initial !== undefined)
      .map(([field, { initial }]) => [field, initial]),
  )
}

function checkRequired(table: Table, values: Row) {
  const isMissing = (value: unknown) => value === null || value === undefined || value === ''
  const missing = Object.keys(table.columns).filter((field) => {
    const { required, type } = table.columns[field]!
    return (required || (table.key.includes(field) && type !== 'serial')) && isMissing(values[field])
  })
  if (missing.length) throw new AppError(400, 'required', 'Data can not be blank.', missing)
}

/**
 * Every record referred to must exist, unless it was named `before`; all are asked for in one query. They stay until
 * this one is stored.
 */
export async function checkReferences(
  call: Call,
  table: Table,
  rows: readonly Row[],
  { mayBeDeleted = false, before = {} }: { mayBeDeleted?: boolean; before?: Row } = {},
) {
  const references = Object.entries(table.columns).flatMap(([field, { type, to, readOnly }]) => {
    const other = type.startsWith('reference') && !readOnly ? tableOf(to!)! : undefined
    // Lists of users, roles and employees are the business of their own rules.
    if (!other || (type === 'references' && !isKept(other))) return []
    const key = other.key.at(-1)!
    const known = keysIn(before[field])
    const named = rows.flatMap((values) => keysIn(values[field])).filter((one) => !known.includes(one))
    const keys = new Set(named.map((one) => parse(other, key, one)))
    if (!keys.size) return []
    const where = allOf([sql`${name(key)} = any(${[...keys]})`, ...(mayBeDeleted ? [] : isLive(other))])
    const lock = raw(isKept(other) ? 'for key share' : '')
    const found = sql`select ${name(key)} from ${name(other.table)} where ${where} ${lock}`
    return [{ field, isFound: sql`(select count(distinct ${name(key)}) from (${found}) found) = ${keys.size}` }]
  })
  if (!references.length) return
  const found = await call.db.row<Record<string, boolean>>(
    sql`select ${join(references.map(({ field, isFound }) => sql`${isFound} as ${name(field)}`))}`,
  )
  const missing = references.filter(({ field }) => !found![field]).map(({ field }) => field)
  if (missing.length) throw badRequest('{{fields}} names a record that does not exist.', missing)
}

const isList = ({ columns }: Table, field: string) => columns[field]?.type === 'references'

/** Only what the sender has added or taken away changes: a role that somebody else took away meanwhile stays away. */
function mergeChoices(stored: unknown, seen: unknown, sent: unknown): string | null {
  const [now, read, wanted] = [keysIn(stored), keysIn(seen), keysIn(sent)]
  const kept = now.filter((key) => wanted.includes(key) || !read.includes(key))
  const added = wanted.filter((key) => !read.includes(key) && !now.includes(key))
  return [...kept, ...added].join(',') || null
}

/** The keys that a reference holds, be it one or a list. */
const keysIn = (value: unknown): string[] =>
  String((value ?? '') as string | number)
    .split(',')
    .filter(Boolean)

/** Sets who changed a record and when. */
function stamp(call: Call, table: Table, values: Row, isNew: boolean) {
  for (const moment of isNew ? ['last_mod', 'add'] : ['last_mod']) {
    const date = `${table.prefix}sys_${moment}_date`
    const user = `${table.prefix}sys_${moment}_user`
    if (date in table.columns) values[date] = new Date().toISOString()
    if (user in table.columns) values[user] = call.session.userNo
  }
}

/** Turns the database's refusal of a repeated value into the answer that forms understand. */
const refuse =
  (table: Table) =>
  (error: { code?: string; constraint?: string }): never => {
    if (error.code === '23505') throw duplicate([...refusedColumns(table, error.constraint ?? '')])
    throw error
  }
