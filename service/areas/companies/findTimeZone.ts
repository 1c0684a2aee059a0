import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/**
 * The time zone that a text names, by its whole name or its place alone: "asia/bangkok" and "Kuala Lumpur" are enough.
 * Nothing when the database or this service doesn't know it.
 */
export async function findTimeZone(db: Pick<Db, 'rows'>, typed: string): Promise<string | undefined> {
  const wanted = typed.trim().replace(/\s+/g, '_').toLowerCase()
  const found = await db.rows<{ name: string }>(sql`
    select name from pg_timezone_names
    where ${wanted} in (lower(name), lower(substring(name from '[^/]+$')))
    order by lower(name) = ${wanted} desc, name`)
  return found.map(({ name }) => name).find(isKnown)
}

/** The database also lists files that are no zones, such as "posix/Asia/Bangkok". */
function isKnown(timeZone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone }))
  } catch {
    return false
  }
}
