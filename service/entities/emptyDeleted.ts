import { tables } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row } from '../core/call.ts'
import { briefOf, deleteFlagOf } from '../database/schema.ts'
import { assign, name, names, type Sql, sql } from '../database/sql.ts'
import { dropGivenUp } from './dropFile.ts'

const aboutPeople = ['Employee', 'Debtor', 'Creditor', 'DeliveryAddress']

/**
 * Takes out of deleted records what they said of somebody: who asks for his data to be deleted means his address, his
 * salary and what was noted of him, and not only that no list shows them. His name stays, as in the audit log.
 */
export async function emptyDeleted({ db }: Call, table: Table, which: Sql): Promise<void> {
  if (!aboutPeople.includes(table.entity)) return
  const goes = (field: string) => {
    const { type, required, readOnly } = table.columns[field]!
    return type !== 'flag' && !required && !readOnly && ![...table.key, ...briefOf(table)].includes(field)
  }
  const gone = Object.fromEntries(
    Object.keys(table.columns)
      .filter(goes)
      .map((field) => [field, null]),
  )
  await db.run(
    sql`update ${name(table.table)} set ${assign(gone)} where ${name(deleteFlagOf(table)!)} = 1 and ${which}`,
  )
}

/** Does the same to all that older versions have only marked as deleted, and removes the files that it still held. */
export async function clearDeleted(call: Call): Promise<void> {
  for (const table of tables) {
    const flag = deleteFlagOf(table)
    const files = Object.keys(table.columns).filter((field) => table.columns[field]!.type === 'file')
    const holdsFile = files.length ? sql`num_nonnulls(${names(files)}) > 0` : sql`false`
    const left = flag
      ? await call.db.rows<Row>(sql`select * from ${name(table.table)} where ${name(flag)} = 1 and ${holdsFile}`)
      : []
    for (const record of left) await dropGivenUp(call, table, record)
    await emptyDeleted(call, table, sql`true`)
  }
}
