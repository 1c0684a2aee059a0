import { tables } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { AppError } from '../core/appError.ts'
import type { Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { deleteFlagOf } from '../database/schema.ts'
import { fixed, join, listSlot, name, sql } from '../database/sql.ts'
import { entityIn } from './displays.ts'

const nameable = tables.filter(({ keptFor }) => keptFor)

const naming = new Map(
  tables.map((table) => [
    table,
    Object.entries(table.columns).filter(
      ([, { type, to }]) => type === 'reference' && nameable.some(({ entity }) => entity === to),
    ),
  ]),
)

/**
 * The refusal of documents that name a record which has been deleted since they were worked out. It is asked for under
 * the lock of the books, for which such a deletion waits, and thrown once the statements sent beside it are answered.
 */
export async function refuseDeleted(db: Db, ...parts: [Table, readonly object[]][]): Promise<AppError | undefined> {
  const keys = new Map(nameable.map(({ entity }) => [entity, new Set<unknown>()]))
  for (const [table, rows] of parts)
    for (const [field, column] of naming.get(table)!)
      for (const row of rows as Row[]) if (row[field]) keys.get(entityIn(column, row))!.add(row[field])
  const deleted = await db.row(findDeleted(...[...keys.values()].map((some) => [...some])))
  return deleted && deletedMeanwhile()
}

/** The same refusal for a record that is named by its code. */
export const deletedMeanwhile = () =>
  new AppError(409, 'deleted', 'A record that this document names has just been deleted.')

const findDeleted = fixed(
  'find deleted records',
  join(
    nameable.map((table, place) => {
      const [stored, key, flag] = [name(table.table), name(table.key[0]!), deleteFlagOf(table)]
      const named = listSlot(place, 'integer')
      return flag
        ? sql`select from ${stored} where ${key} = any(${named}) and ${name(flag)} = 1`
        : sql`select from unnest(${named}) named where not exists (select from ${stored} where ${key} = named)`
    }),
    ' union all ',
  ),
)
