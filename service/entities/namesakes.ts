import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { calledOf, deleteFlagOf, displayOf } from '../database/schema.ts'
import { name, quote, raw, type Sql, sql } from '../database/sql.ts'

/** Whether another record is called the same as that of a query on its table. */
export function hasNamesake(table: Table): Sql {
  const [own, other, deleted] = [calledOf(table, table.table), calledOf(table, 'namesake'), deleteFlagOf(table)]
  if (!own || !other) return raw('false')
  const key = quote(table.key.at(-1)!)
  return raw(`exists (select from ${quote(table.table)} namesake where ${other} = ${own}
    and namesake.${key} <> ${quote(table.table)}.${key} ${deleted ? `and namesake.${quote(deleted)} = 0` : ''})`)
}

/** An employee's names for a query on `thp_employee`, after his code where somebody else is called the same. */
export const employeeName: Sql = sql`concat_ws(' ',
  case when ${hasNamesake(tableOf('Employee')!)} then emp_code || ' :' end, emp_firstname, emp_lastname)`

/**
 * The name of a debtor, a product and the like for a query on its table, after its code where another is called the
 * same. `written` is the column with the name that a document has for it.
 */
export function nameApart(entity: string, written?: string): Sql {
  const table = tableOf(entity)!
  const [code, title] = displayOf(table) as [string, string]
  return sql`concat_ws(' : ', case when ${hasNamesake(table)} then ${name(code)} end, ${name(written ?? title)})`
}

/** The same of a user, for a query on `usermst`. */
export const userName: Sql = nameApart('User')
