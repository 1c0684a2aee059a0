import { formOf } from './formOf.ts'
import { labelOf, titleOf } from './labels.ts'
import type { Table } from './table.ts'

/**
 * English texts of an entity's screens by translation key: its heading, labels, groups of fields and the words of its
 * choices.
 */
export function textsOf(table: Table): Record<string, string> {
  const columns = Object.entries(table.columns)
  const words = [
    ...Object.keys(formOf(table)),
    ...columns.flatMap(([, column]) => (column.choices ?? []).map(([, word]) => word)),
  ]
  return {
    [table.entity]: titleOf(table),
    ...Object.fromEntries(words.map((word) => [word, word])),
    ...Object.fromEntries(columns.map(([name]) => [name, labelOf(table, name)])),
  }
}
