import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row } from '../core/call.ts'
import { displayOf } from '../database/schema.ts'
import { name, sql } from '../database/sql.ts'
import { allOf, isLive } from './conditions.ts'
import { insertAll } from './save.ts'

/**
 * Records by entity. Where a column refers to another record, a text names that record by its code and a list of texts
 * names several.
 * In one list either all records have numbers of their own or none has.
 */
export type Records = Readonly<Record<string, readonly Row[]>>

/** Records that go out in one statement; their values stay far below what one can take. */
const most = 400

/** Stores records of several entities in the order given. */
export async function storeRecords(call: Call, parts: readonly Records[]): Promise<void> {
  /** Keys of the records named so far, by entity and code. */
  const keys = new Map<string, Promise<unknown>>()
  const keyOf = (table: Table, value: unknown) => {
    if (typeof value !== 'string') return value
    const label = `${table.entity} ${value}`
    if (!keys.has(label)) keys.set(label, findKey(call, table, value))
    return keys.get(label)!
  }
  const resolve = async (to: string | undefined, value: unknown) => {
    if (!to) return value
    const table = tableOf(to)!
    return Array.isArray(value)
      ? (await Promise.all(value.map((one) => keyOf(table, one)))).join(',')
      : keyOf(table, value)
  }
  const complete = async (table: Table, row: Row): Promise<Row> =>
    Object.fromEntries(
      await Promise.all(
        Object.entries(row).map(async ([field, value]) => [field, await resolve(table.columns[field]?.to, value)]),
      ),
    )

  for (const [entity, rows] of parts.flatMap((records) => Object.entries(records))) {
    const table = tableOf(entity)!
    for (const batch of inBatches(table, rows))
      await insertAll(call, table, await Promise.all(batch.map((row) => complete(table, row))))
    await continueNumbers(call, table, rows)
  }
}

/** A record that names another of the same list waits for it. */
function inBatches(table: Table, rows: readonly Row[]): Row[][] {
  const own = Object.keys(table.columns).filter((field) => table.columns[field]!.to === table.entity)
  const [code] = displayOf(table)
  const batches: Row[][] = []
  let codes = new Set<unknown>()
  for (const row of rows) {
    if (!batches.length || batches.at(-1)!.length === most || own.some((field) => codes.has(row[field]))) {
      batches.push([])
      codes = new Set()
    }
    batches.at(-1)!.push(row)
    codes.add(row[code!])
  }
  return batches
}

async function findKey(call: Call, table: Table, code: string): Promise<unknown> {
  const conditions = [sql`${name(displayOf(table)[0]!)} = ${code}`, ...isLive(table)]
  const found = await call.db.row<{ key: unknown }>(
    sql`select ${name(table.key.at(-1)!)} as key from ${name(table.table)} where ${allOf(conditions)}`,
  )
  if (!found) throw new Error(`There is no ${table.entity} ${code}.`)
  return found.key
}

/** Numbers given by hand move the automatic ones on. */
async function continueNumbers(call: Call, table: Table, rows: readonly Row[]) {
  const serial = Object.keys(table.columns).find((field) => table.columns[field]!.type === 'serial')
  if (!serial || !rows.some((row) => serial in row)) return
  await call.db.run(sql`
    select setval(pg_get_serial_sequence(${table.table}, ${serial}), max(${name(serial)})) from ${name(table.table)}`)
}
