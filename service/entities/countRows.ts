import type { Table } from '../../common/dictionary/table.ts'
import type { Call } from '../core/call.ts'
import { type Sql, sql } from '../database/sql.ts'
import { sourceOf } from './sourceOf.ts'

/** From this many rows on a total may be ten seconds old. */
const large = 100_000
const known = new Map<string, { count: number; at: number }>()

/** Number of rows that match; large totals are remembered for a moment, so that paging stays quick. */
export async function countRows(call: Call, table: Table, where: Sql): Promise<number> {
  const query = sql`select count(*) as count from ${sourceOf(table)} where ${where}`
  const { text, values } = query.toQuery()
  const key = JSON.stringify([call.session.company.schema, text, values])
  const remembered = known.get(key)
  if (remembered && Date.now() - remembered.at < 10_000) return remembered.count
  const { count } = (await call.db.row<{ count: number }>(query))!
  known.delete(key)
  if (count > large) known.set(key, { count, at: Date.now() })
  if (known.size > 500) known.delete(known.keys().next().value!)
  return count
}

/** The same for a log, of which nobody reads all: counting stops 200 rows after those that were `read`. */
export async function countAhead(
  { db }: Call,
  table: Table,
  where: Sql,
  read: number,
): Promise<{ count: number; hasMore: boolean }> {
  const most = read + 200
  const { count } = (await db.row<{ count: number }>(
    sql`select count(*) as count from (select from ${sourceOf(table)} where ${where} limit ${most + 1}) ahead`,
  ))!
  return { count: Math.min(count, most), hasMore: count > most }
}
