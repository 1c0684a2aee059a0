import type { TDocumentDefinitions } from 'pdfmake/interfaces'

/** Draws a document in a thread of its own, so that the page stays usable with many pages. */
export function makePdf(document: TDocumentDefinitions): Promise<Blob> {
  const worker = new Worker(new URL('./pdfWorker.ts', import.meta.url), { type: 'module' })
  return new Promise<Blob>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<Blob | string>) =>
      data instanceof Blob ? resolve(data) : reject(new Error(data))
    worker.onerror = (event) => reject(new Error(event.message || 'The file could not be written.'))
    worker.postMessage(document)
  }).finally(() => worker.terminate())
}
