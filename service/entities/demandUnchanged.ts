import type { Table } from '../../common/dictionary/table.ts'
import { AppError } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import { name, sql } from '../database/sql.ts'
import { allOf } from './conditions.ts'
import { isKey } from './read.ts'

/**
 * Refuses to replace a record with all that belongs to it when somebody has saved it since the moment that the sender
 * has `seen`. It stays as it is until this transaction ends.
 */
export async function demandUnchanged({ db }: Call, table: Table, keys: Row, seen?: string | null): Promise<void> {
  const stored = await db.row<{ changed: string | null }>(sql`
    select ${name(`${table.prefix}sys_last_mod_date`)} as changed from ${name(table.table)}
    where ${allOf(isKey(table, keys))} for no key update`)
  if (seen && stored && seen !== stored.changed) throw changedMeanwhile()
}

export const changedMeanwhile = () =>
  new AppError(409, 'changed', 'Somebody else has changed this record meanwhile. Please open it again.')
