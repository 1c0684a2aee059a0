import { tables } from '../../../common/dictionary/dictionary.ts'
import type { Column, Table } from '../../../common/dictionary/table.ts'
import { otherSigns, plainSigns, thaiDigits, thaiSpellings } from '../../../common/rules/makeAlike.ts'
import { logFault } from '../../core/logFault.ts'
import type { Call } from '../../core/call.ts'
import { isAlike, isCode } from '../../database/columnTypes.ts'
import type { Db } from '../../database/database.ts'
import { uniqueSetsOf } from '../../database/schema.ts'
import { join, name, raw, type Sql, sql } from '../../database/sql.ts'

/** The signs that stand for others in a column. */
const signsOf = (column: Column): [other: string, plain: string] =>
  isCode(column) ? [thaiDigits + otherSigns, `0123456789${plainSigns}`] : [otherSigns, plainSigns]

/** What `makeAlike` says, for a column of the database. */
const alikeInSql = (column: Sql, [other, plain]: readonly [string, string]): Sql =>
  thaiSpellings.reduce(
    (written, [typed, spelled]) => sql`regexp_replace(${written}, ${typed}, ${spelled.replaceAll('$', '\\')}, 'g')`,
    sql`translate(normalize(${column}), ${other}, ${plain})`,
  )

/** Whether that changes a text, in half the time: of a million lines hardly one is other. */
const isOther = (column: Sql, [other]: readonly [string, string]): Sql => {
  const anyOther = [`[${other}]`, ...thaiSpellings.map(([typed]) => typed)].join('|')
  return sql`octet_length(${column}) <> length(${column}) and (${column} is not nfc normalized or ${column} ~ ${anyOther})`
}

/** Older versions stored names, codes and descriptions as each keyboard wrote them. One step for each table. */
export const makeOlderTextsAlike = tables
  .filter(({ sumsOf }) => !sumsOf)
  .map((table) => async ({ db, session: { company } }: Call) => {
    const fields = Object.keys(table.columns).filter((field) => isAlike(table.columns[field]!))
    if (!fields.length || (await tryWrite(db, table, fields)) === true) return
    // Some records are told apart only by the letters that become the same: those keep them.
    const own = new Set([...table.key, ...uniqueSetsOf(table).flat()])
    await tryWrite(
      db,
      table,
      fields.filter((field) => !own.has(field)),
    )
    const codes = fields.filter((field) => own.has(field))
    const rows = await db.rows<{ place: string }>(
      sql`select ctid::text as place from ${name(table.table)} where ${anyOther(table, codes)}`,
    )
    for (const { place } of rows) {
      const refusal = await tryWrite(db, table, codes, sql`ctid = ${place}::tid`)
      if (refusal !== true)
        logFault(`${table.table} holds records that look the same. ${refusal} Change one of them.`, undefined, {
          company,
        })
    }
  })

const anyOther = (table: Table, fields: readonly string[]): Sql =>
  fields.length
    ? sql`(${join(
        fields.map((field) => isOther(name(field), signsOf(table.columns[field]!))),
        ' or ',
      )})`
    : raw('false')

/** True, or why the database refused it: another record has these texts already. */
async function tryWrite(db: Db, table: Table, fields: readonly string[], among = raw('true')): Promise<true | string> {
  if (!fields.length) return true
  const values = join(
    fields.map((field) => sql`${name(field)} = ${alikeInSql(name(field), signsOf(table.columns[field]!))}`),
  )
  await db.run(sql`savepoint alike`)
  try {
    await db.run(sql`update ${name(table.table)} set ${values} where ${anyOther(table, fields)} and ${among}`)
    await db.run(sql`release alike`)
    return true
  } catch (error) {
    const { code, detail } = error as { code?: string; detail?: string }
    if (code !== '23505') throw error
    await db.run(sql`rollback to alike`)
    return detail ?? ''
  }
}
