import type { Table } from '../../common/dictionary/table.ts'
import { latinDigits, makeAlike, spaceCode } from '../../common/rules/makeAlike.ts'
import type { Call, Row } from '../core/call.ts'
import { calledOf, codesOf, displayOf } from '../database/schema.ts'
import { join, name, names, raw, type Sql, sql } from '../database/sql.ts'
import { allOf, hasWords, isLive, listOf, parse, whereConditions } from './conditions.ts'
import { joinConditions, offeredTo } from './joinConditions.ts'
import { orderBy, toWire, wholeNumber } from './read.ts'
import { readAll } from './readAll.ts'
import { sourceOf } from './sourceOf.ts'
import { canPick, demand, demandFields, visibleFields } from './rights.ts'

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

export interface Options {
  data: Row[]
  /** The typed text is the code of something that isn't offered, such as a product that is no longer sold. */
  isClosed?: true
}

/** Rows that a user may pick from, with the fields that he may see. */
export function getOptions(
  call: Call,
  table: Table,
  request: OptionsRequest,
  among: readonly Sql[] = [],
): Promise<Options> {
  demand(canPick(call.session, table))
  return findOptions(call, table, request, visibleFields(call.session, table), [...offeredTo(call, table), ...among])
}

/**
 * The chosen rows first, whatever the request's conditions say, then those that match the typed text: the one whose code
 * or barcode it is, those that are called so, those whose names begin with it, and others. No row outside the conditions
 * of `seen` is answered, and no field beside the `allowed` ones.
 */
export async function findOptions(
  call: Call,
  table: Table,
  request: OptionsRequest,
  allowed: readonly string[],
  seen: readonly Sql[] = [],
): Promise<Options> {
  const group = listOf(request.group)
  const asked = listOf(request.attributes)
  demandFields([...asked, ...group, ...listOf(request.orderColumn)], allowed)
  const codes = codesOf(table)
  const columns = new Set([...table.key, ...displayOf(table), ...codes, ...group, ...(asked.length ? asked : allowed)])
  const typed = readTyped(table, request)
  const existing = [...isLive(table), ...seen]
  const wanted = [
    ...whereConditions(table, request.where, (field) => allowed.includes(field)),
    ...joinConditions(call, table, request.join),
  ]
  const offered = [...existing, ...wanted]
  const limit = wholeNumber(request.limit, 'limit')
  const read = (conditions: Sql[], by: string[] = [], order = orderBy(table, request)) =>
    sql`select ${names([...columns])} from ${oneOfEach(table, by, allOf(conditions))} ${order}`
  // Programs ask for whole tables so, and one of a million lines would end the service for all.
  const readFirst = (query: Sql) =>
    limit === undefined ? readAll(call.db, query) : call.db.rows(sql`${query} limit ${limit}`)

  const key = table.key.at(-1)!
  const chosen = listOf(request.pk).flatMap((value) => (value ? [sql`${parse(table, key, value)}`] : []))
  const kept = chosen.length ? await call.db.rows(read([sql`${name(key)} in (${join(chosen)})`, ...seen])) : []
  const isTyped = typed ? [hasWords(table, typed, allowed)] : []
  const best = typed && isWhole(table, group) ? bestOf(table, typed, allowed) : []
  const isCode = typed && wanted.length ? isCodeOf(table, allowed, typed) : []
  const [closed, ...found] = await Promise.all([
    isCode.length
      ? call.db.rows(sql`select 1 from ${sourceOf(table)}
          where ${allOf([...existing, ...isCode])} and (${allOf(wanted)}) is not true limit 1`)
      : [],
    ...best.map(({ where, order }) => readFirst(read([...offered, where], [], order))),
    readFirst(read([...offered, ...isTyped], group)),
  ])
  const rows = new Map([...kept, ...found.flat()].map((row) => [rowKey(table, row), row]))
  // However many are chosen, the best stays among them.
  const most = Math.max(limit ?? Infinity, kept.length + 1)
  const data = [...rows.values()].slice(0, most).map((row) => toWire(table, row))
  return { data, ...(closed.length && { isClosed: true }) }
}

/**
 * What a typed text names best: first by a code, which may stand before the name, then by one with blanks for its hyphens
 * or the other way round, then by the beginning of a name. To sort all rows that hold a common word would take long, so
 * each is looked up by an index of its own.
 */
function bestOf(table: Table, typed: string, allowed: readonly string[]): { where: Sql; order?: Sql }[] {
  const spaced = spaceCode(typed)
  const isCode = (...texts: string[]) => isCodeOf(table, allowed, ...texts).map((where) => ({ where }))
  const [code] = typed.split(/\s*:\s*|\s+-\s+/)
  const called = calledOf(table)
  return [
    ...isCode(typed, code!),
    ...(spaced.includes(' ') ? isCode(spaced, spaced.replaceAll(' ', '-')) : []),
    ...(called
      ? [{ where: sql`${raw(called)} ^@ lower(${typed})`, order: sql`order by ${raw(called)}, ${names(table.key)}` }]
      : []),
  ]
}

/** Whether one of these texts is a row's code; none of them is where the table has no codes. */
function isCodeOf(table: Table, allowed: readonly string[], ...texts: string[]): Sql[] {
  const forms = join(texts.map((text) => sql`lower(${latinDigits(text)})`))
  const cases = codesOf(table).map((field) => sql`lower(${name(field)}) in (${forms})`)
  return cases.length ? [sql`(${join(cases, ' or ')}) and ${hasWords(table, spaceCode(texts[0]!), allowed)}`] : []
}

const rowKey = ({ key }: Table, row: Row) => JSON.stringify(key.map((field) => row[field]))

/** The typed text comes as `search`, or under the name of a column. */
function readTyped(table: Table, request: OptionsRequest): string | undefined {
  const fields = ['search', ...Object.keys(request).filter((field) => field in table.columns)]
  return fields
    .map((field) => (typeof request[field] === 'string' ? makeAlike(request[field]).trim() : ''))
    .find(Boolean)
}

/** Whether every row is a group of its own. */
const isWhole = ({ key }: Table, group: readonly string[]) =>
  !group.length || key.every((field) => group.includes(field))

/** The rows that fit; of those that share the values of `group` only the first. */
const oneOfEach = (table: Table, group: readonly string[], where: Sql): Sql =>
  isWhole(table, group)
    ? sql`${sourceOf(table)} where ${where}`
    : sql`(select distinct on (${names(group)}) * from ${sourceOf(table)} where ${where}
        order by ${names([...group, ...table.key])}) ${name(table.table)}`
