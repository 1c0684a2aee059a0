import { observable } from 'mobx'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import { holdsZero } from '../../forms/showText.ts'
import type { Row } from '../../forms/tableConfig.ts'

/** Fields of the columns that show a control in every row, by name. */
export const defineCellFields = (columns: readonly GridColumn[]): ReadonlyMap<string, ColumnDefinition> =>
  new Map(columns.flatMap((column) => (column.colComponent ? [[column.colField, defineCell(column)]] : [])))

/** A row that nobody has filled in: empty texts, and 0 in number boxes. */
export function createRow(columns: readonly GridColumn[]): Row {
  const cells = columns.map((column) => [column.colField, holdsZero(defineCell(column).options) ? 0 : ''])
  return observable(Object.fromEntries(cells), {}, { deep: false })
}

/** The column's options add to those of its kind, so a date that is only locked keeps its format. */
function defineCell({ colField: id, colHead: title, colComponent }: GridColumn): ColumnDefinition {
  const type = colComponent?.cp_type
  return defineColumn({
    id,
    title,
    type,
    options: { ...defineColumn({ id, type }).options, ...colComponent?.cp_options },
  })
}
