import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { formatCell, formatNumber } from './formatCell.ts'

/** Space left and right of a cell's text, in pixels. */
const padding = 20
const widest = 320
const buttonWidth = 28

/** Width of each column as a style: as its heading, first rows and footer need. So pages can change without the columns moving. */
export function measureColumns(
  columns: readonly GridColumn[],
  sample: readonly Row[],
  footers: Record<string, number | undefined>,
  buttonCount: number,
): (string | undefined)[] {
  const measure = createMeasure()
  return columns.map((column) => {
    if (column.colSize) return column.colSize
    if (column.colField === 'tools') return `${buttonCount * buttonWidth + padding / 2}px`
    const head = measure(t(column.colHead), 600) + (column.ordering ? 18 : 0) + (column.colToolTipMsg ? 20 : 0)
    const texts = column.colComponent ? [] : sample.map((row) => formatCell(row, column))
    const needs = [head, componentWidth(column), ...texts.map((text) => measure(text)), measure(formatNumber(footers[column.colField]), 600)]
    return `${Math.ceil(Math.min(widest, Math.max(...needs))) + padding}px`
  })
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
