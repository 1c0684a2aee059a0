import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import pdfMake from 'pdfmake'
import { expect, it } from 'vitest'
import type { ReceiptJob, ReceiptLine } from '../printers/ReceiptPrinter.ts'
import { buildPdf } from './buildPdf.ts'
import { layOutReceipt } from './layOutReceipt.ts'
import { receiptDocument } from './receiptDocument.ts'
import { toTextRuns } from './toTextRuns.ts'

const rule = '-'.repeat(30)
const line = (text: string, feed?: number, align: ReceiptLine['align'] = 'setAlignLeft'): ReceiptLine => ({
  align,
  content: { text },
  feed,
})
const centre = (text: string) => line(text, 1, 'setAlignCenter')
const item = (...pieces: string[]) =>
  pieces.map((text, index) => line(text, index === 0 || index === 3 ? 1 : undefined))
const total = (label: string, amount: string) => [
  line(label),
  line(':'),
  line(amount, undefined, 'setAlignRight'),
  { feed: 1 },
]

/** Lines as they would be typed: "|" at the place of the amount, centred ones between brackets. */
const typed = (job: ReceiptJob) =>
  layOutReceipt(job).map(({ text, align, amount }) =>
    align === 'center' ? `[${text}]` : align === 'right' ? `>${text}` : text + (amount ? `|${amount}` : ''),
  )

it.each<[string, ReceiptJob, string[]]>([
  [
    'an order with its items and totals in lines',
    [
      [centre('ORDER'), centre(rule), line('Customer: A', 1), line('7.00', 2, 'setAlignRight'), centre(rule)],
      [item('Rice', 'x2', '(KG)', '9.00'), item('Sample'), item('Oil', 'x1', '(L)', '5.00'), centre(rule)].flat(),
      [total('Sub Total', '14.00'), total('Total', '14.00'), line('Received By', 3), centre('Thank you')].flat(),
    ].flat(),
    [
      ['[ORDER]', `[${rule}]`, 'Customer: A', '>7.00', '', `[${rule}]`],
      ['Rice   x2 (KG)|9.00', 'Sample', 'Oil   x1 (L)|5.00', `[${rule}]`],
      ['Sub Total:|14.00', 'Total:|14.00', 'Received By', '', '', '[Thank you]'],
    ].flat(),
  ],
  [
    'a receipt without rules line by line',
    [centre('A'), line('Code: 1', 2), line('Date: 2', 1), line('No: '), line('3')],
    ['[A]', 'Code: 1', '', 'Date: 2', 'No: 3'],
  ],
  ['no section after a longer rule', [centre('-'.repeat(32)), line('a'), line('b')], [`[${'-'.repeat(32)}]`, 'ab']],
])('shows %s', (_, job, lines) => {
  expect(typed(job).map((text) => text.replaceAll('\u00a0', ' '))).toEqual(lines)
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

it('draws A4 pages with the letters embedded', async () => {
  const packages = createRequire(import.meta.url)
  const font = (path: string) => new Uint8Array(readFileSync(packages.resolve(path)))
  // Elsewhere than in browsers the library asks for these.
  Object.assign(pdfMake, { urlAccessPolicy: () => false, localAccessPolicy: () => false })
  const job = Array.from({ length: 60 }, (_, index) => line(`${index} ใบเสร็จ 收据 receipt`, 1))
  const pdf = await buildPdf(receiptDocument(job), {
    Sarabun: font('@expo-google-fonts/sarabun/400Regular/Sarabun_400Regular.ttf'),
    Noto: font('@fontsource/noto-sans-sc/files/noto-sans-sc-chinese-simplified-400-normal.woff'),
  })
  const text = Buffer.from(pdf).toString('latin1')
  expect(text.match(/\/MediaBox \[0 0 595\.28 841\.89\]/g)).toHaveLength(2)
  expect(text.match(/\/FontFile2/g)).toHaveLength(2)
})
