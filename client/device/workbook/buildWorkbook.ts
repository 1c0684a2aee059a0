import write from 'write-excel-file/universal'
import type { SheetValue } from './sheetValue.ts'
import type { Sheet, SheetCell, SheetRow } from './workbook.ts'

/** The longest text that spreadsheet programs take in a cell. */
const longestText = 32_767

/** The file's bytes. Runs wherever it is called: the page asks `workbook.ts`, which has a thread for it. */
export const buildWorkbook = ({
  rows,
  name = 'Sheet1',
  stickyRowsCount,
}: Sheet & { rows: readonly SheetRow[] }): Promise<Blob> =>
  write(
    rows.map((row) => row.map((cell) => (isPlain(cell) ? toCell({ value: cell }) : toCell(cell)))),
    { sheet: toSheetName(name), stickyRowsCount, columns: measure(rows) },
  ).toBlob()

const isPlain = (cell: SheetValue | SheetCell): cell is SheetValue =>
  cell === null || typeof cell !== 'object' || cell instanceof Date

function toCell({ value, format, isBold, hasBorder, columnSpan, rowSpan }: SheetCell) {
  const isStyled = isBold || hasBorder || columnSpan || rowSpan
  if (value === null && !isStyled) return null
  return {
    ...typed(value),
    ...(format && { format }),
    ...(isBold && { fontWeight: 'bold' as const }),
    ...(hasBorder && { borderStyle: 'thin' as const }),
    ...(columnSpan && { columnSpan }),
    ...(rowSpan && { rowSpan }),
  }
}

function typed(value: SheetValue) {
  if (value instanceof Date)
    return { value, type: Date, format: value.getTime() % 86_400_000 === 0 ? 'dd/mm/yyyy' : 'dd/mm/yyyy hh:mm' }
  if (typeof value === 'number')
    return { value, type: Number, ...(!Number.isInteger(value) && { format: '#,##0.00##' }) }
  if (typeof value === 'boolean') return { value, type: Boolean }
  return { value: value?.replace(notInXml, '').slice(0, longestText) ?? '', type: String }
}

// Characters that would make the file unreadable.
// oxlint-disable-next-line no-control-regex
const notInXml = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g

/** Sheet names are short and know no brackets, slashes, colons and question marks. */
const toSheetName = (name: string) =>
  name
    .replace(/[[\]/\\:*?]+/g, ' ')
    .trim()
    .slice(0, 31) || 'Sheet1'

/** Columns as wide as their first rows need, in characters. */
function measure(rows: readonly SheetRow[]): { width: number }[] {
  const widths: number[] = []
  for (const row of rows.slice(0, 200)) {
    for (const [column, cell] of row.entries()) {
      const value = isPlain(cell) ? cell : cell.columnSpan ? null : cell.value
      const format = isPlain(cell) ? undefined : cell.format
      const length = value instanceof Date ? 16 : countPlaces(format ?? String(value ?? ''))
      widths[column] = Math.min(60, Math.max(widths[column] ?? 8, length + 2))
    }
  }
  return widths.map((width) => ({ width }))
}

/** A Chinese character is as wide as two letters. */
const countPlaces = (text: string) =>
  text.length + (text.match(/[\u2e80-\u9fff\uf900-\ufaff\uff00-\uffef]/g)?.length ?? 0)
