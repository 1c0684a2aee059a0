import { badRequest } from '../core/appError.ts'
import type { Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { type Sql, sql } from '../database/sql.ts'

/** What one answer can carry without exhausting the service's memory for all others. */
export const mostRows = 200_000

/** All rows of a query; 400 where they are more than one answer may carry. */
export async function readAll<Found = Row>(db: Db, query: Sql, most = mostRows): Promise<Found[]> {
  return demandFew(await db.rows<Found>(sql`${query} limit ${most + 1}`), most)
}

/** The same check for rows that were read otherwise. */
export function demandFew<Found extends { length: number }>(rows: Found, most = mostRows): Found {
  if (rows.length > most) throw badRequest('Too many records were found. Please narrow your search.')
  return rows
}
