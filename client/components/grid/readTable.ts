import type { SheetValue } from '../../resources/sheetValue.ts'
import type { SheetCell } from '../../resources/workbook.ts'

/**
 * Cells of a table on the page, with the rows and columns that they cover. Rows marked "print-hidden" are left out.
 * Numbers and dates become real ones.
 */
export function readTable(table: HTMLTableElement): SheetCell[][] {
  const lines = [...table.rows].filter((line) => !line.hasAttribute('print-hidden'))
  const sheet: SheetCell[][] = lines.map(() => [])
  for (const [top, line] of lines.entries()) {
    let left = 0
    for (const cell of line.cells) {
      while (sheet[top]![left]) left++
      const columnSpan = cell.colSpan
      const rowSpan = Math.min(cell.rowSpan, lines.length - top)
      for (let row = top; row < top + rowSpan; row++) {
        for (let column = left; column < left + columnSpan; column++) sheet[row]![column] = { value: null, hasBorder: true }
      }
      sheet[top]![left] = {
        value: readValue(cell.textContent ?? ''),
        isBold: cell.tagName === 'TH',
        hasBorder: true,
        ...(columnSpan > 1 && { columnSpan }),
        ...(rowSpan > 1 && { rowSpan }),
      }
    }
  }
  // A cell beyond a short line is no cell at all, which the list must not skip.
  return sheet.map((line) => Array.from(line, (cell) => cell ?? { value: null }))
}

/** A number without leading zeros, "1,234.50" or a date "31/12/2026"; all else is text. */
export function readValue(shown: string): SheetValue {
  const text = shown.replace(/\s+/g, ' ').trim()
  if (/^-?(0|[1-9]\d{0,14}|[1-9]\d{0,2}(,\d{3})+)(\.\d+)?$/.test(text)) return Number(text.replaceAll(',', ''))
  const [, day, month, year] = /^(\d\d)\/(\d\d)\/(\d{4})$/.exec(text) ?? []
  const date = new Date(`${year}-${month}-${day}T00:00:00Z`)
  return year && date.getUTCDate() === Number(day) ? date : text
}
