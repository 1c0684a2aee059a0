import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { formatCell } from './formatCell.ts'

/** The first three texts of a row, by which people tell it from the others. */
export const nameRow = (row: Row, columns: readonly GridColumn[]): string =>
  columns
    .filter(({ colField, colComponent }) => colField !== 'tools' && !colComponent)
    .map((column) => formatCell(row, column))
    .filter(Boolean)
    .slice(0, 3)
    .join(', ')
