import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { badRequest, notFound } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { briefOf, displayOf, orderOf } from '../database/schema.ts'
import { join, name, names, raw, type Sql, sql } from '../database/sql.ts'
import { allOf, hasWords, isLive, parse, searchConditions, whereConditions } from './conditions.ts'
import { countRows } from './countRows.ts'
import { addDisplays, displayTexts } from './displays.ts'
import { canPick, canRead, demand } from './rights.ts'
import { ruleOf } from './rules.ts'

/** Columns that may leave the service. */
export const openColumns = (table: Table): string[] =>
  Object.keys(table.columns).filter((field) => table.columns[field]!.type !== 'secret')

/** One record by its keys; 404 when there is none. */
export async function getRow(call: Call, table: Table, keys: Row): Promise<Row> {
  demand(canRead(call.session, table))
  const record = await findRow(call.db, table, keys, ownedBy(call, table))
  if (!record) throw notFound()
  await addDisplays(call.db, table, [record], true)
  await ruleOf(table.entity).answer?.(call, record)
  return record
}

/** One live record by its keys, as the wire shows it. */
export async function findRow(db: Db, table: Table, keys: Row, conditions: Sql[] = []): Promise<Row | undefined> {
  const record = await db.row(
    sql`select ${names(openColumns(table))} from ${name(table.table)} where ${allOf([...isKey(table, keys), ...isLive(table), ...conditions])}`,
  )
  return record && toWire(table, record)
}

/** Conditions that name one record. */
export const isKey = (table: Table, keys: Row): Sql[] =>
  table.key.map((field) => sql`${name(field)} = ${parse(table, field, keys[field] ?? '')}`)

/** A page of a listing with the number of all rows found. Without `limit` it holds them all. */
export async function search(call: Call, table: Table, fields: Row): Promise<{ data: { rows: Row[]; count: number } }> {
  demand(canRead(call.session, table))
  return searchAmong(call, table, fields, ownedBy(call, table))
}

/** The same among rows that the caller has chosen, for calls with rights of their own. */
export async function searchAmong(
  call: Call,
  table: Table,
  fields: Row,
  conditions: readonly Sql[],
): Promise<{ data: { rows: Row[]; count: number } }> {
  const where = allOf([...isLive(table), ...searchConditions(table, fields), ...conditions])
  const limit = wholeNumber(fields.limit, 'limit')
  const offset = wholeNumber(fields.offset, 'offset') ?? 0
  // A list does without its pictures; a record that is asked for by its key comes whole.
  const columns = openColumns(table).filter(
    (field) => table.columns[field]!.type !== 'picture' || table.key.some((key) => fields[key]),
  )
  const rows = await readRows(
    call.db,
    table,
    sql`select ${names(columns)} from ${name(table.table)} where ${where} ${orderBy(table, fields)} offset ${offset}`,
    limit,
  )
  // The last page tells the count by itself.
  const isWhole = (limit === undefined || rows.length < limit) && (rows.length > 0 || offset === 0)
  const count = isWhole ? offset + rows.length : await countRows(call, table, where)
  await addDisplays(call.db, table, rows)
  return { data: { rows, count } }
}

/** All matching rows with the fields asked for; references as the text that stands for them. */
export async function exportRows(call: Call, table: Table, fields: Row): Promise<{ data: Row[] }> {
  demand(canRead(call.session, table))
  const attributes = listOf(fields.attributes)
  const unknown = attributes.filter((field) => !openColumns(table).includes(field))
  if (unknown.length) throw badRequest(`Unknown field ${unknown[0]}.`, unknown)
  const columns = attributes.length ? attributes : openColumns(table)
  const where = allOf([...isLive(table), ...searchConditions(table, fields), ...ownedBy(call, table)])
  const rows = await readRows(
    call.db,
    table,
    sql`select ${names(columns)} from ${name(table.table)} where ${where} ${orderBy(table, fields)}`,
  )
  const texts = await displayTexts(call.db, table, rows)
  return { data: rows.map((row) => ({ ...row, ...texts(row) })) }
}

/** What one answer can carry without exhausting the service's memory for all others. */
const mostRows = 200_000

/** Rows of a list, all of them without a limit. */
async function readRows(db: Db, table: Table, query: Sql, limit = mostRows + 1): Promise<Row[]> {
  const rows = await db.rows(sql`${query} limit ${limit}`)
  if (rows.length > mostRows) throw badRequest('Too many records were found. Please narrow your search.')
  return rows.map((row) => toWire(table, row, true))
}

export interface OptionsRequest {
  limit?: unknown
  where?: unknown
  orderColumn?: unknown
  orderDirection?: unknown
  attributes?: unknown
  group?: unknown
  join?: unknown
  search?: unknown
  pk?: unknown
  [field: string]: unknown
}

/** Rows to pick from: the chosen ones first, whatever the conditions say, then those that match the typed text. */
export async function getOptions(call: Call, table: Table, request: OptionsRequest): Promise<{ data: Row[] }> {
  demand(canPick(call.session, table))
  const allowed = canRead(call.session, table) ? () => true : (field: string) => isForPicking(table, field)
  const asked = [...listOf(request.attributes), ...listOf(request.group)]
  const unknown = [...asked, ...listOf(request.orderColumn)].filter(
    (field) => !openColumns(table).includes(field) || !allowed(field),
  )
  if (unknown.length) throw badRequest(`Unknown field ${unknown[0]}.`, unknown)
  const group = listOf(request.group)
  const columns = group.length
    ? group
    : [...new Set([...table.key, ...displayOf(table), ...(asked.length ? asked : openColumns(table).filter(allowed))])]
  const typed = [
    request.search,
    ...Object.keys(request)
      .filter((field) => field in table.columns)
      .map((field) => request[field]),
  ].find((text) => typeof text === 'string' && text.trim()) as string | undefined
  const where = allOf([
    ...isLive(table),
    ...whereConditions(table, request.where, allowed),
    ...(typed ? [hasWords(table, typed.trim())] : []),
    ...ownedBy(call, table),
  ])
  const limit = wholeNumber(request.limit, 'limit')
  const select = sql`select ${group.length ? raw('distinct') : raw('')} ${names(columns)} from ${name(table.table)}`
  const order =
    group.length && !group.includes(String(request.orderColumn))
      ? sql`order by ${names(group)}`
      : orderBy(table, request)
  const rows = await call.db.rows(
    sql`${select} where ${where} ${order} ${limit === undefined ? raw('') : sql`limit ${limit}`}`,
  )
  const chosen = listOf(request.pk).filter(Boolean)
  if (!chosen.length || group.length) return { data: rows.map((row) => toWire(table, row)) }
  const key = table.key.at(-1)!
  const isChosen = sql`${name(key)} in (${join(chosen.map((value) => sql`${parse(table, key, value)}`))})`
  const kept = await call.db.rows(sql`${select} where ${allOf([isChosen, ...ownedBy(call, table)])}`)
  const rest = rows.filter((row) => !kept.some((one) => one[key] === row[key]))
  return {
    data: [...kept, ...rest].slice(0, Math.max(limit ?? Infinity, kept.length)).map((row) => toWire(table, row)),
  }
}

/**
 * Who only picks from a table sees what names its records and what they are sorted into by the listing, nobody's
 * religion or salary.
 */
function isForPicking(table: Table, field: string): boolean {
  const type = table.columns[field]?.type ?? ''
  return (
    [...table.key, ...displayOf(table), orderOf(table)].includes(field) ||
    type === 'flag' ||
    (['reference', 'choice', 'word'].includes(type) && Boolean(table.list?.includes(field)))
  )
}

/** Rows of tables that everyone keeps for himself. */
export const ownedBy = (call: Call, table: Table): Sql[] =>
  table.writers === 'own' && table.owner ? [sql`${name(table.owner)} = ${call.session.userNo}`] : []

function orderBy(table: Table, fields: Row): Sql {
  const column = typeof fields.orderColumn === 'string' && fields.orderColumn ? fields.orderColumn : orderOf(table)
  if (!openColumns(table).includes(column)) throw badRequest(`Unknown field ${column}.`, ['orderColumn'])
  const asked = typeof fields.orderDirection === 'string' ? fields.orderDirection.toUpperCase() : ''
  const direction = asked || (table.descending && !fields.orderColumn ? 'DESC' : 'ASC')
  if (!['ASC', 'DESC'].includes(direction)) throw badRequest('The direction is ASC or DESC.', ['orderDirection'])
  const way = raw(direction === 'DESC' ? 'desc' : 'asc')
  return sql`order by ${join([sortText(table, column), ...table.key.filter((key) => key !== column).map(name)].map((field) => sql`${field} ${way}`))}`
}

/** References are sorted by the text that stands for them. */
function sortText(table: Table, column: string): Sql {
  const { type, to } = table.columns[column]!
  const other = type === 'reference' ? tableOf(to!) : undefined
  const text = other && briefOf(other)
  return other && text
    ? sql`(select ${name(text)} from ${name(other.table)} other where ${raw('other')}.${name(other.key.at(-1)!)} = ${name(table.table)}.${name(column)})`
    : name(column)
}

function wholeNumber(value: unknown, field: string): number | undefined {
  if (value === undefined || value === null || value === '') return undefined
  const number = Number(value)
  if (!Number.isInteger(number) || number < 0) throw badRequest(`${field} is not a whole number.`, [field])
  return number
}

const listOf = (value: unknown): string[] =>
  Array.isArray(value)
    ? value.map(String)
    : typeof value === 'string' && value
      ? value.split(',')
      : typeof value === 'number'
        ? [String(value)]
        : []

/** Pictures travel as lists of bytes; dates in lists as midnight UTC. */
export function toWire(table: Table, record: Row, inList = false): Row {
  for (const field in record) {
    const value = record[field]
    if (value === null) continue
    if (Buffer.isBuffer(value)) record[field] = { data: [...value] }
    else if (inList && table.columns[field]?.type === 'date') record[field] = `${value as string}T00:00:00.000Z`
  }
  return record
}
