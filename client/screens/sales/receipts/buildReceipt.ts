/*
 * Turns a stored sales document into a list of print steps, in one form for each of three outputs:
 * a portable Bluetooth printer, a PDF and printers built into handsets. The builders share the
 * head, the list of totals and the way a line's unit and quantity are read, and differ in how they
 * set out columns and end rows. The Bluetooth form counts blanks itself, the PDF form hands over
 * amounts separately, and the handset form joins a row into one text. Nothing is printed here; the
 * order of the steps is the order on paper.
 */
import type { DocumentHeader } from '../../../../common/actions/sales/inventSalesOrder.ts'
import { type Amount, exact, toPlaces } from '../../../../common/rules/decimal.ts'
import { tellDelivered } from '../../../../common/rules/documentLine.ts'
import { readChosenUnit, readUnits } from '../../../../common/rules/sellingUnits.ts'
import type { StoredLine } from '../../../../common/rules/storedLines.ts'
import { cutText } from '../../../device/printers/cutText.ts'
import type { ReceiptJob, ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'
import { shareBlanks } from '../../../device/printers/shareBlanks.ts'
import type { ReceiptStyle } from './receiptStyles.ts'

/** All that stands on a receipt. */
export interface ReceiptSource {
  /**
   * Decides the title, some gaps and alignments, and whether deliveries are told.
   */
  style: ReceiptStyle
  header: DocumentHeader
  /**
   * Printed in the order given. A line without quantity is a mere text and gets no figures.
   */
  lines: readonly StoredLine[]
  /**
   * A null leaves out its line, except for the name, which then takes an empty one.
   */
  company: Readonly<Record<'comp_name' | 'comp_regno' | 'comp_address' | 'comp_address2' | 'comp_tel', string | null>>
  salesman: string
  /** Sign before the amounts of the lines. */
  currency: string
  /** Characters that a description takes; a longer one goes on in the next line. */
  width: number
}

/**
 * The receipt for the portable Bluetooth printer. The steps of a line are taken in the order in which they are written
 * down.
 */
export function buildBluetoothReceipt(source: ReceiptSource): ReceiptJob {
  const { style, lines, width, currency } = source
  // Description on its own, then three parts that form one row because only the last has a feed.
  const describe = (line: StoredLine): ReceiptLine[] => {
    const description = { align: left, content: { text: line.dt_desc, size: width, text_space: true }, feed: 1 }
    const { unit, quantity } = soldAs(line)
    const [counted, named, amount] = [`x${quantity}`, `(${unit})`, `${currency} ${money(line.dt_amount)}`]
    // Equals the sum of the five wishes below, so parts that fit their columns of 5, 8 and 10 get
    // just what they ask for. With a gap of 2, `x2`, `(CTN)` and `RM 60.00` leave 27 − 15 = 12
    // blanks, shared as 3, 2, 3, 2 and 2. A part too long for its column makes its wish negative,
    // and the others have to give way: `RM 123456.70` asks for −2.
    const free = 25 + style.quantityGap - (counted + named + amount).length
    const [before, gap, ahead, after, last] = shareBlanks(free, [
      5 - counted.length,
      style.quantityGap,
      8 - named.length,
      2,
      10 - amount.length,
    ])
    const figures = [
      { align: left, content: atRight(counted, before!), spacing: gap },
      { align: left, content: atRight(named, ahead!), spacing: after },
      { align: left, content: atRight(amount, last!), feed: 1 },
    ]
    // Needs a feed of its own, or the next line of the document would go on in the same row.
    const delivered = listDelivered(style, line).map((told) => ({ ...told, feed: 1 }))
    return line.dt_qty ? [description, ...figures, ...delivered] : [description]
  }
  return [
    ...writeHead(source).map((line) => ({ ...line, feed: 1 })),
    ...lines.flatMap(describe),
    { ...rule, feed: 1 },
    ...listTotals(source).flatMap(({ label, mark = ':', gap = 5, align = right, amount }) => {
      // Four of the 31 characters are the fixed spacings of 3 and 1. `Sub Total`, its colon and
      // `1234.50` take 17 of the other 27, so the wishes of 5 and 5 are met. `Bill Discount` with
      // `24.69` leaves only 8 for wishes of 5 and 7, and gets 4 and 4.
      const figure = money(amount)
      const [before, ahead] = shareBlanks(totalWidth - 4 - (label + mark + figure).length, [gap, 12 - figure.length])
      return [
        { align: left, spacing: 3, content: { text: label } },
        { align: left, spacing: before, content: { text: mark } },
        { align, spacing: 1, content: atRight(figure, ahead!) },
        { feed: 1 },
      ]
    }),
    ...foot,
  ]
}

/** The receipt for a PDF, whose page breaks long texts itself, between words. */
export function buildPdfReceipt(source: ReceiptSource): ReceiptJob {
  const { currency, style } = source
  const describe = (line: StoredLine): ReceiptLine[] => {
    const { unit, quantity } = soldAs(line)
    const text = line.dt_desc ?? ''
    // Blanks that don't break hold quantity and unit together when the page wraps a long
    // description. The plain blank before them is where the row may break.
    const sold = amountLine(`${text} \u00a0\u00a0x${quantity}\u00a0(${unit})`, `${currency} ${money(line.dt_amount)}`)
    return line.dt_qty ? [sold, ...listDelivered(style, line)] : [{ align: left, content: { text } }]
  }
  // Steps carry no feed up to the foot, since the layout gives each text its own line.
  return [
    ...writeHead(source, true),
    ...source.lines.flatMap(describe),
    rule,
    ...listTotals(source).map(({ label, mark, amount }) =>
      amountLine(mark ? `${label} ${mark}` : `${label}:`, money(amount)),
    ),
    ...foot,
  ]
}

/** The receipt for printers built into handsets, which end a line with each text. */
export function buildDefaultPrinterReceipt(source: ReceiptSource): ReceiptJob {
  const { style, lines, width, currency } = source
  const describe = (line: StoredLine): ReceiptLine[] => {
    const { unit, quantity } = soldAs(line)
    const parts = [`x${quantity}`, `(${unit})`, `${currency} ${money(line.dt_amount)}`]
    // Shares what is left of 30 characters between the two gaps, with at least 1 and at most 6
    // blanks in each. Parts of 15 characters would get 7 and are held to 6; parts of 22 get 4.
    const figures = parts.join(' '.repeat(Math.max(1, Math.min(6, Math.floor((30 - parts.join('').length) / 2)))))
    const texts = line.dt_qty
      ? [{ text: line.dt_desc, size: width }, { text: figures }]
      : [{ text: line.dt_desc, size: width }]
    return [...texts.map((content) => ({ align: left, content })), ...listDelivered(style, line)].map((told) => ({
      ...told,
      feed: 1,
    }))
  }
  // Has its own ending instead of `foot`, because the feeds after the thanks and after `Received
  // By` depend on the style. The totals use `plain`, as label and amount go out as one text.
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

/**
 * `as const` keeps the exact method names as types, which `align` asks for.
 */
const [left, center, right] = ['setAlignLeft', 'setAlignCenter', 'setAlignRight'] as const
/**
 * Has no feed, so that each builder can end the row in its own way. It has to stand above `foot`,
 * which reads it while the module loads.
 */
const rule: ReceiptLine = { align: center, content: { text: '-'.repeat(30) } }
const signature = "Customer's Chop & Signature"
/**
 * Shared by Bluetooth and PDF. The first feed after a text ends its row, so a feed of 5 leaves
 * four empty rows to sign in.
 */
const foot: ReceiptJob = [
  { align: center, content: { text: 'Thank you.' } },
  { feed: 2 },
  { align: left, content: { text: 'Received By' }, feed: 5 },
  { ...rule, feed: 1 },
  { align: center, content: { text: signature }, feed: 3 },
]

/**
 * Keeps the amount out of the text, so that the page can set it at the right end however the text
 * wraps.
 */
const amountLine = (text: string, amount: string): ReceiptLine => ({ align: left, content: { text, amount } })

/** Characters in the row of a total. The paper has one more; what goes beyond that is broken by the printer. */
const totalWidth = 31

/**
 * Pads by widening the field: 5 blanks before `1234.50` make a size of 12. With no blanks the text
 * just fills its field.
 */
const atRight = (text: string, blanks: number) => ({
  text,
  size: text.length + blanks,
  text_space: true,
  text_space_align: 'right' as const,
})

/**
 * Rounds as a decimal and not as a float, so 4.425 becomes 4.43.
 */
const money = (value: Amount) => exact(value).toFixed(2)
/**
 * Goes through `Number` to drop zeros at the end: 2.000 prints as 2, and 1.500 as 1.5.
 */
const count = (value: Amount) => String(Number(exact(value).toFixed(3)))

/** By `hd_active`: a document that counts nowhere must not pass for a valid one. */
const caveats: Readonly<Record<number, readonly string[]>> = { 0: ['AWAITING APPROVAL'], 9: ['CANCELLED'] }

/** Company, customer and the document's own facts. What the company doesn't have takes no line. */
function writeHead({ style, header, company, salesman }: ReceiptSource, isPdf = false): ReceiptLine[] {
  // The size of 30 matches the length of the rule.
  const line = (align: ReceiptLine['align'], text: string, size = 30): ReceiptLine => ({
    align,
    content: { text, size },
  })
  const own = [
    line(center, company.comp_name ?? ''),
    ...(['comp_regno', 'comp_address', 'comp_address2', 'comp_tel'] as const).flatMap((field) => {
      const text = company[field]
      // Only null leaves the line out; an empty text still takes a row.
      return text === null ? [] : line(center, text, field === 'comp_regno' || field === 'comp_tel' ? 25 : 30)
    }),
  ]
  // Empty parts of the address are skipped, so no double blanks arise. Other printers get address
  // and telephone cut into pieces of 30 characters, while the PDF takes each whole and wraps it. A
  // missing telephone or fax shows as a dash.
  const facts = [
    `Customer: ${header.hd_name1 ?? ''}`,
    ...cutText(
      `Address: ${[header.hd_add1, header.hd_add2, header.hd_add3, header.hd_add4].filter(Boolean).join(' ')}`,
      30,
      isPdf ? 1 : 3,
    ),
    ...cutText(`Tel/Fax: ${header.hd_o_tel ?? '-'}/${header.hd_o_fax ?? '-'}`, 30, isPdf ? 1 : 2),
    `Salesman: ${salesman}`,
    `Reference No.: ${header.hd_refno}`,
    `Date: ${header.hd_trandate.slice(0, 10)}`,
  ]
  // The caveat stands right beneath the title, above the rule. States without an entry, such as 1,
  // add nothing.
  const title = [style.title(header), ...(caveats[header.hd_active] ?? [])].map((text) => line(center, text))
  return [...own, ...title, rule, ...facts.map((text) => line(left, text)), rule]
}

interface Total {
  label: string
  /** The label on printers that take a whole line at once. */
  plain: string
  /**
   * Printed with its sign, so goods that come back show negative amounts.
   */
  amount: number
  /**
   * Stands in place of the colon after the label; the tax on the whole bill puts its rate here.
   */
  mark?: string
  /**
   * Blanks wished for between label and mark on the Bluetooth printer, 5 if not given. A long row
   * may get fewer.
   */
  gap?: number
  align?: ReceiptLine['align']
  /**
   * Alignment on built-in printers, to the right if not given, as with `align` on the Bluetooth
   * printer.
   */
  plainAlign?: ReceiptLine['align']
}

/**
 * Lists the totals in their order on paper. Sub total, discount, rounding and total are there even
 * at 0. The tax on the whole bill shows whenever it has a rate, even if it comes to 0.00, and the
 * lines' own taxes whenever their sum isn't 0, so that the rows always account for the total.
 */
function listTotals({ style, header, lines }: ReceiptSource): Total[] {
  const { hd_percent_tax, hd_vat_amt } = header
  // Lines without an amount or a rate don't count; the empty array makes `flatMap` drop them.
  const rates = new Set(lines.flatMap(({ dt_amount, dt_pvat_percent }) => (dt_amount && dt_pvat_percent) || []))
  // The rate is named only if all taxed lines share it. With 10 and 6 percent on one document, a
  // single figure would be wrong for part of the sum.
  const ownTax = rates.size === 1 ? `GST Amt @ ${count([...rates][0])} %` : 'GST Amt'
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
    ...(hd_vat_amt
      ? [
          {
            label: ownTax,
            plain: rates.size === 1 ? ownTax : `${ownTax}:`,
            align: style.taxAlign,
            plainAlign: style.plainTaxAlign,
            amount: hd_vat_amt,
          },
        ]
      : []),
    { label: 'Total Amt', plain: 'Total Amt:', amount: header.hd_amount },
  ]
}

/** Unit and quantity as they were sold, not in base units. */
function soldAs({ dt_repk_text, dt_unit, dt_qty }: StoredLine) {
  // The text of a line sold by the carton holds its unit and count, so 24 pieces print as 2 CTN.
  // Without such a text the line's own unit and quantity are used.
  const chosen = readChosenUnit(dt_repk_text)
  return { unit: chosen?.unit ?? dt_unit ?? '', quantity: count(chosen?.quantity ?? dt_qty) }
}

/** Whoever packs the rest of an order by its paper would else send again what its customer has. */
function listDelivered({ hasDeliveries }: ReceiptStyle, line: StoredLine): ReceiptLine[] {
  // Counted in base units: 24 ordered with 6 outstanding makes 18. A missing `dt_backorder` counts
  // as nothing outstanding. Rounding to six places keeps a tiny remainder from passing for a
  // delivery.
  const delivered_qty = toPlaces(exact(line.dt_qty).minus(line.dt_backorder ?? 0), 6)
  // A line without a product is a text or second name, and has no delivery of its own.
  if (!hasDeliveries || !line.dt_prdcode || delivered_qty <= 0) return []
  // With a size of 12, those 18 are told as 1.5 of the line's unit. A line without a chosen unit
  // counts in ones.
  const unit_size = readChosenUnit(line.dt_repk_text)?.size ?? 1
  // The unit that holds exactly one piece names loose quantities, as in 23 PKT; without one the
  // name stays empty.
  const stock_unit = readUnits(line.dt_repk_format).find(({ repk_qty }) => repk_qty === 1)?.repk_unit ?? ''
  return [{ align: left, content: { text: `Delivered: ${tellDelivered({ delivered_qty, unit_size, stock_unit })}` } }]
}
