import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import pdfMake from 'pdfmake'
import { expect, it } from 'vitest'
import type { ReceiptLine } from '../printers/ReceiptPrinter.ts'
import { buildPdf } from './buildPdf.ts'
import { ChineseFont } from './ChineseFont.ts'
import { layOutReceipt } from './layOutReceipt.ts'
import { receiptDocument } from './receiptDocument.ts'
import { toTextRuns } from './toTextRuns.ts'

const rule = '-'.repeat(30)
const line = (text: string, feed?: number, align: ReceiptLine['align'] = 'setAlignLeft'): ReceiptLine => ({
  align,
  content: { text },
  feed,
})

it('gives each text of a receipt a line, and each feed beyond its end a blank one', () => {
  const total = { ...line('Total:', 3), content: { text: 'Total:', amount: '14.00' } }
  expect(layOutReceipt([line(rule, undefined, 'setAlignCenter'), line('No: 3', 1), total, { feed: 2 }])).toEqual([
    { text: rule, align: 'center' },
    { text: 'No: 3', align: 'left' },
    { text: 'Total:', align: 'left', amount: '14.00' },
    ...Array(3).fill({ text: '', align: 'left' }),
  ])
})

it('gives each script its font, Thai its places to break, and markup no meaning', () => {
  expect(toTextRuns('<b>ขายข้าว</b>  ฿12 销售，(件) é')).toEqual([
    { text: '<b>ขาย\u200bข้าว</b> ฿12 ', font: 'Sarabun' },
    { text: '销售，', font: 'Noto' },
    { text: '(', font: 'Sarabun' },
    { text: '件', font: 'Noto' },
    { text: ') é', font: 'Sarabun' },
  ])
})

const packages = createRequire(import.meta.url)
const chinese = new ChineseFont({
  sc: packages('@fontsource/noto-sans-sc/unicode.json'),
  tc: packages('@fontsource/noto-sans-tc/unicode.json'),
})

it('gives each Chinese and Russian character a part of the font that has it, names in the traditional script too', () => {
  const spread = chinese.spread([{ columns: [{ text: toTextRuns('A 龔氏 収據 Иван') }, 'plain'] }])
  expect(spread).toEqual([
    {
      columns: [
        {
          text: [
            { text: 'A ', font: 'Sarabun' },
            { text: '龔', font: 'sc-21' },
            { text: '氏', font: expect.stringMatching(/^sc-\d+$/) },
            { text: ' ', font: 'Sarabun' },
            { text: '収', font: expect.stringMatching(/^[st]c-\d+$/) },
            { text: '據', font: expect.stringMatching(/^[st]c-\d+$/) },
            { text: ' ', font: 'Sarabun' },
            { text: 'Иван', font: 'sc-cyrillic' },
          ],
        },
        'plain',
      ],
    },
  ])
})

const font = (path: string) => new Uint8Array(readFileSync(packages.resolve(path)))
const Sarabun = font('@expo-google-fonts/sarabun/400Regular/Sarabun_400Regular.ttf')
// Elsewhere than in browsers the library asks for these.
Object.assign(pdfMake, { urlAccessPolicy: () => false, localAccessPolicy: () => false })

it('draws A4 pages with the letters embedded', async () => {
  const job = Array.from({ length: 60 }, (_, index) => line(`${index} ใบเสร็จ 龔 receipt`, 1))
  const pdf = await buildPdf(chinese.spread(receiptDocument(job)), {
    Sarabun,
    'sc-21': font('@fontsource/noto-sans-sc/files/noto-sans-sc-21-400-normal.woff'),
  })
  const text = Buffer.from(pdf).toString('latin1')
  expect(text.match(/\/MediaBox \[0 0 595\.28 841\.89\]/g)).toHaveLength(2)
  expect(text.match(/\/FontFile2/g)).toHaveLength(2)
})

it('keeps the amount and the quantity of an item on one page', async () => {
  const item = {
    content: { text: 'A name that is too long for the line on which its amount stands x12', amount: '9.00' },
  }
  const document = receiptDocument([line('INVOICE'), ...Array(60).fill(item)])
  await buildPdf(document, { Sarabun })
  const items = (document.content as any[]).slice(1).map(({ columns }) => columns[0].positions)
  const pagesOf = items.map((lines) => new Set(lines.map((place: { pageNumber: number }) => place.pageNumber)))
  expect(new Set(pagesOf.flatMap((pages) => [...pages]))).toEqual(new Set([1, 2, 3]))
  expect(pagesOf.filter((pages) => pages.size > 1)).toEqual([])
})
