import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import type { Call, Row } from '../../core/call.ts'
import { uniqueSetsOf } from '../../database/schema.ts'
import { join, name, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { storeRecords } from '../../entities/storeRecords.ts'
import { neededRecords } from './standard/neededRecords.ts'
import { standardRecords } from './standardRecords.ts'

/** Sets of columns by which a standard record is recognised: its key where that is fixed, then its code. */
const identitiesOf = (table: Table, row: Row): string[][] =>
  [table.key, ...uniqueSetsOf(table)].map((set) => set.filter((field) => field in row)).filter((set) => set.length)

const labelOf = (entity: string, values: readonly unknown[]) => [entity, ...values].join(' ')

const standard = standardRecords.flatMap(Object.entries<readonly Row[]>).flatMap(([entity, rows]) => {
  const table = tableOf(entity)!
  return rows.map((row) => {
    const [fields] = identitiesOf(table, row)
    if (!fields) throw new Error(`A standard ${entity} has neither a fixed key nor a code.`)
    const values = fields.map((field) => row[field])
    return { table, row, label: labelOf(entity, values) }
  })
})

/** Names of all standard records, e.g. "Account 300-000". */
export const standardLabels: readonly string[] = standard.map(({ label }) => label)

/**
 * Stores the standard records that a company was not `given` yet, unless it has or had one of that key or code itself,
 * and those that the system needs and earlier versions let go.
 * Answers all that it has been given now, and why some could not be stored.
 */
export async function giveRecords(call: Call, given: readonly string[]) {
  const records = new Set(given)
  const refused: string[] = []
  /** Records that were there already: the parts of these are the company's own business. */
  const own = new Set<string>()
  for (const { table, row, label } of standard) {
    if (records.has(label) && (!isNeeded(table, row) || (await isStored(call, table, row)))) continue
    const isPartOfOwn = table.key.some((field) => own.has(labelOf(table.columns[field]!.to ?? '', [row[field]])))
    if (isPartOfOwn || (await isStored(call, table, row))) own.add(label)
    else {
      await call.db.run(sql`savepoint record`)
      const fault = await storeRecords(call, [{ [table.entity]: [row] }]).catch((error: Error) => error)
      if (fault) {
        await call.db.run(sql`rollback to record`)
        refused.push(`The standard record "${label}" could not be stored: ${fault.message}`)
        continue
      }
    }
    records.add(label)
  }
  return { records: [...records], refused }
}

const isNeeded = ({ entity }: Table, row: Row): boolean =>
  Boolean(neededRecords[entity]?.some((one) => Object.keys(one).every((field) => row[field] === one[field])))

async function isStored({ db }: Call, table: Table, row: Row): Promise<boolean> {
  const isSame = (field: string) => sql`lower(${name(field)}::text) = lower(${String(row[field])})`
  const ways = identitiesOf(table, row).map((set) => sql`(${allOf(set.map(isSame))})`)
  return Boolean(await db.row(sql`select from ${name(table.table)} where ${join(ways, ' or ')} limit 1`))
}
