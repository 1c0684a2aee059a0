import type { Row } from '../core/call.ts'
import { join, name, sql } from '../database/sql.ts'
import type { TestService } from './openTestService.ts'

/** Every row of a company's tables as its JSON text, by table. */
export type Snapshot = ReadonlyMap<string, readonly string[]>

/** Reads all that a company's database holds at one moment. */
export async function snapshotOf({ service }: TestService, company = 'Kestrova Trading'): Promise<Snapshot> {
  const [listed] = await service.database.rows<{ schema: string }>(
    sql`select schema from kestrova.companies where name = ${company}`,
  )
  return service.database.transaction(listed!.schema, async (db) => {
    const tables = await db.rows<{ relname: string }>(sql`
      select relname from pg_class where relnamespace = to_regnamespace(${listed!.schema}) and relkind = 'r' order by 1`)
    const rows = await db.rows<{ table: string; rows: string | null }>(
      join(
        tables.map(
          ({ relname }) =>
            sql`select ${relname}::text as table, string_agg(to_json(one)::text, chr(10)) as rows from ${name(relname)} one`,
        ),
        ' union all ',
      ),
    )
    return new Map(rows.map((one) => [one.table, one.rows?.split('\n') ?? []]))
  })
}

/** Who stored a row and when: the only thing that a save which changes nothing may change. */
const isStamp = (column: string) => /_sys_(add|last_mod)_(date|user)$/.test(column)

/**
 * What differs between two snapshots, a line each: "bill_header: hd_customer 3 → 4", "bill_detail: + {…}". Times, users
 * and the tables that a test names are left out, as are the rows and columns that it leaves out.
 */
export function differencesOf(
  before: Snapshot,
  after: Snapshot,
  { without = [], isLeftOut = () => false, isRowLeftOut = () => false }: Leaving = {},
): string[] {
  const found: string[] = []
  for (const [table, rows] of after) {
    if (without.includes(table)) continue
    const print = (text: string) => {
      const row: Row = JSON.parse(text)
      const kept = Object.entries(row).filter(([column]) => !isStamp(column) && !isLeftOut(table, column))
      return isRowLeftOut(table, row) ? [] : JSON.stringify(kept)
    }
    // Few rows differ at all, and only they are read.
    const [lost, added] = compare(before.get(table) ?? [], rows)
    const [gone, come] = compare(lost.flatMap(print), added.flatMap(print))
    // A changed row is told by its changed columns only.
    for (const text of come) {
      const values: [string, unknown][] = JSON.parse(text)
      const near = gone.map((one) => ({ one, changed: changesOf(JSON.parse(one), values) }))
      const nearest = near.sort((a, b) => a.changed.length - b.changed.length)[0]
      if (nearest && nearest.changed.length <= values.length / 3) {
        gone.splice(gone.indexOf(nearest.one), 1)
        found.push(`${table}: ${nearest.changed.join(', ')}`)
      } else found.push(`${table}: + ${JSON.stringify(Object.fromEntries(values))}`)
    }
    for (const text of gone) found.push(`${table}: - ${JSON.stringify(Object.fromEntries(JSON.parse(text)))}`)
  }
  return found
}

interface Leaving {
  /** Tables that may differ, such as the log. */
  without?: readonly string[]
  isLeftOut?: (table: string, column: string) => boolean
  isRowLeftOut?: (table: string, row: Row) => boolean
}

/** The texts that only the one list has, and those that only the other has, each as often as it has more of them. */
function compare(one: readonly string[], other: readonly string[]): [string[], string[]] {
  const counts = new Map<string, number>()
  for (const text of one) counts.set(text, (counts.get(text) ?? 0) - 1)
  for (const text of other) counts.set(text, (counts.get(text) ?? 0) + 1)
  const texts = [...counts]
  return [
    texts.flatMap(([text, count]) => Array.from({ length: Math.max(-count, 0) }, () => text)),
    texts.flatMap(([text, count]) => Array.from({ length: Math.max(count, 0) }, () => text)),
  ]
}

const changesOf = (before: [string, unknown][], after: [string, unknown][]): string[] =>
  after.flatMap(([column, value], index) => {
    const old = before[index]?.[1]
    return JSON.stringify(old) === JSON.stringify(value)
      ? []
      : [`${column} ${JSON.stringify(old)} → ${JSON.stringify(value)}`]
  })
