/*
 * Checks the three receipt builders by what ends up on paper. Bluetooth jobs, and one for built-in
 * printers, are played through a printer that writes into a string, PDF jobs go through the real
 * layout, and other checks look at the job itself. All start from one sample document, of which
 * single tests replace the style, some header fields or the lines. Expected rows are spelled out
 * with their blanks, so a change of any column width shows up here.
 */
import { expect, it } from 'vitest'
import { layOutReceipt } from '../../../device/pdf/layOutReceipt.ts'
import type { ReceiptJob } from '../../../device/printers/ReceiptPrinter.ts'
import { ReceiptPrinter } from '../../../device/printers/ReceiptPrinter.ts'
import {
  buildBluetoothReceipt,
  buildDefaultPrinterReceipt,
  buildPdfReceipt,
  type ReceiptSource,
} from './buildReceipt.ts'
import { salesOrderReceipt, taxInvoiceReceipt } from './receiptStyles.ts'

/** Prints on paper that can be read. */
class Paper extends ReceiptPrinter {
  /**
   * Grows with each call and is never cleared, so `read` takes a new `Paper` for each job.
   */
  text = ''
  print = async (text: string) => (this.text += text)
  /**
   * Only feeds end a row. Texts printed without one between them stand side by side, as the parts
   * of a figures row should.
   */
  feed = async (count: number) => (this.text += '\n'.repeat(count))
  /**
   * Spacing becomes real blanks, so that the tests can count the columns.
   */
  setSpacing = async (count: number) => (this.text += ' '.repeat(count))
  /**
   * Alignment leaves no trace in the text: centred titles start at the left here, and a wrong
   * alignment would go unnoticed by these tests.
   */
  setAlignLeft = async () => undefined
  setAlignCenter = async () => undefined
  setAlignRight = async () => undefined
}

/**
 * The last feed of a job leaves empty strings at the end; three of them follow the signature.
 */
async function read(job: ReceiptJob): Promise<string[]> {
  const paper = new Paper()
  await paper.printReceipt(job)
  return paper.text.split('\n')
}

/**
 * The header adds up: 1234.50 − 24.69 = 1209.81, 8 % of that is 96.78, and with 0.01 of rounding
 * the total is 1306.60. The lines cover a product sold by the carton, a mere text without
 * quantity, and an amount of 4.425 that has to be rounded. The cast allows for the fields left
 * out.
 */
const source = {
  style: salesOrderReceipt,
  salesman: 'Wei Jian',
  currency: 'RM',
  width: 25,
  company: {
    comp_name: 'Kestrova Trading',
    comp_regno: null,
    comp_address: '5 Jalan Teratai',
    comp_address2: null,
    comp_tel: '03-5550',
  },
  header: {
    hd_refno: 'SO12',
    hd_trandate: '2026-12-16',
    hd_name1: 'Gaharu Lane',
    hd_add1: '18 Gaharu Lane',
    hd_add3: '10200 George Town',
    hd_add4: 'Pulau Pinang, Malaysia',
    hd_o_tel: null,
    hd_o_fax: '04-5551',
    hd_gross: 1234.5,
    hd_discount: 24.69,
    hd_percent_tax: 8,
    hd_tax: 96.78,
    hd_vat_amt: 0,
    hd_round: 0.01,
    hd_amount: 1306.6,
  },
  lines: [
    {
      dt_desc: 'Ceylon Tea Dust in a very large bag',
      dt_qty: 24,
      dt_unit: 'PKT',
      dt_amount: 60,
      dt_pvat_percent: 6,
      dt_repk_text: '|5|CTN|12.000|2.000|60.0000|60.0000|~',
    },
    { dt_desc: 'ชาซีลอน', dt_qty: 0, dt_unit: '', dt_amount: 0, dt_repk_text: null },
    { dt_desc: 'Sugar', dt_qty: 1.5, dt_unit: 'KG', dt_amount: 4.425, dt_repk_text: null },
  ],
} as unknown as ReceiptSource

const rule = '-'.repeat(30)

// State 1 adds nothing, so the rule follows the title at once.
it.each([
  [0, 'AWAITING APPROVAL'],
  [1, rule],
  [9, 'CANCELLED'],
])('says beneath the title whether a document of state %i counts', async (hd_active, text) => {
  const job = buildBluetoothReceipt({ ...source, style: taxInvoiceReceipt, header: { ...source.header, hd_active } })
  // Three rows come before the title: name, address and telephone. The two null fields of the
  // company take none.
  expect((await read(job)).slice(3, 5)).toEqual(['INVOICE', text])
})

it('writes the receipt for the Bluetooth printer', async () => {
  // The tea is stored as 24 PKT but sold as 2 cartons of 12, and prints as such. Its description
  // breaks after 25 characters, whatever stands there, and the address after 30, even within a
  // word.
  expect(await read(buildBluetoothReceipt(source))).toEqual([
    'Kestrova Trading',
    '5 Jalan Teratai',
    '03-5550',
    'SALES ORDER',
    rule,
    'Customer: Gaharu Lane',
    'Address: 18 Gaharu Lane 10200 ',
    'George Town Pulau Pinang, Mala',
    'ysia',
    'Tel/Fax: -/04-5551',
    'Salesman: Wei Jian',
    'Reference No.: SO12',
    'Date: 2026-12-16',
    rule,
    'Ceylon Tea Dust in a very',
    ' large bag',
    '   x2     (CTN)    RM 60.00',
    'ชาซีลอน                  ',
    'Sugar                    ',
    ' x1.5      (KG)     RM 4.43',
    rule,
    '   Sub Total     :      1234.50',
    '   Bill Discount    :     24.69',
    '   Tax     8.00%:        96.78',
    '   Rounding     :         0.01',
    '   Total Amt     :      1306.60',
    'Thank you.',
    '',
    'Received By',
    '',
    '',
    '',
    '',
    rule,
    "Customer's Chop & Signature",
    '',
    '',
    '',
  ])
})

it('writes whole lines for built-in printers, with the taxes of the lines where the bill has none', async () => {
  // With no tax on the whole bill the row `Tax` disappears, and the 1.20 of the lines gets a row
  // of its own. Only the tea has a rate, so the label can name it.
  const header = { ...source.header, hd_percent_tax: 0, hd_vat_amt: 1.2, hd_vat_percent: 0 }
  const texts = buildDefaultPrinterReceipt({ ...source, header }).flatMap(({ content }) => content?.text ?? [])
  // Skips the head of 14 texts: three of the company, the title, a rule, eight facts with the
  // address in three pieces, and another rule.
  expect(texts.slice(14)).toEqual([
    'Ceylon Tea Dust in a very large bag',
    'x2      (CTN)      RM 60.00',
    'ชาซีลอน',
    'Sugar',
    'x1.5      (KG)      RM 4.43',
    rule,
    'Sub Total:1234.50',
    'Bill Discount:24.69',
    'Rounding:0.01',
    'GST Amt @ 6 %1.20',
    'Total Amt:1306.60',
    'Thank you.',
    'Received By',
    rule,
    "Customer's Chop & Signature",
  ])
})

/**
 * Amounts too wide for their usual columns, and lines at 10 and 6 percent, so that no single rate
 * can be named.
 */
const large = {
  ...source,
  header: { ...source.header, hd_percent_tax: 0, hd_gross: 123456.75, hd_vat_amt: 12345.67, hd_amount: 135802.42 },
  lines: [
    { ...source.lines[2]!, dt_qty: 12000, dt_amount: 123456.7, dt_pvat_percent: 10 },
    { ...source.lines[2]!, dt_amount: 0.05, dt_pvat_percent: 6 },
  ],
}

it.each([
  [salesOrderReceipt, 'SALES ORDER'],
  [taxInvoiceReceipt, 'TAX INVOICE'],
])('breaks no amount on paper, and names none of several rates', async (style, title) => {
  const rows = await read(buildBluetoothReceipt({ ...large, style }))
  // A row of the paper takes 32 characters; the printer would break a longer one, perhaps within a
  // number.
  expect(rows.filter((row) => row.length > 32)).toEqual([])
  // Runs of blanks are reduced to one, because this test cares that the parts are whole and not
  // how the blanks are shared.
  expect(rows.map((row) => row.trim().replace(/ +/g, ' '))).toEqual(
    expect.arrayContaining([title, 'x12000 (KG) RM 123456.70', 'GST Amt : 12345.67', 'Total Amt : 135802.42']),
  )
  // The parts take 22 of 30 characters, which leaves four blanks for each of the two gaps.
  expect(await read(buildDefaultPrinterReceipt({ ...large, style }))).toContain('x12000    (KG)    RM 123456.70')
})

it('gives a PDF a line for each item and total, with its amount at the right end, and breaks no text', () => {
  const lines = layOutReceipt(buildPdfReceipt(source))
  // Joins the amount with a bar to show that it is kept apart from the text, and turns the blanks
  // that don't break into plain ones.
  const texts = lines.map(({ text, amount }) => text.replaceAll('\u00a0', ' ') + (amount ? `|${amount}` : ''))
  expect(texts.slice(4)).toEqual([
    rule,
    'Customer: Gaharu Lane',
    'Address: 18 Gaharu Lane 10200 George Town Pulau Pinang, Malaysia',
    'Tel/Fax: -/04-5551',
    'Salesman: Wei Jian',
    'Reference No.: SO12',
    'Date: 2026-12-16',
    rule,
    'Ceylon Tea Dust in a very large bag   x2 (CTN)|RM 60.00',
    'ชาซีลอน',
    'Sugar   x1.5 (KG)|RM 4.43',
    rule,
    'Sub Total:|1234.50',
    'Bill Discount:|24.69',
    'Tax 8.00%:|96.78',
    'Rounding:|0.01',
    'Total Amt:|1306.60',
    'Thank you.',
    '',
    'Received By',
    '',
    '',
    '',
    '',
    rule,
    "Customer's Chop & Signature",
    '',
    '',
  ])
})

it.each([
  [
    'goods that come back',
    { hd_gross: -111.6, hd_discount: 0, hd_vat_amt: -11.16, hd_round: -0.01, hd_amount: -122.77 },
  ],
  ['a discount', { hd_gross: 268.87, hd_discount: 28.61, hd_vat_amt: 19.71, hd_round: -0.02, hd_amount: 259.95 }],
])('gives %s every amount that its total is made of', (_, amounts) => {
  // Without a tax on the whole bill, the tax must be found in the row for the lines' own taxes,
  // also when it is negative.
  const header = { ...source.header, hd_percent_tax: 0, hd_tax: 0, ...amounts }
  const rows = layOutReceipt(buildPdfReceipt({ ...source, style: taxInvoiceReceipt, header }))
  // Starts at the sub total, as the amounts of the lines carry a currency sign and aren't numbers.
  const told = rows
    .slice(rows.findIndex(({ text }) => text.startsWith('Sub Total')))
    .flatMap(({ amount }) => amount ?? [])
  const [gross, discount, ...rest] = told.map(Number)
  const total = rest.pop()
  // Whatever stands between discount and total is added: 268.87 − 28.61 − 0.02 + 19.71 = 259.95. A
  // row that is missing or printed twice breaks the sum.
  expect((gross! - discount! + rest.reduce((sum, one) => sum + one)).toFixed(2)).toBe(total!.toFixed(2))
})

it.each([
  ['Bluetooth printers', buildBluetoothReceipt],
  ['built-in printers', buildDefaultPrinterReceipt],
  ['PDFs', buildPdfReceipt],
])('tells on %s what of an order is delivered, in the unit of its line', (_, build) => {
  const [cartons, , loose] = source.lines
  const rest = [
    { ...cartons!, dt_prdcode: 5, dt_backorder: 6 },
    { ...cartons!, dt_prdcode: 5, dt_backorder: 1, dt_repk_format: '|5|PKT|1.000000|2.6000|0.0000|~' },
    { ...loose!, dt_prdcode: 6, dt_backorder: 1.5 },
    // A second name belongs to the product above it, and what was given up was never sent.
    { ...loose!, dt_prdcode: null, dt_backorder: 0 },
    { ...loose!, dt_prdcode: 7, dt_qty: 0, dt_backorder: 0 },
  ]
  // Keeps only the texts that begin with `Delivered`. The invoice's style must give none for the
  // same lines.
  const tell = (style: typeof salesOrderReceipt) =>
    build({ ...source, style, lines: rest }).flatMap(({ content }) => content?.text?.match(/^Delivered.*/) ?? [])
  expect([tell(salesOrderReceipt), tell(taxInvoiceReceipt)]).toEqual([['Delivered: 1.5', 'Delivered: 23 PKT'], []])
})
