import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Column, Table } from '../../common/dictionary/table.ts'
import { nameRecord } from '../../common/rules/nameRecord.ts'
import type { Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { briefOf, displayOf } from '../database/schema.ts'
import { name, names, sql } from '../database/sql.ts'
import { hasNamesake } from './namesakes.ts'

/**
 * Adds `_display_<field>` to rows: the text shown instead of a key or a coded value. In forms it is the one that select
 * lists show.
 */
export async function addDisplays(
  db: Db,
  table: Table,
  rows: Row[],
  isForm = false,
  found?: KnownNames,
): Promise<void> {
  const texts = await displayTexts(db, table, rows, isForm, found)
  for (const row of rows) addTexts(row, texts(row))
}

/** Adds texts that stand for fields of a row. */
export function addTexts(row: Row, texts: Readonly<Record<string, string>>): void {
  for (const [field, text] of Object.entries(texts)) row[`_display_${field}`] = text
}

/** The names of records that were looked up, by entity and key. */
export type KnownNames = Map<string, Map<number, string | undefined>>

/**
 * Finds the texts of all referenced records with one query for each entity; answers what stands for a row's coded
 * values. `found` keeps what is found for further rows.
 */
export async function displayTexts(
  db: Db,
  table: Table,
  rows: readonly Row[],
  isForm = false,
  found: KnownNames = new Map(),
): Promise<(row: Row) => Record<string, string>> {
  const fields = Object.keys(rows[0] ?? {}).filter((field) => table.columns[field])
  const references = fields.filter((field) => table.columns[field]!.to)
  const wanted = new Map<string, Set<number>>()
  for (const field of references)
    for (const row of rows) {
      const entity = entityIn(table.columns[field]!, row)
      const keys = wanted.get(entity) ?? new Set()
      for (const key of keysIn(row[field])) keys.add(key)
      wanted.set(entity, keys)
    }
  await Promise.all(
    [...wanted].map(async ([entity, keys]) => {
      const known = found.get(entity) ?? new Map<number, string | undefined>()
      found.set(entity, known)
      const unknown = [...keys].filter((key) => !known.has(key))
      const names = await namesOf(db, entity, unknown, isForm)
      for (const key of unknown) known.set(key, names.get(key))
    }),
  )
  const coded = fields.filter((field) => table.columns[field]!.choices)
  return (row) => {
    const texts: Record<string, string> = {}
    for (const field of references) {
      const names = found.get(entityIn(table.columns[field]!, row))
      const known = keysIn(row[field]).flatMap((key) => names?.get(key) ?? [])
      if (known.length) texts[field] = known.join(', ')
    }
    for (const field of coded) {
      const choice = table.columns[field]!.choices!.find(([value]) => value === row[field])
      if (choice) texts[field] = choice[1]
    }
    return texts
  }
}

/** What a row names in a reference: a party is a debtor or a creditor by its side. */
export const entityIn = ({ to, side }: Column, row: Row): string => (side && parties[row[side] as string]) || to!

const parties: Readonly<Record<string, string>> = { AR: 'Debtor', AP: 'Creditor' }

const keysIn = (value: unknown): number[] =>
  typeof value === 'number' ? [value] : typeof value === 'string' && value ? value.split(',').map(Number) : []

/** In listings the code stands only before a name that several bear. */
async function namesOf(db: Db, entity: string, keys: number[], isForm: boolean): Promise<Map<number, string>> {
  const table = tableOf(entity)
  const brief = table ? briefOf(table) : []
  if (!table || !brief.length || !keys.length) return new Map()
  const whole = displayOf(table)
  const key = table.key.at(-1)!
  const isShort = !isForm && !brief.includes(whole[0]!)
  const rows = await db.rows(
    sql`select ${names([...new Set([key, ...whole, ...brief])])}, ${isShort ? hasNamesake(table) : sql`false`} as has_namesake
      from ${name(table.table)} where ${name(key)} = any(${keys})`,
  )
  return new Map(rows.map((row) => [row[key] as number, nameRecord(row, isForm || row.has_namesake ? whole : brief)]))
}
