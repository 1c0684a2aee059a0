import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { formatCell, formatNumber } from './formatCell.ts'

/** Space left and right of a cell's text, in pixels. */
const padding = 20
const widest = 320
/** Longer texts are cut off before the table scrolls. */
const narrowest = 150
const buttonWidth = 30

/**
 * Shares of the table's width, as headings, first rows and footers need them; so pages can change without the columns moving.
 * Narrower than `least` pixels the table scrolls sideways.
 */
export function measureColumns(
  columns: readonly GridColumn[],
  sample: readonly Row[],
  footers: Record<string, number | undefined>,
  buttonCount: number,
): { widths: string[]; least: number } {
  const measure = createMeasure()
  const tools = buttonCount * buttonWidth + 12
  const needs = columns.map((column) => {
    if (column.colField === 'tools') return 0
    const head = measure(t(column.colHead), 600) + (column.ordering ? 18 : 0) + (column.colToolTipMsg ? 20 : 0)
    const texts = column.colComponent ? [] : sample.map((row) => formatCell(row, column))
    const widths = [head, componentWidth(column), ...texts.map((text) => measure(text)), measure(formatNumber(footers[column.colField]), 600)]
    return Math.min(widest, Math.max(...widths)) + padding
  })
  const total = needs.reduce((sum, need) => sum + need, 0)
  return {
    widths: columns.map(({ colField, colSize }, index) =>
      colField === 'tools' ? `${tools}px` : (colSize ?? `${((needs[index]! / total) * 100).toFixed(2)}%`),
    ),
    least: needs.reduce((sum, need) => sum + Math.min(need, narrowest), tools),
  }
}

function componentWidth({ colComponent }: GridColumn): number {
  if (!colComponent) return 0
  return colComponent.cp_type === 'boolean' ? 40 : colComponent.cp_type === 'select' ? 180 : 110
}

function createMeasure(): (text: string, weight?: number) => number {
  const context = document.createElement('canvas').getContext('2d')
  const family = getComputedStyle(document.body).fontFamily
  return (text, weight = 400) => {
    if (!context || !text) return 0
    context.font = `${weight} 13px ${family}`
    return context.measureText(text).width
  }
}
