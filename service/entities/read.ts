import type { SearchReply } from '../../common/actions/replies.ts'
import { photo } from '../../common/dictionary/columns.ts'
import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { malformed, notFound } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { briefOf, orderOf } from '../database/schema.ts'
import { join, name, names, raw, type Sql, sql } from '../database/sql.ts'
import { allOf, isLive, listOf, parse, searchConditions } from './conditions.ts'
import { countAhead, countRows } from './countRows.ts'
import { addDisplays, addTexts, displayTexts, type KnownNames } from './displays.ts'
import { quickSearch } from './quickSearch.ts'
import { portion, readLong } from './readLong.ts'
import {
  canList,
  canListAll,
  canOpen,
  demand,
  demandFields,
  holdsListing,
  isConfined,
  listedTo,
  withoutLeftOut,
} from './rights.ts'
import { ruleOf } from './rules.ts'
import { sourceOf } from './sourceOf.ts'

/** Columns that may leave the service. */
export const openColumns = (table: Table): string[] =>
  Object.keys(table.columns).filter((field) => table.columns[field]!.type !== 'secret')

/** One record by its keys, of which who may only list it gets what the listing shows; 404 when there is none. */
export async function getRow(call: Call, table: Table, keys: Row): Promise<Row> {
  const { session, db } = call
  demand(canOpen(session, table) || canList(session, table))
  const whole = canOpen(session, table) && (await findRow(db, table, keys, seenBy(call, table)))
  if (whole) {
    await addDisplays(db, table, [whole], true)
    addTold(call, table, [whole])
    await ruleOf(table.entity).answer?.(call, whole)
    return withoutLeftOut(session, table, whole)
  }
  const listed = canList(session, table) && (await findRow(db, listedTo(session, table), keys, listedBy(call, table)))
  if (!listed) throw notFound()
  await addDisplays(db, table, [listed], true)
  addTold(call, table, [listed])
  return listed
}

/** One live record by its keys, as the wire shows it. */
export async function findRow(db: Db, table: Table, keys: Row, conditions: Sql[] = []): Promise<Row | undefined> {
  const record = await db.row(
    sql`select ${names(openColumns(table))} from ${sourceOf(table)}
      where ${allOf([...isKey(table, keys), ...isLive(table), ...conditions])}`,
  )
  return record && toWire(table, record)
}

/** Conditions that name one record. */
export const isKey = (table: Table, keys: Row): Sql[] =>
  table.key
    .filter((field) => field !== table.counter)
    .map((field) => sql`${name(field)} = ${parse(table, field, keys[field] ?? '')}`)

/** A page of a listing with the number of all rows found. Without `limit` it holds them all. */
export async function search(
  call: Call,
  table: Table,
  fields: Row,
  finish?: Finish,
  among: readonly Sql[] = [],
): Promise<SearchReply> {
  demand(canList(call.session, table))
  return searchAmong(call, listedTo(call.session, table), fields, [...listedBy(call, table), ...among], finish)
}

/** Adds to a found row what only one call answers. */
type Finish = (row: Row) => void

/** The same among rows that the caller has chosen, for calls with rights of their own. */
export async function searchAmong(
  call: Call,
  table: Table,
  fields: Row,
  conditions: readonly Sql[],
  finish?: Finish,
): Promise<SearchReply> {
  const where = allOf([
    ...isLive(table),
    ...searchConditions(call, table, fields),
    ...(await quickSearch(call, table, fields.q)),
    ...conditions,
  ])
  const limit = wholeNumber(fields.limit, 'limit')
  const offset = wholeNumber(fields.offset, 'offset') ?? 0
  // A list does without its pictures; a record that is asked for by its key comes whole.
  const columns = openColumns(table).filter(
    (field) =>
      (table.columns[field]!.type !== 'picture' && table.columns[field] !== photo) ||
      table.key.some((key) => fields[key]),
  )
  const known: KnownNames = new Map()
  const rows = await readRows(
    call,
    table,
    sql`select ${names(columns)} from ${sourceOf(table)} where ${where} ${orderBy(table, fields)} offset ${offset}`,
    async (found) => {
      await addDisplays(call.db, table, found, false, known)
      addTold(call, table, found)
      if (finish) found.forEach(finish)
      return found
    },
    limit,
  )
  // The last page tells the count by itself.
  const isWhole = (limit === undefined || rows.length < limit) && (rows.length > 0 || offset === 0)
  if (isWhole) return { data: { rows, count: offset + rows.length } }
  if (table.isLog) return { data: { rows, ...(await countAhead(call, table, where, offset + rows.length)) } }
  return { data: { rows, count: await countRows(call, table, where) } }
}

/** All matching rows with the fields asked for; references as the text that stands for them. */
export async function exportRows(call: Call, table: Table, fields: Row): Promise<{ data: Row[] }> {
  demand(canList(call.session, table))
  const among = holdsListing(call.session, table) ? [] : shownBy(call, table)
  return exportAmong(call, listedTo(call.session, table), fields, among)
}

/** The same among rows that the caller has chosen, as `searchAmong` lists them. */
export async function exportAmong(
  call: Call,
  table: Table,
  fields: Row,
  conditions: readonly Sql[],
): Promise<{ data: Row[] }> {
  const attributes = [...new Set(listOf(fields.attributes))]
  demandFields(attributes, openColumns(table))
  const columns = attributes.length ? attributes : openColumns(table)
  // They say whether a party is a debtor or a creditor.
  const sides = columns.flatMap((field) => table.columns[field]!.side ?? []).filter((side) => !columns.includes(side))
  const where = allOf([
    ...isLive(table),
    ...searchConditions(call, table, fields),
    ...(await quickSearch(call, table, fields.q)),
    ...conditions,
  ])
  const known: KnownNames = new Map()
  const data = await readRows(
    call,
    table,
    sql`select ${names([...columns, ...sides])} from ${sourceOf(table)} where ${where} ${orderBy(table, fields)}`,
    async (rows) => {
      const texts = await displayTexts(call.db, table, rows, false, known)
      const told = rows.map((row) => ({ ...row, ...texts(row), ...ruleOf(table.entity).tell?.(call, row) }))
      for (const row of told as Row[]) for (const side of sides) delete row[side]
      return told
    },
  )
  return { data }
}

/** Adds the texts that the table's rule tells in the caller's language. */
function addTold(call: Call, { entity }: Table, rows: readonly Row[]) {
  const rule = ruleOf(entity)
  for (const row of rule.tell ? rows : []) addTexts(row, rule.tell!(call, row))
}

/** Rows of a list, each portion made ready by `dress`; all of them without a limit. */
async function readRows(
  call: Call,
  table: Table,
  query: Sql,
  dress: (rows: Row[]) => Promise<Row[]>,
  limit = Infinity,
): Promise<Row[]> {
  const make = (rows: Row[]) => dress(rows.map((row) => toWire(table, row, true)))
  if (limit <= portion) return make(await call.db.rows(sql`${query} limit ${limit}`))
  // A long list is written like others, and nobody but the wire reads it.
  return (await readLong(call, query, limit, make)) as Row[]
}

/** Rows of tables that everyone keeps for himself. */
export const ownedBy = (call: Call, table: Table): Sql[] =>
  table.writers === 'own' && table.owner ? [sql`${name(table.owner)} = ${call.session.userNo}`] : []

/** Rows that a user may read of a table that is open to him. */
export function seenBy(call: Call, table: Table): Sql[] {
  const within = ruleOf(table.entity).within?.(call)
  return [...ownedBy(call, table), ...(within ? [within] : [])]
}

/** The same for its lists, which may show more. */
function shownBy(call: Call, table: Table): Sql[] {
  const listed = ruleOf(table.entity).listedWithin?.(call)
  return listed ? [listed] : seenBy(call, table)
}

/** Rows that lists show him. Whoever plans everyone's shifts beside keeping his own people must find everyone. */
const listedBy = (call: Call, table: Table): Sql[] => (canListAll(call.session, table) ? [] : shownBy(call, table))

/** Rows that select lists name to a user. Whoever is confined gets their names alone, so he gets them all. */
export const namedTo = (call: Call, table: Table): Sql[] =>
  isConfined(call.session, table) ? [] : shownBy(call, table)

/** The order that a request asks for, else the table's own; ties go by the key. */
export function orderBy(table: Table, fields: Row): Sql {
  const column = typeof fields.orderColumn === 'string' && fields.orderColumn ? fields.orderColumn : orderOf(table)
  if (!openColumns(table).includes(column)) throw malformed(`Unknown field ${column}.`, ['orderColumn'])
  const asked = typeof fields.orderDirection === 'string' ? fields.orderDirection.toUpperCase() : ''
  const direction = asked || (table.descending && !fields.orderColumn ? 'DESC' : 'ASC')
  if (!['ASC', 'DESC'].includes(direction)) throw malformed('The direction is ASC or DESC.', ['orderDirection'])
  const way = raw(direction === 'DESC' ? 'desc' : 'asc')
  // Where none is empty, an index can be read backwards.
  const mayBeEmpty = !table.columns[column]!.required && !table.key.includes(column)
  const last = raw(fields.orderColumn && direction === 'DESC' && mayBeEmpty ? ' nulls last' : '')
  const order = table.key.filter((key) => key !== column).map((key) => sql`, ${name(key)} ${way}`)
  return sql`order by ${sortText(table, column)} ${way}${last}${join(order, '')}`
}

/** References are sorted by the text that stands for them. */
function sortText(table: Table, column: string): Sql {
  const { type, to, side } = table.columns[column]!
  const textIn = (entity: string) => {
    const other = tableOf(entity)!
    const brief = briefOf(other)
    const text = brief.length > 1 ? sql`concat_ws(' ', ${names(brief)})` : names(brief)
    return brief.length
      ? sql`(select ${text} from ${name(other.table)} other
        where ${raw('other')}.${name(other.key.at(-1)!)} = ${name(table.table)}.${name(column)})`
      : name(column)
  }
  if (type !== 'reference') return name(column)
  return side
    ? sql`case ${name(side)} when 'AR' then ${textIn('Debtor')} when 'AP' then ${textIn('Creditor')} else ${textIn(to!)} end`
    : textIn(to!)
}

/** A number of rows as a request sends it; nothing when it is left out. */
export function wholeNumber(value: unknown, field: string): number | undefined {
  if (value === undefined || value === null || value === '') return undefined
  const number = Number(value)
  if (!Number.isInteger(number) || number < 0) throw malformed(`${field} is not a whole number.`, [field])
  return number
}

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
