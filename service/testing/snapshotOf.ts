import type { Row } from '../core/call.ts'
import { join, name, sql } from '../database/sql.ts'
import type { TestService } from './openTestService.ts'

/** Every row of a company's tables as text, by table. */
export type Snapshot = ReadonlyMap<string, readonly Row[]>

/** Reads all that a company's database holds at one moment. */
export async function snapshotOf({ service }: TestService, company = 'Kestrova Trading'): Promise<Snapshot> {
  const [listed] = await service.database.rows<{ schema: string }>(
    sql`select schema from kestrova.companies where name = ${company}`,
  )
  return service.database.transaction(listed!.schema, async (db) => {
    const tables = await db.rows<{ relname: string }>(sql`
      select relname from pg_class where relnamespace = to_regnamespace(${listed!.schema}) and relkind = 'r' order by 1`)
    const rows = await db.rows<{ table: string; rows: Row[] }>(
      join(
        tables.map(
          ({ relname }) =>
            sql`select ${relname}::text as table, coalesce(json_agg(one), '[]') as rows from ${name(relname)} one`,
        ),
        ' union all ',
      ),
    )
    return new Map(rows.map((one) => [one.table, one.rows]))
  })
}

/** Who stored a row and when: the only thing that a save which changes nothing may change. */
const isStamp = (column: string) => /_sys_(add|last_mod)_(date|user)$/.test(column)

/**
 * What differs between two snapshots, a line each: "bill_header: hd_customer 3 → 4", "bill_detail: + {…}". Times, users
 * and the tables that a test names are left out, as are the columns of `isLeftOut`.
 */
export function differencesOf(
  before: Snapshot,
  after: Snapshot,
  { without = [], isLeftOut = () => false }: Leaving = {},
): string[] {
  const found: string[] = []
  for (const [table, rows] of after) {
    if (without.includes(table)) continue
    const print = (row: Row) =>
      JSON.stringify(Object.entries(row).filter(([column]) => !isStamp(column) && !isLeftOut(table, column)))
    const counts = new Map<string, number>()
    for (const row of before.get(table) ?? []) counts.set(print(row), (counts.get(print(row)) ?? 0) - 1)
    for (const row of rows) counts.set(print(row), (counts.get(print(row)) ?? 0) + 1)
    const [gone, come] = [-1, 1].map((sign) => [...counts].flatMap(([text, count]) => (count * sign > 0 ? [text] : [])))
    // A changed row is told by its changed columns only.
    for (const text of come!) {
      const values: [string, unknown][] = JSON.parse(text)
      const near = gone!.map((one) => ({ one, changed: changesOf(JSON.parse(one), values) }))
      const nearest = near.sort((a, b) => a.changed.length - b.changed.length)[0]
      if (nearest && nearest.changed.length <= values.length / 3) {
        gone!.splice(gone!.indexOf(nearest.one), 1)
        found.push(`${table}: ${nearest.changed.join(', ')}`)
      } else found.push(`${table}: + ${JSON.stringify(Object.fromEntries(values))}`)
    }
    for (const text of gone!) found.push(`${table}: - ${JSON.stringify(Object.fromEntries(JSON.parse(text)))}`)
  }
  return found
}

interface Leaving {
  /** Tables that may differ, such as the log. */
  without?: readonly string[]
  isLeftOut?: (table: string, column: string) => boolean
}

const changesOf = (before: [string, unknown][], after: [string, unknown][]): string[] =>
  after.flatMap(([column, value], index) => {
    const old = before[index]?.[1]
    return JSON.stringify(old) === JSON.stringify(value)
      ? []
      : [`${column} ${JSON.stringify(old)} → ${JSON.stringify(value)}`]
  })
