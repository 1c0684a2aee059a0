import type { Table } from '../../common/dictionary/table.ts'
import type { Call } from '../core/call.ts'
import { briefOf, deleteFlagOf } from '../database/schema.ts'
import { assign, name, type Sql, sql } from '../database/sql.ts'

const aboutPeople = ['Employee', 'Debtor', 'Creditor', 'DeliveryAddress']

/**
 * Takes out of deleted records what they said of somebody: who asks for his data to be deleted means his address, his
 * salary and what was noted of him, and not only that no list shows them. His name stays, as in the audit log. What
 * older versions have deleted stays as it is: an update takes nothing away for good.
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
