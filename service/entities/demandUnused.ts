import { tableOf, tables } from '../../common/dictionary/dictionary.ts'
import { titleOf } from '../../common/dictionary/labels.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { labelIn } from '../../common/dictionary/words/labelIn.ts'
import { AppError } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import { join, name, type Sql, sql } from '../database/sql.ts'
import { allOf, isLive } from './conditions.ts'

/** These have rules of their own for what keeps a record. */
const ownRules = new Set(['User', 'Role', 'Employee', 'ApprovalBudget'])

/** Whether records of a table can be deleted, but not while something names them. */
export const isKept = ({ entity, writers }: Table): boolean => writers !== 'calls' && !ownRules.has(entity)

/** Ends the deletion of a record with 409 while documents or other records name it, and says which. */
export async function demandUnused(call: Call, table: Table, record: Row): Promise<void> {
  const using = await findUsing(call, table, record)
  if (using.length) throw inUse(call, using)
}

/** The tables whose records name this one. */
async function findUsing(call: Call, table: Table, record: Row): Promise<Table[]> {
  const key = record[table.key.at(-1)!]
  const users = tables.flatMap((other) => {
    const where = other.sumsOf || other.isLog ? undefined : namesRecord(other, table, key)
    return where ? [{ other, isUsed: sql`exists (select from ${name(other.table)} where ${where})` }] : []
  })
  if (!users.length) return []
  // Waits for those who are saving a record that names it.
  await call.db.run(sql`select from ${name(table.table)} where ${name(table.key.at(-1)!)} = ${key} for update`)
  // All documents are read when nothing names it, which the planner rarely expects: several processes share them.
  await call.db.run(sql`set local parallel_setup_cost = 0`)
  const { found } = (await call.db.row<{ found: boolean[] }>(
    sql`select array[${join(users.map(({ isUsed }) => isUsed))}]::boolean[] as found`,
  ))!
  return users.filter((_, at) => found[at]).map(({ other }) => other)
}

/** The refusal of a deletion, with the tables whose records name the one to be deleted. */
export function inUse({ language }: Call, tables: readonly Table[]): AppError {
  // A document stands for its lines.
  const titles = tables.map((table) => titleOf(tableOf(table.entity.replace(/Detail$/, 'Header')) ?? table))
  const used = [...new Set(titles)].map((title) => labelIn(language, title) ?? title)
  return new AppError(409, 'in_use', 'This record can not be deleted. It is used by: {{fields}}', used)
}

/** The live rows of a table that name a record, itself left out; nothing when none of its columns can. */
function namesRecord(other: Table, table: Table, key: unknown): Sql | undefined {
  const isParty = table.entity === 'Debtor' || table.entity === 'Creditor'
  const places = Object.entries(other.columns).flatMap(([field, { type, to, side, keeps }]) => {
    if (keeps === false) return []
    if (side && isParty)
      return sql`${name(field)} = ${key}
        and case ${name(side)} when 'AR' then 'Debtor' when 'AP' then 'Creditor' else ${to} end = ${table.entity}`
    if (to !== table.entity) return []
    return type === 'references'
      ? sql`${String(key)} = any(string_to_array(${name(field)}, ','))`
      : sql`${name(field)} = ${key}`
  })
  if (!places.length) return undefined
  const isOther = other === table ? [sql`${name(table.key.at(-1)!)} <> ${key}`] : []
  return allOf([sql`(${join(places, ' or ')})`, ...isLive(other), ...isOther])
}
