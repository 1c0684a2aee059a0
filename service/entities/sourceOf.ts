import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { join, name, type Sql, sql } from '../database/sql.ts'
import { ruleOf } from './rules.ts'

/** What a table's rows are read from: where its rule works out columns, they are searched and sorted like others. */
export function sourceOf(table: Table): Sql {
  if (!ruleOf(table.entity).workedOut) return name(table.table)
  const columns = readColumns(table, Object.keys(tableOf(table.entity)!.columns))
  return sql`(select ${columns} from ${name(table.table)}) ${name(table.table)}`
}

/** Columns of the stored rows, as they are answered. */
export function readColumns({ entity }: Table, fields: readonly string[]): Sql {
  const { workedOut = {} } = ruleOf(entity)
  return join(fields.map((field) => (workedOut[field] ? sql`${workedOut[field]} as ${name(field)}` : name(field))))
}
