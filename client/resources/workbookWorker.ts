import { buildWorkbook } from './buildWorkbook.ts'
import type { Sheet } from './workbook.ts'

self.onmessage = ({ data }: MessageEvent<Sheet>) => {
  buildWorkbook(data).then(
    (file) => self.postMessage(file),
    (failure) => self.postMessage(String(failure)),
  )
}
