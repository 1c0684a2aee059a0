import type { SheetValue } from '../../device/workbook/sheetValue.ts'
import type { SheetCell } from '../../device/workbook/workbook.ts'
import { placeCells } from './placeCells.ts'

/**
 * Cells of a table on the page, with the rows and columns that they cover. Rows marked "print-hidden" are left out.
 * Numbers, dates and lengths of time become real ones.
 */
export const readTable = (table: HTMLTableElement): SheetCell[][] =>
  placeCells(table).map((line) =>
    line.map((place) => {
      if (!place?.isStart) return { value: null }
      const { cell, rowSpan } = place
      return {
        ...readCell(cell),
        isBold: cell.tagName === 'TH',
        hasBorder: true,
        ...(cell.colSpan > 1 && { columnSpan: cell.colSpan }),
        ...(rowSpan > 1 && { rowSpan }),
      }
    }),
  )

function readCell({ textContent: text, dataset: { kind, day } }: HTMLElement): Pick<SheetCell, 'value' | 'format'> {
  if (day) return { value: new Date(`${day}T00:00:00Z`), format: 'dd mmm yyyy' }
  // A code must be the same text as in every other sheet, also where it is all figures.
  if (kind === 'text') return { value: text.trim() }
  return (kind === 'length' && readLength(text)) || { value: readValue(text) }
}

/** Hours and minutes as a part of a day, which spreadsheets show as before and can sum. */
function readLength(shown: string): Pick<SheetCell, 'value' | 'format'> | undefined {
  const [, hours, minutes] = /^(\d+):(\d\d)$/.exec(shown) ?? []
  return hours ? { value: (Number(hours) * 60 + Number(minutes)) / 1440, format: '[hh]:mm' } : undefined
}

/** A number without leading zeros, "1,234.50" or a date "31/12/2026"; all else is text. */
export function readValue(shown: string): SheetValue {
  const text = shown.replace(/\s+/g, ' ').trim()
  if (/^-?(0|[1-9]\d{0,14}|[1-9]\d{0,2}(,\d{3})+)(\.\d+)?$/.test(text)) return Number(text.replaceAll(',', ''))
  const [, day, month, year] = /^(\d\d)\/(\d\d)\/(\d{4})$/.exec(text) ?? []
  const date = new Date(`${year}-${month}-${day}T00:00:00Z`)
  return year && date.getUTCDate() === Number(day) ? date : text
}
