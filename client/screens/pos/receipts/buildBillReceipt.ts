/*
 * Turns a saved bill into the list of lines that a receipt printer or the PDF layout works
 * through. The form decides the body: the Bluetooth printer gets columns put together from several
 * texts with blanks counted for 32 characters, the others get one text for each line. Both bodies
 * take their taxes from the same function, so they agree on what is on top and what the prices
 * hold. Heading, body and foot are then joined in that order, and nothing here prints or changes
 * the bill.
 */
import type { TillHeader, TillLine } from '../../../../common/actions/pos/posSaveBill.ts'
import { exact, toPlaces } from '../../../../common/rules/decimal.ts'
import { showPrice } from '../../../../common/rules/showPrice.ts'
import { taxOnTop } from '../../../../common/rules/tillBill.ts'
import type { ReceiptJob, ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'
import { shareBlanks } from '../../../device/printers/shareBlanks.ts'
import { showMoney, showQuantity } from '../tillFigures.ts'
import {
  buildHeading,
  centre,
  dashes,
  fed,
  left,
  type Letterhead,
  type ReceiptForm,
  right,
  withAmount,
} from './receiptLines.ts'

/** All that the receipt of a bill tells. */
export interface PosBillReceipt extends Letterhead, TillHeader {
  isReprint: boolean
  lines: readonly TillLine[]
  /** The debtor's tax type: "Include" when the prices hold their taxes. */
  vat_type?: string | null
  /** Masked; empty for cash. */
  cardNumber: string
  pymt_received_amt: number
  bil_change: number
  date: string
  cr_code: string
  st_code: string
  /** Sign of the company's money. */
  currency: string
}

/** The receipt of a bill for a kind of printer, or for a PDF. */
export function buildBillReceipt(bill: PosBillReceipt, form: ReceiptForm): ReceiptJob {
  // A reprint differs in more than its title: it also changes tax codes, column widths and item
  // names further down. The fax number is left out in one case, the first print in the "builtIn"
  // form.
  const { isReprint } = bill
  const title = !isReprint ? 'INVOICE' : form === 'builtIn' ? 'INVOICE(REPRINT)' : 'INVOICE (Reprint)'
  return [
    ...buildHeading(bill, title, form, isReprint || form !== 'builtIn'),
    ...(form === 'feed' ? inColumns(bill) : inWholeLines(bill, form)),
    ...(form === 'builtIn' ? shortFoot(bill) : foot(bill)),
  ]
}

/**
 * A bill's tax that comes on top, the one rate at which its prices hold theirs, and what they hold where the debtor's
 * type or several rates leave that untold.
 */
export function taxesOf({ lines, hd_gross, hd_discount, hd_round, hd_amount, hd_vat_amt, vat_type }: PosBillReceipt) {
  const onTop = taxOnTop({ subTotal: hd_gross, discount: hd_discount, rounding: hd_round, total: hd_amount })
  // Lines without tax do not count, so an exempt item beside goods at 6% leaves 6 as the one rate.
  // Equal rates fall together in the set.
  const rates = new Set(lines.flatMap((line) => (line.dt_gross_vat_amount ? line.dt_pvat_percent : [])))
  const rate = vat_type === 'Include' && rates.size === 1 ? [...rates][0] : undefined
  // With one known rate nothing is left to tell, so this is 0. Otherwise it is the bill's tax less
  // the part on top: 1.58 less 0 gives 1.58, and a tax that is wholly on top gives 0, which prints
  // no line.
  return { onTop, rate, held: rate ? 0 : toPlaces(exact(hd_vat_amt).minus(onTop), 2) }
}

/**
 * The long rule brings its own line feed and the short one has none, because the printers that use
 * it end a line with each text.
 */
const longRule = fed(centre(dashes(32)))
const shortRule = centre(dashes(30))
const nameOf = (line: TillLine) => `${line.dt_sorting}-${line.dt_desc}`

/** Characters that the Bluetooth printer puts in a line. */
const paperWidth = 32

/** Items, totals and payment on a printer that puts texts side by side. */
function inColumns(bill: PosBillReceipt): ReceiptLine[] {
  const { currency } = bill
  // Price, quantity and amount behind what a line begins with; long figures take the blanks between them, but for one.
  const columns = (begun: number, indent: number, [price, quantity, amount]: readonly [string, string, string]) => {
    // For "(SR)", 10.00, 3 and 28.00 this is 32 - 4 - 11 = 17. A first print wishes for 7, 4 and 6
    // blanks, which is just that; a reprint wishes for 7, 7 and 6, so shareBlanks has to fit 20
    // into 17.
    const free = paperWidth - begun - (price + quantity + amount).length
    const [before, afterPrice, afterQuantity] = shareBlanks(free, [
      indent,
      Math.max(1, (bill.isReprint ? 12 : 9) - price.length),
      Math.max(1, 12 - (quantity + amount).length),
    ])
    // The blanks before the amount belong to its own width, filled from the left, while the two
    // gaps before it are spacing.
    return [
      { spacing: before },
      { ...left(price), spacing: afterPrice },
      left(quantity),
      fed(right(amount, amount.length + afterQuantity!, 'before')),
    ]
  }
  const netOf = (line: TillLine) => showMoney(line.dt_price_net)
  const item = (line: TillLine) => {
    // An empty code still takes its 4 characters, which keeps the columns in line; only undefined
    // gives them up, and the figures then have the whole width.
    const code = taxCode(bill, line)
    return [
      left(nameOf(line), 30, 'after'),
      { feed: 1 },
      ...(code === undefined ? [] : [left(code, 4, 'after')]),
      ...columns(code === undefined ? 0 : 4, 7, [
        showPrice(line.dt_price),
        showQuantity(line.dt_qty),
        showMoney(line.dt_amount),
      ]),
      ...(line.dt_price_net
        ? [{ spacing: 11 }, fed(right(netOf(line), Math.max(7, netOf(line).length), 'before'))]
        : []),
    ]
  }
  // Label and amount on one line, or on two when they would leave no blank between them. "Subtotal
  // RM :" is filled to 21 and 30.25 to 9. A long figure narrows the label first: with 11
  // characters the label gets 18 and the figure 12, so the line still ends at 30.
  const sum = (label: string, amount: number) => {
    const figure = showMoney(amount)
    if (label.length + figure.length >= paperWidth) return [fed(left(label)), fed(right(figure))]
    const width = Math.max(label.length, Math.min(21, 29 - figure.length))
    return [left(label, width, 'before'), fed(left(figure, Math.max(30 - width, figure.length + 1), 'before'))]
  }
  const { onTop, rate, held } = taxesOf(bill)
  const paid = showMoney(bill.pymt_received_amt)
  // The rate is named on a first print only. A reprint says plain "Total", and as `held` is 0 when
  // there is one rate, it does not tell the included tax at all.
  const namesRate = !bill.isReprint && bill.hd_vat_amt > 0 && rate
  // The column titles go through the same function as the figures, so a change of widths moves
  // both.
  return [
    left('Desc', 6, 'after'),
    ...columns(6, 2, ['Price', 'Qty', 'Amount']),
    ...bill.lines.flatMap(item),
    longRule,
    ...sum(`Subtotal ${currency} :`, bill.hd_gross),
    ...sum(`Bill Discount ${currency} :`, bill.hd_discount),
    ...(onTop ? sum(`GST ${currency} :`, onTop) : []),
    ...sum(`Rounding ${currency} :`, bill.hd_round),
    ...sum(namesRate ? `Total Incl.GST@${rate}% ${currency} :` : `Total ${currency} :`, bill.hd_amount),
    ...(held ? sum(`Incl. GST ${currency} :`, held) : []),
    longRule,
    ...(bill.cardNumber
      ? [
          left('Payment Type:', 21, 'after'),
          fed(left('CREDIT CARD')),
          left('Credit Card No:', 21, 'after'),
          fed(left(bill.cardNumber)),
          left(`Total ${currency} :`, 21, 'after'),
          fed(right(paid, Math.max(9, paid.length), 'before')),
        ]
      : [...sum(`Received ${currency} :`, bill.pymt_received_amt), ...sum(`Change   ${currency} :`, bill.bil_change)]),
  ]
}

/** Nothing where a line has no place for a code. */
function taxCode(bill: PosBillReceipt, { dt_pvat_type, dt_gross_vat_amount: tax }: TillLine): string | undefined {
  // A reprint goes by the debtor's tax type for the whole bill, a first print by the type of each
  // line.
  if ((bill.isReprint ? bill.vat_type : dt_pvat_type) === 'Exemption') return '(EX)'
  return tax < 0 ? undefined : tax ? '(SR)' : ''
}

/** The same where every text is a line. */
function inWholeLines(bill: PosBillReceipt, form: ReceiptForm): ReceiptLine[] {
  const { currency } = bill
  const { onTop, held } = taxesOf(bill)
  // A PDF starts its texts at the left with the 32 character rule; built-in printers get them at
  // the right with the rule of 30.
  const [place, rule] = form === 'pdf' ? [left, longRule] : [right, shortRule]
  const sum = (label: string, amount: number) => withAmount(place(label), showMoney(amount))
  const figuresOf = ({ dt_qty, dt_price, dt_amount }: TillLine) => {
    const figures = [showQuantity(dt_qty), showPrice(dt_price), showMoney(dt_amount)]
    // Two equal gaps share what 30 characters leave, with 8 wished for each. Figures of 11
    // characters leave 9 for each, enough for the 8; figures of 23 leave only 3. The PDF does not
    // use this result.
    const [gap] = shareBlanks(Math.floor((30 - figures.join('').length) / 2), [8])
    // In a PDF, plain spaces would shrink to one.
    return figures.join((form === 'pdf' ? '\u00a0' : ' ').repeat(form === 'pdf' ? 8 : gap!))
  }
  const item = (line: TillLine) => [
    left(bill.isReprint ? nameOf(line) : line.dt_desc, 30, 'after'),
    right(figuresOf(line), 30),
    ...(line.dt_price_net ? [right(showMoney(line.dt_price_net), 30)] : []),
  ]
  return [
    ...bill.lines.flatMap(item),
    rule,
    sum(`Sub Total ${currency} :`, bill.hd_gross),
    sum(`Bill Discount ${currency}:`, bill.hd_discount),
    ...(onTop ? [sum(`GST ${currency} :`, onTop)] : []),
    sum(`Rounding ${currency} :`, bill.hd_round),
    sum(`Total ${currency} :`, bill.hd_amount),
    ...(held ? [sum(`Incl. GST ${currency} :`, held)] : []),
    rule,
    ...(bill.cardNumber
      ? [
          place('Payment Type: CREDIT CARD'),
          place(`Credit Card No:${bill.cardNumber}`),
          sum(`Total ${currency} :`, bill.pymt_received_amt),
        ]
      : [sum(`Received ${currency} :`, bill.pymt_received_amt), sum(`Change ${currency} :`, bill.bil_change)]),
  ]
}

/**
 * Shared by both feet, which differ in how they end and cut these lines.
 */
const whereSold = (bill: PosBillReceipt) => [
  `Operator : ${bill.user_login_name}`,
  `Counter : ${bill.cr_code}`,
  `Store : ${bill.st_code}`,
]

const foot = (bill: PosBillReceipt): ReceiptLine[] => [
  longRule,
  ...[`Bill No : ${bill.hd_refno}`, `Date     : ${bill.date}`, ...whereSold(bill)].map((text) => fed(left(text))),
  longRule,
  { feed: 0 },
  centre('THANK YOU. PLEASE COME AGAIN.'),
  { feed: 3 },
]

/**
 * Here the texts carry widths but no feeds, as the printer ends each line by itself.
 */
const shortFoot = (bill: PosBillReceipt): ReceiptLine[] => [
  shortRule,
  left(`Bill No.: ${bill.hd_refno}`, 30),
  left(`Date : ${bill.date}`, 30),
  ...whereSold(bill).map((text) => left(text, 35)),
  shortRule,
  centre('THANK YOU.PLEASE COME AGAIN.'),
  { feed: 2 },
]
