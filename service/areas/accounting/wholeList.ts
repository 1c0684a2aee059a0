import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { readAll } from '../../entities/readAll.ts'

const mostRows = 50_000

/** All rows of a list that is sent whole; 400 when they are more than a browser can take. */
export async function wholeList<Listed = Row>(db: Db, query: Sql): Promise<{ data: Listed[] }> {
  return { data: await readAll<Listed>(db, query, mostRows) }
}

/** The conditions whose search value is given, all together. */
export const whereGiven = (...searches: readonly (readonly [value: unknown, condition: Sql])[]): Sql =>
  allOf(searches.flatMap(([value, condition]) => (value === null || value === undefined ? [] : condition)))

/** A search for part of a text, in any case. */
export const holding = (column: Sql, typed: string | null | undefined) =>
  [typed, sql`strpos(lower(${column}), lower(${typed?.trim()})) > 0`] as const
