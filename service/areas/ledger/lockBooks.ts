import type { Db } from '../../database/database.ts'
import { fixed, sql } from '../../database/sql.ts'

/**
 * Makes this transaction the only writer of the company's books until it ends. Every sale meets in the same accounts,
 * so whoever writes takes this before any counter or document row, and only then checks what depends on the books.
 */
export const lockBooks = (db: Db): Promise<unknown> => db.run(lock())

const lock = fixed('lock books', sql`select pg_advisory_xact_lock(hashtext(current_schema()), 1)`)
