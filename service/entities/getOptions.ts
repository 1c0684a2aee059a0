import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row } from '../core/call.ts'
import { codesOf, displayOf } from '../database/schema.ts'
import { join, name, names, raw, type Sql, sql } from '../database/sql.ts'
import { allOf, hasWords, isLive, listOf, parse, whereConditions } from './conditions.ts'
import { joinConditions, offeredTo } from './joinConditions.ts'
import { orderBy, toWire, wholeNumber } from './read.ts'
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

/** Rows that a user may pick from, with the fields that he may see. */
export function getOptions(
  call: Call,
  table: Table,
  request: OptionsRequest,
  among: readonly Sql[] = [],
): Promise<{ data: Row[] }> {
  demand(canPick(call.session, table))
  return findOptions(call, table, request, visibleFields(call.session, table), [...offeredTo(call, table), ...among])
}

/**
 * The chosen rows first, whatever the request's conditions say, then those that match the typed text. The row whose
 * code or barcode was typed is always among them. No row outside the conditions of `seen` is answered, and no field
 * beside the `allowed` ones.
 */
export async function findOptions(
  call: Call,
  table: Table,
  request: OptionsRequest,
  allowed: readonly string[],
  seen: readonly Sql[] = [],
): Promise<{ data: Row[] }> {
  const group = listOf(request.group)
  const asked = listOf(request.attributes)
  demandFields([...asked, ...group, ...listOf(request.orderColumn)], allowed)
  const codes = codesOf(table)
  const columns = new Set([...table.key, ...displayOf(table), ...codes, ...group, ...(asked.length ? asked : allowed)])
  const typed = readTyped(table, request)
  const offered = [
    ...isLive(table),
    ...whereConditions(table, request.where, (field) => allowed.includes(field)),
    ...joinConditions(call, table, request.join),
    ...seen,
  ]
  const limit = wholeNumber(request.limit, 'limit')
  const read = (conditions: Sql[], by: string[] = [], most?: number) =>
    call.db.rows(sql`select ${names([...columns])} from ${oneOfEach(table, by, allOf(conditions))}
      ${orderBy(table, request)} ${most === undefined ? raw('') : sql`limit ${most}`}`)

  const found = await read([...offered, ...(typed ? [hasWords(table, typed, allowed)] : [])], group, limit)
  const isCode = codes.map((code) => sql`lower(${name(code)}) = lower(${typed})`)
  const isCut = typed && codes.length && !group.length && found.length === limit
  const exact = isCut ? await read([...offered, sql`(${join(isCode, ' or ')})`], [], limit) : []
  const key = table.key.at(-1)!
  const chosen = listOf(request.pk).flatMap((value) => (value ? [sql`${parse(table, key, value)}`] : []))
  const kept = chosen.length ? await read([sql`${name(key)} in (${join(chosen)})`, ...seen]) : []
  const first = [...kept, ...exact.filter((row) => !kept.some((one) => one[key] === row[key]))]
  const rest = found.filter((row) => !first.some((one) => one[key] === row[key]))
  return {
    data: [...first, ...rest].slice(0, Math.max(limit ?? Infinity, first.length)).map((row) => toWire(table, row)),
  }
}

/** The typed text comes as `search`, or under the name of a column. */
function readTyped(table: Table, request: OptionsRequest): string | undefined {
  const fields = ['search', ...Object.keys(request).filter((field) => field in table.columns)]
  return fields.map((field) => (typeof request[field] === 'string' ? request[field].trim() : '')).find(Boolean)
}

/** The rows that fit; of those that share the values of `group` only the first. */
const oneOfEach = ({ table, key }: Table, group: readonly string[], where: Sql): Sql =>
  !group.length || key.every((field) => group.includes(field))
    ? sql`${name(table)} where ${where}`
    : sql`(select distinct on (${names(group)}) * from ${name(table)} where ${where}
        order by ${names([...group, ...key])}) ${name(table)}`
