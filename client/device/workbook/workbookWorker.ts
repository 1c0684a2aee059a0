import { buildWorkbook } from './buildWorkbook.ts'
import type { SheetRow, WorkbookMessage } from './workbook.ts'

const rows: SheetRow[] = []

self.onmessage = ({ data }: MessageEvent<WorkbookMessage>) => {
  if ('rows' in data) {
    rows.push(...data.rows)
    return
  }
  buildWorkbook({ ...data.sheet, rows }).then(
    (file) => self.postMessage(file),
    (failure) => self.postMessage(String(failure)),
  )
}
