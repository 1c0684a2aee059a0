import { expect, it } from 'vitest'
import { layOutReceipt } from '../../../device/pdf/layOutReceipt.ts'
import { ReceiptPrinter } from '../../../device/printers/ReceiptPrinter.ts'
import { type PosBillReceipt, buildBillReceipt } from './buildBillReceipt.ts'

class Roll extends ReceiptPrinter {
  paper = ''
  print = async (text: string) => (this.paper += text)
  feed = (count: number) => this.print('\n'.repeat(count || 1))
  setSpacing = (count: number) => this.print(' '.repeat(count))
  setAlignLeft = () => this.print('')
  setAlignCenter = this.setAlignLeft
  setAlignRight = this.setAlignLeft
}

const tea = { dt_sorting: 'T1', dt_desc: 'Tea', dt_qty: 3, dt_price: 10, dt_price_net: -2, dt_amount: 28 }
const rice = { dt_sorting: 'R1', dt_desc: 'Rice', dt_qty: 0.5, dt_price: 4.5, dt_price_net: 0, dt_amount: 2.25 }
const bill = {
  comp_name: 'Seraya',
  comp_regno: null,
  st_address2: 'Klang',
  st_fax: '03-1',
  lines: [
    { ...tea, dt_pvat_type: 'Include', dt_gross_vat_amount: 1.58 },
    { ...rice, dt_pvat_type: 'Exemption', dt_gross_vat_amount: 0 },
  ],
  vat_type: 'Include',
  vat_rate: 6,
  hd_gross: 30.25,
  hd_discount: 0.04,
  hd_vat_amt: 1.58,
  hd_round: -0.01,
  hd_amount: 30.2,
  cardNumber: '',
  pymt_received_amt: 1050,
  bil_change: 1019.8,
  currency: 'RM',
} as unknown as PosBillReceipt

async function print(isReprint: boolean, changes?: Partial<PosBillReceipt>) {
  const roll = new Roll()
  await roll.printReceipt(buildBillReceipt({ ...bill, ...changes, isReprint }, 'feed'))
  return roll.paper.replace(/ +\n/g, '\n')
}

it('keeps its columns on the Bluetooth printer, and names the included tax on the first print only', async () => {
  expect(await print(false)).toContain(`Seraya
Klang
Fax: 03-1
INVOICE
--------------------------------
Desc    Price    Qty   Amount
T1-Tea
(SR)       10.00    3      28.00
             -2.00
R1-Rice
(EX)       4.50     0.5     2.25
--------------------------------
        Subtotal RM :    30.25
   Bill Discount RM :     0.04
        Rounding RM :    -0.01
Total Incl.GST@6% RM :   30.20
--------------------------------
        Received RM :  1050.00
        Change   RM :  1019.80
`)
  expect(await print(true)).toMatch(/INVOICE \(Reprint\)\n.*\n {11}Total RM : {4}30\.20\n/s)
})

const [small, large] = [14.9, 12_345.65].map((price) => ({
  lines: [
    { ...rice, dt_qty: 12, dt_price: price, dt_amount: price * 12, dt_gross_vat_amount: 0.84, dt_price_net: -price },
  ],
  hd_gross: price * 12,
  hd_amount: price * 12,
  pymt_received_amt: price * 12,
}))

it.each([
  ['small', small!, ['14.90', '178.80'], '฿'],
  ['large', large!, ['12345.65', '148147.80'], 'RM'],
])('breaks no %s amount, on a reprint neither', async (_, figures, wanted, currency) => {
  for (const cardNumber of ['', 'xxxxxx4242'])
    for (const isReprint of [false, true]) {
      const changes = { ...figures, cardNumber, currency } as unknown as Partial<PosBillReceipt>
      const lines = (await print(isReprint, changes)).split('\n')
      expect(lines.filter((line) => line.length > 32)).toEqual([])
      expect(lines.some((line) => wanted.every((figure) => line.split(/ +/).includes(figure)))).toBe(true)
      expect(lines.some((line) => / ?Total .* : +[\d.]+$/.test(line) && line.includes(` ${currency} :`))).toBe(true)
      const builtIn = buildBillReceipt({ ...bill, ...changes, isReprint }, 'builtIn')
      expect(
        builtIn.filter(({ content }) => /\d\.\d\d$/.test(content?.text ?? '') && content!.text!.length > 30),
      ).toEqual([])
    }
})

it('gives a PDF the sums at the right end, and keeps the figures of an item apart', () => {
  const lines = layOutReceipt(buildBillReceipt({ ...bill, isReprint: true }, 'pdf'))
  const texts = lines.map(({ text, amount }) => text + (amount ? `|${amount}` : ''))
  // Plain spaces would shrink to one.
  const gap = '\u00a0'.repeat(8)
  expect(texts.slice(5, 18)).toEqual([
    'T1-Tea',
    `3${gap}10.00${gap}28.00`,
    '-2.00',
    'R1-Rice',
    `0.5${gap}4.50${gap}2.25`,
    '-'.repeat(32),
    'Sub Total RM :|30.25',
    'Bill Discount RM:|0.04',
    'Rounding RM :|-0.01',
    'Total RM :|30.20',
    '-'.repeat(32),
    'Received RM :|1050.00',
    'Change RM :|1019.80',
  ])
})
