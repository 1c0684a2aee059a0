import { noteLength, usualLength } from '../rules/usualLength.ts'
import type { Column, ColumnType } from './table.ts'

/** Letters that a text of each type may have where its column names no `size`. */
const usual: Partial<Record<ColumnType, number>> = {
  code: 20,
  text: usualLength,
  note: noteLength,
  html: 1_000_000,
  email: usualLength,
  phone: 50,
  file: 500,
  secret: 500,
}

/** Most letters of a text in this column; nothing for a column that holds none. */
export const longestOf = ({ type, size }: Pick<Column, 'type' | 'size'>): number | undefined =>
  usual[type] && (size ?? usual[type])
