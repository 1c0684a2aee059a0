import { textOf } from '../deviceTexts.ts'
import type { SheetValue } from './sheetValue.ts'

/** A cell that is more than its value. */
export interface SheetCell {
  value: SheetValue
  /** How a number is shown, as spreadsheets write it. */
  format?: string
  isBold?: boolean
  hasBorder?: boolean
  /** Columns and rows that it covers. */
  columnSpan?: number
  rowSpan?: number
}

/** A cell covered by another one is `null`. */
export type SheetRow = readonly (SheetValue | SheetCell)[]

export interface Sheet {
  /** Rows from top to bottom; they are taken in portions, so a generator that works them out keeps the page usable. */
  rows: Iterable<SheetRow>
  /** "Sheet1" when absent. */
  name?: string
  /** Rows at the top that stay while the others scroll. */
  stickyRowsCount?: number
}

const isNotColumns = new Set(['tools', 'user_reset_password', 'user_confirm_activation'])

/** Makes spreadsheet files of one sheet. */
export const exportJsonToExcelService = {
  /** True for columns that are never exported. */
  validateColumn: (field: string): boolean => isNotColumns.has(field),

  /** Headings of fields in the current language. */
  getHeader: (fields: readonly string[]): string[] => fields.map((field) => textOf(field)),

  /** File of rows of cells. */
  aoaToSheet: (sheet: Sheet): Promise<Blob> => writeWorkbook(sheet),

  /** File of records; the named fields come first, as columns in this order. */
  jsonToSheet(
    records: readonly Record<string, SheetValue>[],
    { header = [] }: { header?: readonly string[] } = {},
  ): Promise<Blob> {
    const fields = [...new Set([...header, ...records.flatMap((record) => Object.keys(record))])]
    return writeWorkbook({ rows: [fields, ...records.map((record) => fields.map((field) => record[field] ?? null))] })
  },
}

/** Rows handed over at a time: a few milliseconds of work. */
const portion = 500

/** What the thread hears: the rows in portions, then the rest of the sheet. */
export type WorkbookMessage = { rows: readonly SheetRow[] } | { sheet: Omit<Sheet, 'rows'> }

/** Writes in a thread of its own, so that the page stays usable with many thousand rows. */
function writeWorkbook({ rows, ...sheet }: Sheet): Promise<Blob> {
  const worker = new Worker(new URL('./workbookWorker.ts', import.meta.url), { type: 'module' })
  return new Promise<Blob>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Blob | string>) =>
      data instanceof Blob ? resolve(data) : reject(new Error(data))
    worker.onerror = (event) => reject(new Error(event.message || 'The file could not be written.'))
    const tell = (message: WorkbookMessage) => worker.postMessage(message)
    handOver(rows, (part) => tell({ rows: part })).then(() => tell({ sheet }), reject)
  }).finally(() => worker.terminate())
}

async function handOver(rows: Iterable<SheetRow>, give: (part: SheetRow[]) => void): Promise<void> {
  let part: SheetRow[] = []
  for (const row of rows) {
    if (part.push(row) < portion) continue
    give(part)
    part = []
    await new Promise((resolve) => setTimeout(resolve)) // clicks and keys come in between
  }
  give(part)
}
