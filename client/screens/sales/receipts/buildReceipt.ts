import type { DocumentHeader } from '../../../../common/actions/sales/inventSalesOrder.ts'
import { type Amount, exact } from '../../../../common/rules/decimal.ts'
import { readChosenUnit } from '../../../../common/rules/sellingUnits.ts'
import type { StoredLine } from '../../../../common/rules/storedLines.ts'
import type { ReceiptJob, ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'
import type { ReceiptStyle } from './receiptStyles.ts'

/** All that stands on a receipt. */
export interface ReceiptSource {
  style: ReceiptStyle
  header: DocumentHeader
  lines: readonly StoredLine[]
  company: Readonly<Record<'comp_name' | 'comp_regno' | 'comp_address' | 'comp_address2' | 'comp_tel', string | null>>
  salesman: string
  /** Characters that a description takes; a longer one goes on in the next line. */
  width: number
}

/**
 * The receipt for the portable Bluetooth printer, and for a PDF. The steps of a line are taken in the order in which
 * they are written down.
 */
export function buildBluetoothReceipt(source: ReceiptSource): ReceiptJob {
  const { style, lines, width } = source
  const describe = (line: StoredLine): ReceiptLine[] => {
    const description = { align: left, content: { text: line.dt_desc, size: width, text_space: true }, feed: 1 }
    const { unit, quantity } = soldAs(line)
    const figures = [
      { align: left, content: atRight(`x${quantity}`, 5), spacing: style.quantityGap },
      { align: left, content: atRight(`(${unit})`, 8), spacing: 2 },
      { align: left, content: atRight(`RM ${money(line.dt_amount)}`, 10), feed: 1 },
    ]
    return line.dt_qty ? [description, ...figures] : [description]
  }
  return [
    ...writeHead(source).map((line) => ({ ...line, feed: 1 })),
    ...lines.flatMap(describe),
    { ...rule, feed: 1 },
    ...listTotals(source).flatMap(({ label, mark = ':', gap = 5, align = right, amount }) => [
      { align: left, spacing: 3, content: { text: label } },
      { align: left, spacing: gap, content: { text: mark } },
      { align, spacing: 1, content: atRight(money(amount), 12) },
      { feed: 1 },
    ]),
    { align: center, content: { text: 'Thank you.' } },
    { feed: 2 },
    { align: left, content: { text: 'Received By' }, feed: 5 },
    { ...rule, feed: 1 },
    { align: center, content: { text: signature }, feed: 3 },
  ]
}

/** The receipt for printers built into handsets, which end a line with each text. */
export function buildDefaultPrinterReceipt(source: ReceiptSource): ReceiptJob {
  const { style, lines, width } = source
  const describe = (line: StoredLine): ReceiptLine[] => {
    const { unit, quantity } = soldAs(line)
    const figures = `x${quantity}${' '.repeat(6)}(${unit})${' '.repeat(6)}RM ${money(line.dt_amount)}`
    const texts = line.dt_qty
      ? [
          { text: line.dt_desc, size: width },
          { text: figures, size: 30 },
        ]
      : [{ text: line.dt_desc, size: width }]
    return texts.map((content) => ({ align: left, content, feed: 1 }))
  }
  return [
    ...writeHead(source),
    ...lines.flatMap(describe),
    rule,
    ...listTotals(source).map(({ plain, plainAlign = right, amount }) => ({
      align: plainAlign,
      content: { text: plain + money(amount) },
    })),
    { align: center, content: { text: 'Thank you.' } },
    ...(style.thanksFeed ? [{ feed: style.thanksFeed }] : []),
    { align: left, content: { text: 'Received By' }, feed: style.receivedFeed },
    rule,
    { align: center, content: { text: signature }, feed: 3 },
  ]
}

const [left, center, right] = ['setAlignLeft', 'setAlignCenter', 'setAlignRight'] as const
/** Exactly this long: a PDF begins a new section at each. */
const rule: ReceiptLine = { align: center, content: { text: '-'.repeat(30) } }
const signature = "Customer's Chop & Signature"

const atRight = (text: string, size: number) => ({ text, size, text_space: true, text_space_align: 'right' as const })
const money = (value: Amount) => exact(value).toFixed(2)
const count = (value: Amount) => String(Number(exact(value).toFixed(3)))

/** Company, customer and the document's own facts. What the company doesn't have takes no line. */
function writeHead({ style, header, company, salesman }: ReceiptSource): ReceiptLine[] {
  const line = (align: ReceiptLine['align'], text: string, size = 30): ReceiptLine => ({
    align,
    content: { text, size },
  })
  const own = [
    line(center, company.comp_name ?? ''),
    ...(['comp_regno', 'comp_address', 'comp_address2', 'comp_tel'] as const).flatMap((field) => {
      const text = company[field]
      return text === null ? [] : line(center, text, field === 'comp_regno' || field === 'comp_tel' ? 25 : 30)
    }),
  ]
  const facts = [
    `Customer: ${header.hd_name1 ?? ''}`,
    ...cut(`Address: ${[header.hd_add1, header.hd_add2, header.hd_add3, header.hd_add4].filter(Boolean).join(' ')}`, 2),
    ...cut(`Tel/Fax: ${header.hd_o_tel ?? '-'}/${header.hd_o_fax ?? '-'}`, 1),
    `Salesman: ${salesman}`,
    `Reference No.: ${header.hd_refno}`,
    `Date: ${header.hd_trandate.slice(0, 10)}`,
  ]
  return [...own, line(center, style.title(header)), rule, ...facts.map((text) => line(left, text)), rule]
}

/** Lines of 30 characters; the last of them takes what is left. */
const cut = (text: string, most: number): string[] =>
  text.length > 30 && most ? [text.slice(0, 30), ...cut(text.slice(30), most - 1)] : [text]

interface Total {
  label: string
  /** The label on printers that take a whole line at once. */
  plain: string
  amount: number
  mark?: string
  gap?: number
  align?: ReceiptLine['align']
  plainAlign?: ReceiptLine['align']
}

function listTotals({ style, header }: ReceiptSource): Total[] {
  const { hd_percent_tax, hd_vat_amt } = header
  const ownTax = `GST Amt @ ${count(header.hd_vat_percent)} %`
  return [
    { label: 'Sub Total', plain: 'Sub Total:', amount: header.hd_gross },
    { label: 'Bill Discount', plain: 'Bill Discount:', amount: header.hd_discount },
    ...(hd_percent_tax > 0
      ? [
          {
            label: 'Tax',
            mark: `${money(hd_percent_tax)}%:`,
            plain: `Tax(${money(hd_percent_tax)})%:`,
            amount: header.hd_tax,
          },
        ]
      : []),
    { label: 'Rounding', plain: 'Rounding:', gap: style.roundingGap, amount: header.hd_round },
    ...(hd_vat_amt > 0
      ? [{ label: ownTax, plain: ownTax, align: style.taxAlign, plainAlign: style.plainTaxAlign, amount: hd_vat_amt }]
      : []),
    { label: 'Total Amt', plain: 'Total Amt:', amount: header.hd_amount },
  ]
}

/** Unit and quantity as they were sold, not in base units. */
function soldAs({ dt_repk_text, dt_unit, dt_qty }: StoredLine) {
  const chosen = readChosenUnit(dt_repk_text)
  return { unit: chosen?.unit ?? dt_unit ?? '', quantity: count(chosen?.quantity ?? dt_qty) }
}
