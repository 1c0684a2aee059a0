import bold from '@expo-google-fonts/sarabun/700Bold/Sarabun_700Bold.ttf?url'
import regular from '@expo-google-fonts/sarabun/400Regular/Sarabun_400Regular.ttf?url'
import simplified from '@fontsource/noto-sans-sc/unicode.json?url'
import traditional from '@fontsource/noto-sans-tc/unicode.json?url'
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import { buildPdf } from './buildPdf.ts'
import { ChineseFont } from './ChineseFont.ts'

/** By their paths, which end in "noto-sans-sc-21-400-normal.woff". */
const chineseParts: Record<string, string> = import.meta.glob(
  '../../../node_modules/@fontsource/noto-sans-{s,t}c/files/noto-sans-?c-{*[0-9],cyrillic}-400-normal.woff',
  { query: '?url', import: 'default', eager: true, exhaustive: true },
)

self.onmessage = ({ data }: MessageEvent<TDocumentDefinitions>) => {
  build(data).then(
    (file) => self.postMessage(file),
    (failure) => self.postMessage(failure instanceof Error ? failure.message : String(failure)),
  )
}

async function build(given: TDocumentDefinitions): Promise<Blob> {
  const document = JSON.stringify(given.content).includes('"font":"Noto"') ? await spreadChinese(given) : given
  const wanted = new Set(
    (JSON.stringify(document.content).match(/"font":"[st]c-\w+/g) ?? []).map((found) => found.slice(8)),
  )
  const [Sarabun, SarabunBold, ...parts] = await Promise.all([
    fetchFont(regular),
    fetchFont(bold),
    ...Array.from(wanted, async (part) => [part, await fetchFont(addressOf(part))] as const),
  ])
  const bytes = await buildPdf(document, { ...Object.fromEntries(parts), Sarabun, SarabunBold })
  return new Blob([bytes as BlobPart], { type: 'application/pdf' })
}

async function spreadChinese(document: TDocumentDefinitions): Promise<TDocumentDefinitions> {
  const [sc, tc] = await Promise.all([simplified, traditional].map(async (address) => (await load(address)).json()))
  return { ...document, content: new ChineseFont({ sc, tc }).spread(document.content) }
}

const addressOf = (part: string) =>
  Object.entries(chineseParts).find(([path]) => path.endsWith(`noto-sans-${part}-400-normal.woff`))![1]

const fetchFont = async (address: string) => new Uint8Array(await (await load(address)).arrayBuffer())

async function load(address: string): Promise<Response> {
  const reply = await fetch(address)
  if (!reply.ok) throw new Error('The letters for the PDF could not be loaded.')
  return reply
}
