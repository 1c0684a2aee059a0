import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import type { Row } from '../../forms/tableConfig.ts'

/** Text of a cell, alike in the table, the cards and the printout. */
export function formatCell(row: Row, column: GridColumn): string {
  const value = row[column.colField]
  if (column.colFormat === 'number') return formatNumber(value)
  const shown = shownValue(row, column)
  if (column.colComponent?.cp_type === 'boolean') return t(Number(shown) ? 'Yes' : 'No')
  if (column.colFormatDate) return formatDate(shown, column.colFormatDate, column.colFormat === 'date')
  return decodeHtmlEntity(`${(shown ?? '') as string}`)
}

/** Text under a column: a count is a whole number, all else an amount. */
export const formatFooter = (value: number | undefined, { colAggregate }: GridColumn): string =>
  colAggregate === 'count' ? `${value ?? ''}` : formatNumber(value)

/** What stands for a value: the text of a key or of a fixed choice, else the value itself. */
export function shownValue(row: Row, { colField, colTranslate, colBeside }: GridColumn): unknown {
  const shown = row[`_display_${colField}`] ?? row[colField]
  const beside = colBeside && row[colBeside]
  // A code may stand before the name.
  if (beside && !`${shown as string}`.endsWith(beside as string)) return `${beside as string} (${shown as string})`
  return colTranslate && typeof shown === 'string' ? t(shown) : shown
}

/**
 * A point in time by the company's clocks. A business date is told as UTC midnight; it has no time zone and is never
 * shifted.
 */
export function formatDate(value: unknown, format: string, isBusinessDate = false): string {
  if (value === null || value === undefined || value === '') return ''
  const text = `${value as string}`
  const isTime = /^\d{2}:\d{2}/.test(text)
  // Of any other text the library would guess a day.
  if (isBusinessDate && typeof value === 'string' && !isTime && !/^\d{4}-\d\d-\d\d/.test(text)) return text
  const date = companyTime.show(
    isTime ? `2000-01-01T${text}` : isBusinessDate ? text.replace(/T00:00:00(\.0+)?Z$/, '') : (value as string),
  )
  return date.isValid() ? date.format(spokenFormat(format)) : text
}
