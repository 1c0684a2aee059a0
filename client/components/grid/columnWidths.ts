import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { formatCell, formatFooter } from './formatCell.ts'

/** Space left and right of a cell's text, in pixels. */
const padding = 20
/** No text asks for more, in pixels. */
const widest = 320
/** Longer texts are cut off before the table scrolls sideways, in pixels. */
const narrowest = 130

/**
 * Pixels that each column needs for its heading, first rows and footer. So pages can change without the columns moving.
 */
export function measureColumns(
  columns: readonly GridColumn[],
  sample: readonly Row[],
  footers: Record<string, number | undefined>,
  buttonsWidth: number,
): number[] {
  // Few columns are shown in larger letters.
  const measure = createMeasure(columns.length > 3 ? 13 : 14)
  return columns.map((column) => {
    if (column.colField === 'tools') return buttonsWidth + 12
    const head = measure(t(column.colHead), 600) + (column.ordering ? 18 : 0) + (column.colToolTipMsg ? 20 : 0)
    const texts = column.colComponent ? [] : sample.map((row) => formatCell(row, column))
    const widths = [
      head,
      componentWidth(column),
      ...texts.map((text) => measure(text)),
      measure(formatFooter(footers[column.colField], column), 600),
    ]
    return Math.ceil(Math.min(widest, Math.max(...widths))) + padding
  })
}

/**
 * Widths that fill the table. Room to spare is shared out; where there is too little, only the long texts give way.
 * Widths that the screen has set stay; so does the column of buttons.
 */
export function fitColumns(columns: readonly GridColumn[], needs: readonly number[], available: number): number[] {
  const set = columns.map(({ colSize, colField }, index) =>
    colField === 'tools'
      ? needs[index]!
      : colSize?.endsWith('%')
        ? (available * Number.parseFloat(colSize)) / 100
        : undefined,
  )
  const sum = (widths: readonly number[]) => widths.reduce((total, width) => total + width, 0)
  const free = needs.filter((_, index) => set[index] === undefined)
  const room = available - sum(set.map((width) => width ?? 0))
  const spare = room - sum(free)
  // Figures stand at the right, and half a figure is a wrong one.
  const excesses = needs.map((need, index) =>
    set[index] === undefined && columns[index]!.colAlign !== 'right' ? Math.max(0, need - narrowest) : 0,
  )
  const excess = sum(excesses)
  const fit = (need: number, index: number) => {
    if (spare >= 0) return need * (room / sum(free))
    return excess ? need - Math.min(1, -spare / excess) * excesses[index]! : need
  }
  return needs.map((need, index) => set[index] ?? fit(need, index))
}

function componentWidth({ colComponent }: GridColumn): number {
  if (!colComponent) return 0
  return componentWidths[colComponent.cp_type] ?? 110
}

const componentWidths: Readonly<Record<string, number>> = {
  boolean: 40,
  sendemail: 26,
  resetpass: 26,
  unlock: 26,
  select: 180,
  datetime: 140,
}

/** Fonts of other scripts load once their letters show, too late to measure: each letter counts the same. */
const thai = /[\u0e01-\u0e30\u0e32\u0e33\u0e40-\u0e46\u0e4f-\u0e5b]/g
const chinese = /[\u2e80-\u9fff\uf900-\ufaff\uff00-\uffef]/g
const others = /[^\0-\u024f\u2000-\u20cf]+/g

function createMeasure(size: number): (text: string, weight?: number) => number {
  const context = document.createElement('canvas').getContext('2d')
  const family = getComputedStyle(document.body).fontFamily
  return (text, weight = 400) => {
    if (!context || !text) return 0
    context.font = `${weight} ${size}px ${family}`
    const own = (text.match(thai)?.length ?? 0) * 0.585 * size + (text.match(chinese)?.length ?? 0) * size
    return context.measureText(text.replace(others, '')).width + own + 1
  }
}
