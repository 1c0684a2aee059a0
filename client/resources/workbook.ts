import { t } from '../core/translations.ts'
import type { SheetValue } from './sheetValue.ts'

/** A cell that is more than its value. */
export interface SheetCell {
  value: SheetValue
  isBold?: boolean
  hasBorder?: boolean
  /** Columns and rows that it covers. */
  columnSpan?: number
  rowSpan?: number
}

/** A cell covered by another one is `null`. */
export type SheetRow = readonly (SheetValue | SheetCell)[]

export interface Sheet {
  rows: readonly SheetRow[]
  /** "Sheet1" when absent. */
  name?: string
  /** Rows at the top that stay while the others scroll. */
  stickyRowsCount?: number
}

const notExported = new Set(['tools', 'user_reset_password', 'user_confirm_activation'])

/** Makes spreadsheet files of one sheet. */
export const exportJsonToExcelService = {
  /** True for columns that are never exported. */
  validateColumn: (field: string): boolean => notExported.has(field),

  /** Headings of fields in the current language. */
  getHeader: (fields: readonly string[]): string[] => fields.map((field) => t(field)),

  /** File of rows of cells. */
  aoaToSheet: (sheet: Sheet): Promise<Blob> => writeWorkbook(sheet),

  /** File of records; the named fields come first, as columns in this order. */
  jsonToSheet(records: readonly Record<string, SheetValue>[], { header = [] }: { header?: readonly string[] } = {}): Promise<Blob> {
    const fields = [...new Set([...header, ...records.flatMap((record) => Object.keys(record))])]
    return writeWorkbook({ rows: [fields, ...records.map((record) => fields.map((field) => record[field] ?? null))] })
  },
}

/** Writes in a thread of its own, so that the page stays usable with many thousand rows. */
function writeWorkbook(sheet: Sheet): Promise<Blob> {
  const worker = new Worker(new URL('./workbookWorker.ts', import.meta.url), { type: 'module' })
  return new Promise<Blob>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Blob | string>) => (data instanceof Blob ? resolve(data) : reject(new Error(data)))
    worker.onerror = (event) => reject(new Error(event.message || 'The file could not be written.'))
    worker.postMessage(sheet)
  }).finally(() => worker.terminate())
}
