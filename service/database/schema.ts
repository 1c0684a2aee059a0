import type { Table } from '../../common/dictionary/table.ts'
import { thaiDigits, untold } from '../../common/rules/makeAlike.ts'
import { isText } from './columnTypes.ts'
import { quote } from './sql.ts'

/** The column that marks a deleted row, if the table has one. */
export const deleteFlagOf = (table: Table): string | undefined =>
  Object.keys(table.columns).find((name) => name.endsWith('sys_delete_flag'))

/** Column that lists are sorted by. */
export const orderOf = (table: Table): string => table.order ?? displayOf(table)[0] ?? table.key[0]!

/** Columns that name a record: its code and first name, unless the table says otherwise. */
export function displayOf(table: Table): readonly string[] {
  if (table.display) return table.display
  const all = Object.keys(table.columns)
  const code = all.find((name) => name.endsWith('_code') && table.columns[name]!.type === 'code')
  const first = all.find((name) => /_(name1|name|desc)$/.test(name))
  return [code, first].filter((name) => name !== undefined)
}

/**
 * What a record is called beside its code, in small letters and in the order of their bytes, as one SQL expression; a
 * person's names are one. A spreadsheet's stray blanks are none of it. Nothing for documents, which nobody calls by a
 * name. `alias` is what a query calls the table.
 */
export function calledOf(table: Table, alias?: string): string | undefined {
  const [first, ...more] = displayOf(table).filter((name) => table.columns[name]!.type === 'text')
  if (!first || table.writers === 'calls') return undefined
  const columnOf = (name: string) => (alias ? `${quote(alias)}.${quote(name)}` : quote(name))
  const rest = more.map((name) => ` || coalesce(' ' || ${columnOf(name)}, '')`)
  return `btrim(regexp_replace(lower(coalesce(${columnOf(first)}, '')${rest.join('')}), ' +', ' ', 'g')) collate "C"`
}

/**
 * A text that is the same however it was typed, as an SQL expression: `foldCode` says the same of one in memory.
 */
export const writtenOf = (column: string): string =>
  `regexp_replace(translate(normalize(lower(${column}), nfd), '${thaiDigits}', '0123456789'), '${untold}', '\\1', 'g')`

/** The switch that says whether a record is still in use, if the table has one. */
export const activeFlagOf = ({ columns }: Table): string | undefined =>
  Object.keys(columns).find(
    (name) => /(active|activate|flag)$/.test(name) && columns[name]!.initial === 1 && columns[name]!.quick,
  )

/** The columns that stand for a record in the listings of others. */
export const briefOf = (table: Table): readonly string[] => table.brief ?? displayOf(table).slice(-1)

/** Sets of columns that no two live rows share. */
export function uniqueSetsOf(table: Table): readonly (readonly string[])[] {
  if (table.unique) return table.unique
  const code = displayOf(table).find((name) => table.columns[name]?.type === 'code')
  return code && !table.key.includes(code) ? [[code]] : []
}

/** Listed columns of which one value finds one record: its code, a product's barcode. */
export const codesOf = (table: Table): string[] =>
  uniqueSetsOf(table)
    .flatMap((set) => (set.length === 1 ? set : []))
    .filter(
      (name) => table.columns[name]!.type === 'code' && [...displayOf(table), ...(table.list ?? [])].includes(name),
    )

/** All words by which the quick search finds a row `among` these columns, as one SQL expression; empty when there are none. */
export function searchTextOf(table: Table, among?: readonly string[]): string {
  const names = [
    ...new Set([
      ...displayOf(table),
      ...(table.list ?? []),
      ...Object.keys(table.columns).filter((name) => name.endsWith('_name2')),
    ]),
  ].filter((name) => isText(table.columns[name]!) && (!among || among.includes(name)))
  return [...names.map((name) => `coalesce(${quote(name)}, '')`), ...otherSpellingsOf(names)].join(` || ' ' || `)
}

/**
 * A name without its blanks, which one clerk writes within Thai or Chinese and the next one leaves out: who types
 * "ร้านป้าน้อย" finds "ร้าน ป้าน้อย". A common word is looked for in all rows, so those in plain letters are passed over.
 */
const joinedOf = (name: string): string =>
  `case when octet_length(${quote(name)}) > length(${quote(name)}) then replace(${quote(name)}, ' ', '') else '' end`

/**
 * How else people write the names `among` these columns: without a blank within Thai or Chinese, and a person's Chinese name
 * whole, the family name first.
 */
export function otherSpellingsOf(among: readonly string[]): string[] {
  const joined = among.filter((name) => /_name\d$/.test(name)).map(joinedOf)
  const [first, last] = ['_firstname', '_lastname'].map((part) => among.find((name) => name.endsWith(part)))
  if (!first || !last) return joined
  return [
    ...joined,
    `case when ${quote(last)} ~ '^[\\u2e80-\\u9fff]' then ${quote(last)} || ${quote(first)} else '' end`,
  ]
}
