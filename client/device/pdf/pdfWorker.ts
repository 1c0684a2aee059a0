import bold from '@expo-google-fonts/sarabun/700Bold/Sarabun_700Bold.ttf?url'
import regular from '@expo-google-fonts/sarabun/400Regular/Sarabun_400Regular.ttf?url'
import chinese from '@fontsource/noto-sans-sc/files/noto-sans-sc-chinese-simplified-400-normal.woff?url'
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { buildPdf } from './buildPdf.ts'

self.onmessage = ({ data }: MessageEvent<TDocumentDefinitions>) => {
  build(data).then(
    (file) => self.postMessage(file),
    (failure) => self.postMessage(failure instanceof Error ? failure.message : String(failure)),
  )
}

async function build(document: TDocumentDefinitions): Promise<Blob> {
  const hasChinese = JSON.stringify(document.content).includes('"font":"Noto"')
  const [Sarabun, SarabunBold, Noto] = await Promise.all([
    fetchFont(regular),
    fetchFont(bold),
    hasChinese ? fetchFont(chinese) : undefined,
  ])
  const bytes = await buildPdf(document, { Sarabun, SarabunBold, Noto })
  return new Blob([bytes as BlobPart], { type: 'application/pdf' })
}

async function fetchFont(address: string): Promise<Uint8Array> {
  const reply = await fetch(address)
  if (!reply.ok) throw new Error('The letters for the PDF could not be loaded.')
  return new Uint8Array(await reply.arrayBuffer())
}
