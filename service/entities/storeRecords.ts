import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row } from '../core/call.ts'
import { displayOf } from '../database/schema.ts'
import { name, names, sql } from '../database/sql.ts'
import { allOf, isLive } from './conditions.ts'
import { insert } from './save.ts'

/**
 * Records by entity. Where a column refers to another record, a text names that record by its code and a list of texts names several.
 * In one list either all records have numbers of their own or none has.
 */
export type Records = Readonly<Record<string, readonly Row[]>>

/** Stores records of several entities. All are sent at once; a record waits only for those that it names, which stand before it or are stored already. */
export async function storeRecords(call: Call, parts: readonly Records[]): Promise<void> {
  const sent = new Map<string, Promise<Row>>()
  const labelOf = (table: Table, value: unknown) => `${table.entity}.${typeof value === 'number' ? keyOf(table) : codeOf(table)} ${String(value)}`

  const findKey = async (table: Table, value: unknown) => {
    const label = labelOf(table, value)
    if (!sent.has(label)) {
      if (typeof value === 'number') return value
      sent.set(label, find(call, table, value))
    }
    return (await sent.get(label)!)[keyOf(table)]
  }
  const resolve = async (to: string | undefined, value: unknown) => {
    if (!to || value === null) return value
    const table = tableOf(to)!
    return Array.isArray(value) ? (await Promise.all(value.map((one) => findKey(table, one)))).join(',') : findKey(table, value)
  }
  const store = async (table: Table, row: Row) => {
    const values = Object.entries(row).map(async ([field, value]) => [field, await resolve(table.columns[field]?.to, value)])
    return insert(call, table, Object.fromEntries(await Promise.all(values)))
  }

  const lists = parts.flatMap((records) => Object.entries(records).map(([entity, rows]) => ({ table: tableOf(entity)!, rows })))
  await Promise.all(
    lists.flatMap(({ table, rows }) =>
      rows.map((row) => {
        const stored = store(table, row)
        for (const field of [keyOf(table), codeOf(table)]) if (field in row) sent.set(labelOf(table, row[field]), stored)
        return stored
      }),
    ),
  )
  for (const { table, rows } of lists) await continueNumbers(call, table, rows)
}

/** The column by which references know a record. */
const keyOf = (table: Table): string => table.key.at(-1)!

/** The column by which people know a record. */
const codeOf = (table: Table): string => displayOf(table)[0]!

async function find(call: Call, table: Table, code: unknown): Promise<Row> {
  const found = await call.db.row(
    sql`select ${names(table.key)} from ${name(table.table)} where ${allOf([sql`${name(codeOf(table))} = ${code}`, ...isLive(table)])}`,
  )
  if (!found) throw new Error(`There is no ${table.entity} ${String(code)}.`)
  return found
}

/** Numbers given by hand move the automatic ones on. */
async function continueNumbers(call: Call, table: Table, rows: readonly Row[]) {
  const serial = Object.keys(table.columns).find((field) => table.columns[field]!.type === 'serial')
  if (!serial || !rows.some((row) => serial in row)) return
  await call.db.run(sql`select setval(pg_get_serial_sequence(${table.table}, ${serial}), (select max(${name(serial)}) from ${name(table.table)}))`)
}
