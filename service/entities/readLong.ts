import type { Call, Row } from '../core/call.ts'
import { LongList } from '../core/LongList.ts'
import { Shares } from '../database/Shares.ts'
import { name, raw, type Sql, sql } from '../database/sql.ts'
import { demandFew, mostRows } from './readAll.ts'

/** Rows that are handled at once; it takes some milliseconds. */
export const portion = 500

/** Long lists hold up the service for one portion at a time, and the companies take turns. */
const turns = new Shares(1)

let lists = 0

/**
 * The rows of a query that may find very many, each portion made ready by `dress`; 400 for more than an answer carries.
 */
export async function readLong(
  { db, session }: Call,
  query: Sql,
  limit: number,
  dress: (rows: Row[]) => Promise<Row[]>,
): Promise<Row[] | LongList> {
  const cursor = name(`list_${++lists}`)
  const fetch = () => db.rows(sql`fetch ${raw(String(portion))} from ${cursor}`)
  const [, , first] = await Promise.all([
    // It will be read to its end.
    db.run(sql`set local cursor_tuple_fraction = 1`),
    db.run(sql`declare ${cursor} no scroll cursor for ${query} limit ${Math.min(limit, mostRows + 1)}`),
    fetch(),
  ])
  const rows = await dress(first)
  if (first.length < portion) return rows
  const list = new LongList()
  await list.add(rows)
  for (let isMore = true; isMore; ) {
    const found = await fetch()
    isMore = found.length === portion
    await turns.run(async () => list.add(await dress(found)), session.company.schema)
    demandFew(list)
  }
  return list
}
