import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { join, name, type Sql, sql } from '../database/sql.ts'
import { ruleOf } from './rules.ts'

/** What a table's rows are read from: where its rule works out columns, they are searched and sorted like others. */
export function sourceOf({ entity, table }: Table): Sql {
  const { workedOut } = ruleOf(entity)
  if (!workedOut) return name(table)
  const columns = Object.keys(tableOf(entity)!.columns).map((column) =>
    workedOut[column] ? sql`${workedOut[column]} as ${name(column)}` : name(column),
  )
  return sql`(select ${join(columns)} from ${name(table)}) ${name(table)}`
}
