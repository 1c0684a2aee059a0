import { createHash } from 'node:crypto'
import { tables } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { columnTypes, isText } from './columnTypes.ts'
import type { Db } from './database.ts'
import { fillSums, keepSums } from './keepSums.ts'
import { calledOf, deleteFlagOf, orderOf, searchTextOf, uniqueSetsOf, writtenOf } from './schema.ts'
import { quote, raw, sql } from './sql.ts'

/** All that the dictionary makes of a schema: when this stays the same, so do the tables. */
export const describeSchema = (): unknown => [
  tables.map(createTable),
  tables.flatMap(indexesOf),
  tables.flatMap(statisticsOf),
  tables.map(keepSums),
]

/** Makes a new company's tables with their indexes. */
export async function makeSchema(db: Db, schema: string): Promise<void> {
  await createIndexes(db, await updateTables(db, schema))
}

/**
 * Brings a company's tables to the dictionary's current state: missing ones and missing columns are added, no data is
 * dropped. Answers the indexes that they lack.
 */
export async function updateTables(db: Db, schema: string): Promise<Index[]> {
  await db.run(raw(`create schema if not exists ${quote(schema)}`))
  const relations = await db.rows<{ name: string; columns: string[]; key: string[] }>(sql`
    select relname as name,
      array(select attname::text from pg_attribute where attrelid = pg_class.oid and attnum > 0) as columns,
      array(select attname::text from pg_index, unnest(indkey) with ordinality as part (no, place), pg_attribute
        where indrelid = pg_class.oid and indisprimary and attrelid = indrelid and attnum = no order by place) as key
    from pg_class where relnamespace = ${quote(schema)}::regnamespace and relkind in ('r', 'i')`)
  const stored = new Map(relations.map(({ name, columns }) => [name, columns]))
  const counted = await db.rows<{ name: string }>(
    sql`select stxname as name from pg_statistic_ext where stxnamespace = ${quote(schema)}::regnamespace`,
  )
  const statistics = tables.flatMap(statisticsOf)
  const missing = ({ table, columns }: Table) =>
    Object.keys(columns).filter((name) => !stored.get(table)?.includes(name))
  // Sums are made anew from their rows rather than extended.
  const made = tables.filter((table) => !stored.has(table.table) || (table.sumsOf && missing(table).length))
  const keys = new Map(relations.map(({ name, key }) => [name, key.join()]))
  const indexes = tables.flatMap(indexesOf)
  const wanted = new Set(indexes.map(({ name }) => name.slice(0, 63)))
  const script = [
    ...[...stored.keys()].flatMap((name) =>
      isOurs.test(name) && !wanted.has(name) ? `drop index ${quote(name)}` : [],
    ),
    ...tables.flatMap((table) =>
      made.includes(table)
        ? [...(stored.has(table.table) ? [`drop table ${quote(table.table)}`] : []), createTable(table)]
        : [
            ...missing(table).map((name) => addColumn(table, name)),
            ...(keys.get(table.table) === table.key.join() ? [] : [changeKey(table)]),
          ],
    ),
    ...counted.flatMap(({ name }) =>
      statistics.some((one) => one.name === name) ? [] : [`drop statistics if exists ${quote(name)}`],
    ),
    // By itself the database counts a table only once many of its rows have changed.
    ...statistics.flatMap(({ name, table, on }) =>
      counted.some((one) => one.name === name)
        ? []
        : [
            `create statistics ${quote(name)} on ${on} from ${quote(table)}`,
            ...(stored.has(table) ? [`analyze ${quote(table)}`] : []),
          ],
    ),
    ...tables.flatMap(keepSums),
    ...made.flatMap(fillSums),
  ]
  await db.run(raw(script.join(';\n')))
  const isNew = ({ name, table }: Index) => !stored.has(name) || made.some((one) => one.table === table)
  return indexes.filter(isNew)
}

/**
 * Records that an older version let in twice don't keep a company from working: their index is left out. Answers why,
 * if any was.
 */
export async function createIndexes(db: Db, indexes: readonly Index[]): Promise<string[]> {
  try {
    await db.run(raw(['savepoint indexes', ...indexes.map(createIndex)].join(';\n')))
    return []
  } catch (error) {
    const { code, constraint, detail } = error as { code?: string; constraint?: string; detail?: string }
    const refused = indexes.find(({ name }) => name === constraint)
    if (code !== '23505' || !refused) throw error
    await db.run(sql`rollback to indexes`)
    const others = indexes.filter((index) => index !== refused)
    return [
      `${refused.table} holds records that should differ in ${refused.on}. ${detail} Change one of them; from the next start on repeated ones are refused.`,
      ...(await createIndexes(db, others)),
    ]
  }
}

/** The columns whose repeated values an index has refused. */
export const refusedColumns = (table: Table, constraint: string): readonly string[] =>
  uniqueSetsOf(table).find((set) => uniqueIndex(table, set).name === constraint) ?? table.key

const createTable = (table: Table): string =>
  `create table if not exists ${quote(table.table)} (${Object.keys(table.columns)
    .map((name) => defineColumn(table, name))
    .join(', ')}, primary key (${table.key.map(quote).join(', ')}))`

const changeKey = ({ table, key }: Table) =>
  `alter table ${quote(table)} drop constraint ${quote(`${table}_pkey`)}, add primary key (${key.map(quote).join(', ')})`

const addColumn = (table: Table, name: string) =>
  `alter table ${quote(table.table)} add column ${defineColumn(table, name)}`

function defineColumn(table: Table, name: string): string {
  const column = table.columns[name]!
  const { sql: type } = columnTypes[column.type]
  if (column.type === 'serial') return `${quote(name)} ${type} generated by default as identity`
  if (column.type === 'flag') return `${quote(name)} ${type} not null default ${column.initial ?? 0}`
  return `${quote(name)} ${type}${table.key.includes(name) ? ' not null' : ''}`
}

interface Index {
  /** Ends in a print of what it is on, so that another definition makes another index. */
  name: string
  table: string
  isUnique: boolean
  on: string
}

const isOurs = /_(same|order|words|names|by)(_[0-9a-f]{8})?$/

const createIndex = ({ name, table, isUnique, on }: Index) =>
  `create ${isUnique ? 'unique ' : ''}index if not exists ${quote(name)} on ${quote(table)} ${on}`

function indexesOf(table: Table): Index[] {
  const plain = [
    ...Object.keys(table.columns).flatMap((name) => (table.columns[name]!.index ? [[name]] : [])),
    ...(table.indexes ?? []),
  ]
  const words = searchTextOf(table)
  const called = calledOf(table)
  return [
    ...uniqueSetsOf(table).map((set) => uniqueIndex(table, set)),
    ...plain.map((set) => index(table, 'by', `(${set.map(quote).join(', ')})`)),
    ...(table.written ?? []).map(([party, text]) => index(table, 'by', `(${quote(party)}, ${writtenOf(quote(text))})`)),
    // A download asks which records hold its file.
    ...Object.keys(table.columns)
      .filter((name) => table.columns[name]!.type === 'file')
      .map((name) => index(table, 'by', `(${quote(name)}) where ${quote(name)} is not null`)),
    ...(table.partialIndexes ?? []).map(({ on, where = {}, nonZero }) => {
      const equal = Object.entries(where).map(
        ([name, value]) => `${quote(name)} ${value === null ? 'is' : '='} ${value}`,
      )
      const conditions = nonZero ? [...equal, `${quote(nonZero)} <> 0`] : equal
      return index(table, 'by', `(${on.map(quote).join(', ')}) where ${conditions.join(' and ')}`)
    }),
    ...(table.list
      ? [index(table, 'order', `(${[orderOf(table), ...table.key].map(quote).join(', ')})${ofLive(table)}`)]
      : []),
    ...(table.list && called
      ? [index(table, 'names', `((${called}), ${table.key.map(quote).join(', ')})${ofLive(table)}`)]
      : []),
    ...(table.list && words ? [index(table, 'words', `using gin ((${words}) gin_trgm_ops)${ofLive(table)}`)] : []),
  ]
}

/**
 * Without them the database takes every word for a common one, and looks for a rare one through all rows in their order:
 * what it learns by an index of a part of the rows, it doesn't use.
 */
function statisticsOf(table: Table): Omit<Index, 'isUnique'>[] {
  const words = searchTextOf(table)
  return table.list && words ? [index(table, 'texts', `(${words})`)] : []
}

const index = ({ table }: Table, kind: string, on: string): Index => ({
  name: `${table}_${kind}_${hash(on).slice(0, 8)}`,
  table,
  isUnique: kind === 'same',
  on,
})

/** Texts are the same whatever their case; deleted records count no longer. */
const uniqueIndex = (table: Table, set: readonly string[]): Index =>
  index(
    table,
    'same',
    `(${set.map((name) => (isText(table.columns[name]!) ? `lower(${quote(name)})` : quote(name))).join(', ')})${ofLive(table)}`,
  )

const ofLive = (table: Table) => (deleteFlagOf(table) ? ` where ${quote(deleteFlagOf(table)!)} = 0` : '')

const hash = (text: string) => createHash('sha256').update(text).digest('hex')
