import { beforeEach, expect, it } from 'vitest'
// Takes the place of the device shell, so it comes before all that asks for one.
import { simulatedDevice as device } from '../simulated/simulatedDevice.ts'
import { Printing } from './Printing.ts'
import { printers } from './printers.ts'
import type { ReceiptJob } from './ReceiptPrinter.ts'

const { HPM200, SANLAN, z90 } = printers

beforeEach(async () => {
  Object.assign(device, { connectedPrinter: '1', printed: [], told: [], failures: {} })
  HPM200.setDeviceInfo('', '', '')
  await HPM200.setCodePage(HPM200.toUTF8)
  device.printed = []
})

/** The bytes of a text in its own letters, for expectations that can be read. */
const ascii = (text: string) => Buffer.from(text, 'latin1').toString('hex')
const readPaper = () => new TextDecoder('windows-874').decode(Buffer.from(device.printed.join(''), 'hex'))
const lowEnergyPrinter = ['2', '000018f0-0000-1000-8000-00805f9b34fb', '00002af1-0000-1000-8000-00805f9b34fb']

const receipt: ReceiptJob = [
  { align: 'setAlignCenter', content: { text: 'INVOICE', size: 30 }, feed: 1 },
  { align: 'setAlignLeft', content: { text: 'x2', size: 5, text_space: true, text_space_align: 'right' }, spacing: 2 },
  { align: 'setAlignRight', content: { text: 'น้ำ 7.5', size: 9, text_space: true }, feed: 0 },
  { feed: 3 },
]

it.each([
  ['serial', []],
  ['low energy', lowEnergyPrinter],
])('prints a receipt over a %s link', async (_, [id = '', service = '', characteristic = '']) => {
  HPM200.setDeviceInfo(id, service, characteristic)
  expect(await HPM200.printReceipt(receipt)).toBe(true)
  const [centre, left, right] = ['1b6131', '1b6130', '1b6132']
  expect(device.printed).toEqual([
    centre,
    ascii('INVOICE'),
    '0a',
    left,
    ascii('   x2'),
    ascii('  '),
    right,
    `b9e9d3${ascii(' 7.5  ')}`,
    '0a',
    '0a0a0a',
  ])
})

it.each([
  {
    name: 'SANLAN',
    printer: SANLAN,
    first: 'open',
    last: 'close',
    print: (text: string) => ['sendTxt', text, 'GB18030'],
  },
  { name: 'z90', printer: z90, first: 'init', last: 'exit', print: (text: string) => ['print', text] },
])('prints a receipt on the built-in printer $name', async ({ printer, first, last, print }) => {
  await expect(printer.connect()).rejects.toThrow('not ready')
  await printer.init('/dev/ttyS1', 115_200, 'zh-tw')
  await printer.connect()
  expect(await printer.printReceipt(receipt)).toBe(true)
  await printer.disconnect()
  const lines = [['align', 'center'], print('INVOICE'), print('\n'), ['align', 'left'], print('   x2'), print('  ')]
  expect(device.told).toEqual([
    [first],
    ...lines,
    ['align', 'right'],
    print('น้ำ 7.5  '),
    print('\n'),
    print('\n\n\n'),
    [last],
  ])
})

it.each<[string, ReceiptJob, string]>([
  [
    'cuts a long text into lines of its width and leaves the rest of the line',
    [{ content: { text: 'abcde', size: 2 }, feed: 5 }],
    'ab\ncd\ne\n',
  ],
  [
    'counts no mark that stands on a letter, and begins no line with one',
    [{ content: { text: 'กี่กี่น้ำ', size: 3 } }],
    'กี่กี่\nน้ำ\n',
  ],
  [
    'begins each line of an address anew',
    [{ content: { text: '1 Jalan Ru\nPenang', size: 9 } }],
    '1 Jalan R\nu\nPenang\n',
  ],
  ['leaves a text as long as its width', [{ content: { text: 'ab', size: 2, text_space: true }, feed: 1 }], 'ab\n'],
  ['prints an amount behind its text', [{ content: { text: 'Total:', amount: '9.00', size: 8 } }], 'Total:9.\n00\n'],
  ['fills an empty text', [{ content: { text: '', size: 4, text_space: true } }], '    '],
  ['ignores a width that is none', [{ content: { text: 'abc', size: Number.NaN, text_space: true } }], 'abc'],
  ['ends a line at a missing text', [{ content: { text: null, size: 2 }, feed: 1 }, { content: { text: 'x' } }], 'x'],
  [
    'takes the steps in their order',
    [
      { spacing: 1, content: { text: 'a' } },
      { content: { text: 'b' }, spacing: 1 },
    ],
    ' ab ',
  ],
  [
    'prints the same lines twice',
    [receipt[0]!, receipt[0]!].map(({ content, feed }) => ({ content, feed })),
    'INVOICE\nINVOICE\n',
  ],
])('%s', async (_, job, text) => {
  expect(await HPM200.printReceipt(job)).toBe(true)
  expect(readPaper()).toBe(text)
})

it('stops at the first line that fails and says so', async () => {
  const unknown = { align: 'setAlignTop', content: { text: 'b' } } as never
  expect(await HPM200.printReceipt([{ content: { text: 'a' } }, unknown, { content: { text: 'c' } }])).toBe(false)
  expect(device.printed).toEqual([ascii('a')])
  expect(await HPM200.printReceipt([])).toBe(false)
  device.connectedPrinter = undefined
  expect(await HPM200.printReceipt(receipt)).toBe(false)
})

it('prints 200 Thai lines whole and in order while another receipt waits', async () => {
  // Longer than a packet of the low energy link.
  const lines = Array.from({ length: 200 }, (_, index) => `${index + 1} ก๋วยเตี๋ยวเรือน้ำตกหมูเนื้อพิเศษ`)
  for (const [id = '', service = '', characteristic = ''] of [[], lowEnergyPrinter]) {
    HPM200.setDeviceInfo(id, service, characteristic)
    device.printed = []
    const jobs = [lines.map((text) => ({ content: { text }, feed: 1 })), [{ content: { text: 'next' } }]]
    expect(await Promise.all(jobs.map((job) => HPM200.printReceipt(job)))).toEqual([true, true])
    expect(readPaper()).toBe(`${lines.join('\n')}\nnext`)
  }
})

it('sends modes, code pages and letters of the Bluetooth printer', async () => {
  await HPM200.setUnderlineMode()
  await HPM200.setDefaultMode()
  await HPM200.setDoubleHeightMode()
  await HPM200.setDoubleWidthMode()
  await HPM200.setDefaultMode()
  expect(device.printed).toEqual(['1b2d32', '1b2100', '1b2d30', '1b2110', '1b2120', '1b2100'])
  await HPM200.setAlignRight()
  await HPM200.setUnderlineMode()
  // A command that didn't arrive has changed nothing.
  HPM200.setDeviceInfo('gone', 'service', 'place')
  device.failures = { 'BluetoothLe.writeWithoutResponse': 'Not connected' }
  await expect(HPM200.setDoubleWidthMode()).rejects.toThrow()
  expect([HPM200.getPrintingMode(), HPM200.getPrintingAlign(), HPM200.getCodePage()]).toEqual([
    'underline',
    'right',
    253,
  ])
  expect(HPM200.getPrintingDeviceInfo()).toEqual({
    'Device ID': 'gone',
    'Device Service': 'service',
    'Device Characteristic': 'place',
  })
  HPM200.setDeviceInfo('', '', '')
  device.printed = []
  expect([await HPM200.feed(-1), await HPM200.feed(Number.NaN), await HPM200.setSpacing(0)]).toEqual([1, 1, 0])
  for (const page of [HPM200.toThai, HPM200.toDefault]) {
    await HPM200.setCodePage(page)
    await HPM200.print('ก๛A')
  }
  expect(device.printed).toEqual(['0a', '0a', '1b741a', 'a1fb41', '1b7400', '3f3f41'])
})

it('chooses the character set of built-in printers and refuses what they lack', async () => {
  const charsetOf = async (language: string) =>
    ((await SANLAN.init('', 0, language)).printer as unknown as { charset: string }).charset
  expect(await Promise.all(['utf-8', 'en-us', 'zh-cn', ''].map(charsetOf))).toEqual([
    'utf-8',
    'CP437',
    'GB18030',
    'GB18030',
  ])
  expect(new Printing('other', 'utf-8').printer).toMatchObject({ charset: 'GB18030' })
  expect(() => new Printing('z90', '').printer.underline(true)).toThrow('"underline" must be overrided')
  device.failures = { 'SunmiPrinterHelper.open': 'No paper' }
  expect([await SANLAN.testPrint('', 0, 'utf-8'), await z90.testPrint('', 0, '')]).toEqual([false, true])
  expect(device.told.map(([call]) => call)).toEqual(['init', 'print', 'print', 'exit'])
})

it('lets no character of a name become a command of the Bluetooth printer, nor a letter of another script', () => {
  expect(Buffer.from(HPM200.parsePrintData('上丛Đě\x1bp é\r\n')).toString('latin1')).toBe('?????p ?\r\n')
})
