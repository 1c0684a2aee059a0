/*
 * Checks the layout of a bill's receipt in its three forms against one small bill with two items.
 * For the Bluetooth form a fake printer gathers the paper as one text, so that blanks and line
 * ends can be compared exactly; the PDF form goes through the real layout, and the built-in form
 * is checked on the receipt lines themselves. Each case changes just the fields that it is about.
 */
import { expect, it } from 'vitest'
import { layOutReceipt } from '../../../device/pdf/layOutReceipt.ts'
import { ReceiptPrinter } from '../../../device/printers/ReceiptPrinter.ts'
import { type PosBillReceipt, buildBillReceipt } from './buildBillReceipt.ts'

/**
 * Keeps what would be printed in a string. Alignment adds nothing to it, so a text stands where
 * spacing and filling alone have put it.
 */
class Roll extends ReceiptPrinter {
  paper = ''
  print = async (text: string) => (this.paper += text)
  /**
   * A feed of 0 still ends the line, as `count || 1` makes it 1.
   */
  feed = (count: number) => this.print('\n'.repeat(count || 1))
  setSpacing = (count: number) => this.print(' '.repeat(count))
  setAlignLeft = () => this.print('')
  setAlignCenter = this.setAlignLeft
  setAlignRight = this.setAlignLeft
}

const tea = { dt_sorting: 'T1', dt_desc: 'Tea', dt_qty: 3, dt_price: 10, dt_price_net: -2, dt_amount: 28 }
const rice = { dt_sorting: 'R1', dt_desc: 'Rice', dt_qty: 0.5, dt_price: 4.5, dt_price_net: 0, dt_amount: 2.25 }
/**
 * The sums agree: 28 + 2.25 = 30.25, less 0.04 and 0.01 is 30.20, and 1050 less that is 1019.80.
 * The 1.58 is the 6% held in 28.00.
 */
const bill = {
  comp_name: 'Seraya',
  comp_regno: null,
  st_address2: 'Klang',
  st_fax: '03-1',
  lines: [
    { ...tea, dt_pvat_type: 'Include', dt_pvat_percent: 6, dt_gross_vat_amount: 1.58 },
    { ...rice, dt_pvat_type: 'Exemption', dt_pvat_percent: 0, dt_gross_vat_amount: 0 },
  ],
  vat_type: 'Include',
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
  // Blanks at line ends come from filling and cannot be seen on paper, so the expected texts leave
  // them out.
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
  // The label is filled to 21 characters and the amount to 9, hence 11 blanks before "Total RM :"
  // and 4 before 30.20.
  expect(await print(true)).toMatch(/INVOICE \(Reprint\)\n.*\n {11}Total RM : {4}30\.20\n/s)
})

it('tells the tax that its goods bear: no one rate where they have several', async () => {
  const taxed = (dt_pvat_percent: number, dt_gross_vat_amount: number) => ({
    ...bill.lines[0]!,
    dt_pvat_percent,
    dt_gross_vat_amount,
  })
  const totalsOf = async (lines: PosBillReceipt['lines'], isReprint = false) =>
    (await print(isReprint, { lines })).match(/^ *(Total|Incl\.).*/gm)!.map((line) => line.trim().replace(/ +/g, ' '))
  // The untaxed rice does not count as a second rate, so 10% is still the only one.
  expect(await totalsOf([taxed(10, 1.58), bill.lines[1]!])).toEqual(['Total Incl.GST@10% RM : 30.20'])
  // The two taxes add up to the bill's 1.58, which is then told as a sum without a rate.
  const several = [taxed(6, 1.13), taxed(10, 0.45)]
  for (const isReprint of [false, true])
    expect(await totalsOf(several, isReprint)).toEqual(['Total RM : 30.20', 'Incl. GST RM : 1.58'])
})

it.each([
  [14.9, 12, 178.8, '฿'],
  // A weight of more than a thousand, a car, and what a kitchen costs in rupiah.
  [99.95, 12.345, 1233.88, 'RM'],
  [123_456.5, 10, 1_234_565, 'RM'],
  [1_234_567.8, 12, 14_814_813.6, 'Rp'],
])('breaks and joins no figures of %d a piece, on a reprint neither', async (dt_price, dt_qty, sum, currency) => {
  const wanted = [dt_price.toFixed(2), String(dt_qty), sum.toFixed(2)]
  // The net figure is as long as the price with a minus before it, which tries the width of that
  // line as well.
  const line = { ...rice, dt_qty, dt_price, dt_amount: sum, dt_gross_vat_amount: 0.84, dt_price_net: -dt_price }
  const figures = { lines: [line], hd_gross: sum, hd_amount: sum, pymt_received_amt: sum }
  for (const cardNumber of ['', 'xxxxxx4242'])
    for (const isReprint of [false, true]) {
      const changes = { ...figures, cardNumber, currency } as unknown as Partial<PosBillReceipt>
      const paper = await print(isReprint, changes)
      const lines = paper.split('\n')
      expect(lines.filter((line) => line.length > 32)).toEqual([])
      // One line must hold price, quantity and amount as separate words: a cut figure or two
      // joined ones would not be found.
      expect(lines.some((line) => wanted.every((figure) => line.split(/ +/).includes(figure)))).toBe(true)
      expect(paper.replace(/\s+/g, ' ')).toMatch(new RegExp(` Total (Incl\\S+ )?${currency} : ${wanted[2]!} `))
      const builtIn = buildBillReceipt({ ...bill, ...changes, isReprint }, 'builtIn')
      // In this form each text is a line of its own, so one that ends in a figure must fit in 30
      // characters.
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
  // The first five lines are the heading: name, address, fax, title and rule.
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
