import type { TillHeader, TillLine } from '../../../../common/actions/pos/posSaveBill.ts'
import { exact, toPlaces } from '../../../../common/rules/decimal.ts'
import { taxOnTop } from '../../../../common/rules/tillBill.ts'
import type { ReceiptJob, ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'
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
  /** The debtor's tax, on top of the prices or in them; the first print names a rate that they include. */
  vat_type?: string | null
  vat_rate?: number | null
  /** Masked; empty for cash. */
  cardNumber: string
  pymt_received_amt: number
  bil_change: number
  date: string
  user_login_name: string
  cr_code: string
  st_code: string
}

/** The receipt of a bill for a kind of printer, or for a PDF. */
export function buildBillReceipt(bill: PosBillReceipt, form: ReceiptForm): ReceiptJob {
  const { isReprint } = bill
  const title = !isReprint ? 'INVOICE' : form === 'builtIn' ? 'INVOICE(REPRINT)' : 'INVOICE (Reprint)'
  return [
    ...buildHeading(bill, title, form, isReprint || form !== 'builtIn'),
    ...(form === 'feed' ? inColumns(bill) : inWholeLines(bill, form)),
    ...(form === 'builtIn' ? shortFoot(bill) : foot(bill)),
  ]
}

/** A bill's tax that comes on top, and what its prices hold although the debtor's type doesn't say so. */
export function taxesOf({ hd_gross, hd_discount, hd_round, hd_amount, hd_vat_amt, vat_type }: PosBillReceipt) {
  const onTop = taxOnTop({ subTotal: hd_gross, discount: hd_discount, rounding: hd_round, total: hd_amount })
  return { onTop, held: vat_type === 'Include' ? 0 : toPlaces(exact(hd_vat_amt).minus(onTop), 2) }
}

const longRule = fed(centre(dashes(32)))
const shortRule = centre(dashes(30))
const nameOf = (line: TillLine) => `${line.dt_sorting}-${line.dt_desc}`

/** Items, totals and payment on a printer that puts texts side by side. */
function inColumns(bill: PosBillReceipt): ReceiptLine[] {
  const columns = (price: string, quantity: string, amount: string) => [
    { ...left(price, 7, 'after'), spacing: bill.isReprint ? 5 : 2 },
    { ...left(quantity, 3, 'after'), spacing: 2 },
    fed(right(amount, 7, 'before')),
  ]
  const item = (line: TillLine) => [
    left(nameOf(line), 30, 'after'),
    { feed: 1 },
    ...taxCode(bill, line),
    { spacing: 7 },
    ...columns(showMoney(line.dt_price), showQuantity(line.dt_qty), showMoney(line.dt_amount)),
    ...(line.dt_price_net ? [{ spacing: 11 }, fed(right(showMoney(line.dt_price_net), 7, 'before'))] : []),
  ]
  const sum = (label: string, amount: number) => [left(label, 21, 'before'), fed(left(showMoney(amount), 9, 'before'))]
  const { onTop, held } = taxesOf(bill)
  const namesRate = !bill.isReprint && bill.hd_vat_amt > 0 && bill.vat_type === 'Include'
  return [
    { ...left('Desc', 6, 'after'), spacing: 2 },
    ...columns('Price', 'Qty', 'Amount'),
    ...bill.lines.flatMap(item),
    longRule,
    ...sum('Subtotal RM :', bill.hd_gross),
    ...sum('Bill Discount RM :', bill.hd_discount),
    ...(onTop ? sum('GST RM :', onTop) : []),
    ...sum('Rounding RM :', bill.hd_round),
    ...sum(namesRate ? `Total Incl.GST@${bill.vat_rate}% RM :` : 'Total RM :', bill.hd_amount),
    ...(held ? sum('Incl. GST RM :', held) : []),
    longRule,
    ...(bill.cardNumber
      ? [
          left('Payment Type:', 21, 'after'),
          left('CREDIT CARD', 12, 'after'),
          left('Credit Card No:', 21, 'after'),
          left(bill.cardNumber, 12, 'after'),
          left('Total RM :', 21, 'after'),
          fed(right(showMoney(bill.pymt_received_amt), 9, 'before')),
        ]
      : [...sum('Received RM :', bill.pymt_received_amt), ...sum('Change   RM :', bill.bil_change)]),
  ]
}

function taxCode(bill: PosBillReceipt, { dt_pvat_type, dt_gross_vat_amount: tax }: TillLine): ReceiptLine[] {
  if ((bill.isReprint ? bill.vat_type : dt_pvat_type) === 'Exemption') return [left('(EX)', 4, 'after')]
  return tax < 0 ? [] : [left(tax ? '(SR)' : '', 4, 'after')]
}

/** The same where every text is a line. */
function inWholeLines(bill: PosBillReceipt, form: ReceiptForm): ReceiptLine[] {
  const { onTop, held } = taxesOf(bill)
  const [place, rule] = form === 'pdf' ? [left, longRule] : [right, shortRule]
  const sum = (label: string, amount: number) => withAmount(place(label), showMoney(amount))
  // In a PDF, plain spaces would shrink to one.
  const gap = (form === 'pdf' ? '\u00a0' : ' ').repeat(8)
  const item = (line: TillLine) => [
    left(bill.isReprint ? nameOf(line) : line.dt_desc, 30, 'after'),
    right([showQuantity(line.dt_qty), showMoney(line.dt_price), showMoney(line.dt_amount)].join(gap), 30),
    ...(line.dt_price_net ? [right(showMoney(line.dt_price_net), 30)] : []),
  ]
  return [
    ...bill.lines.flatMap(item),
    rule,
    sum('Sub Total RM :', bill.hd_gross),
    sum('Bill Discount RM:', bill.hd_discount),
    ...(onTop ? [sum('GST RM :', onTop)] : []),
    sum('Rounding RM :', bill.hd_round),
    sum('Total RM :', bill.hd_amount),
    ...(held ? [sum('Incl. GST RM :', held)] : []),
    rule,
    ...(bill.cardNumber
      ? [
          place('Payment Type: CREDIT CARD'),
          place(`Credit Card No:${bill.cardNumber}`),
          sum('Total RM :', bill.pymt_received_amt),
        ]
      : [sum('Received RM :', bill.pymt_received_amt), sum('Change RM :', bill.bil_change)]),
  ]
}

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

const shortFoot = (bill: PosBillReceipt): ReceiptLine[] => [
  shortRule,
  left(`Bill No.: ${bill.hd_refno}`, 30),
  left(`Date : ${bill.date}`, 30),
  ...whereSold(bill).map((text) => left(text, 35)),
  shortRule,
  centre('THANK YOU.PLEASE COME AGAIN.'),
  { feed: 2 },
]
