import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import type { Call } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { briefOf, searchTextOf, otherSpellingsOf } from '../database/schema.ts'
import { join, name, raw, type Sql, sql } from '../database/sql.ts'
import { allOf, contains, hasWord, orNumber, wordsOf } from './conditions.ts'

/**
 * The quick search of a listing: every word typed is part of a text of the row, or of another record's name that stands
 * in it. The names are looked up first, so that a code that is part of none is found by the index of texts alone.
 */
export async function quickSearch({ db }: Call, table: Table, typed: unknown): Promise<Sql[]> {
  if (typeof typed !== 'string' || !typed.trim()) return []
  const words = wordsOf(typed)
  const named = await findNamed(db, table, words)
  const text = searchTextOf(table)
  const found = words.map((word, at) => {
    const cases = [...(text ? [hasWord(text, word)] : []), ...named[at]!]
    return cases.length ? sql`(${join(cases, ' or ')})` : raw('false')
  })
  return [orNumber(allOf(found), table, typed)]
}

/** For each word the conditions on the columns whose records bear it in their names, deleted ones too. */
async function findNamed(db: Db, table: Table, words: readonly string[]): Promise<Sql[][]> {
  const fields = (table.list ?? []).filter((field) => table.columns[field]!.to)
  const entities = [...new Set(fields.map((field) => table.columns[field]!.to!))]
  if (!entities.length) return words.map(() => [])
  const patterns = words.map(contains)
  const found = await db.rows<{ entity: string; word: number; keys: number[] }>(
    join(
      entities.map((entity) => {
        const other = tableOf(entity)!
        const brief = briefOf(other)
        const texts = join([...brief.map(name), ...otherSpellingsOf(brief).map(raw)])
        return sql`select ${entity}::text as entity, word::integer, array_agg(${name(other.key.at(-1)!)}) as keys
          from ${name(other.table)} join unnest(${patterns}::text[]) with ordinality typed(pattern, word)
            on concat_ws(' ', ${texts}) ilike pattern group by word`
      }),
      ' union all ',
    ),
  )
  return words.map((_, at) =>
    found
      .filter(({ word }) => word === at + 1)
      .flatMap(({ entity, keys }) =>
        fields
          .filter((field) => table.columns[field]!.to === entity)
          .map((field) =>
            table.columns[field]!.type === 'references'
              ? sql`string_to_array(${name(field)}, ',') && ${keys.map(String)}::text[]`
              : sql`${name(field)} = any(${keys})`,
          ),
      ),
  )
}
