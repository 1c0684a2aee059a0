import type { ReceiptJob, ReceiptLine } from '../../../device/printers/ReceiptPrinter.ts'
import type { PosClosingReceipt, Fact } from './readClosing.ts'
import { buildHeading, centre, dashes, fed, left, type ReceiptForm, withAmount } from './receiptLines.ts'

/** One copy of a session's closing receipt for a kind of printer, or for a PDF. */
export function buildClosingReceipt(closing: PosClosingReceipt, form: ReceiptForm, isReprint: boolean): ReceiptJob {
  const heading = buildHeading(closing, isReprint ? 'Closing Report(Reprint)' : 'Closing Report', form)
  const isBare = form === 'builtIn' && !isReprint
  const tell = ([label, value]: Fact) => {
    if (isBare) return left(`${label} :${value}`)
    // A time fills the paper's width.
    if (label.endsWith('Time')) return isReprint ? left(`${label}:${value}`, 30) : left(`${label}: ${value}`, 31)
    return left(`${label}: ${value}`, 30)
  }
  // An amount is a text with its decimals, a count is a number. A long amount takes the blank before it and is never cut.
  const tellFigure = ([label, value]: Fact) => {
    if (typeof value === 'number') return tell([label, value])
    const isLong = !isBare && `${label}: ${value}`.length > 30
    return withAmount(isLong ? left(`${label}:`) : tell([label, '']), value)
  }
  const [facts, sales, drawer] = closing.sections
  const tally = left(closing.tally, isBare ? undefined : 30)
  if (form === 'builtIn') {
    const rule = centre(dashes(30))
    const end = { feed: isReprint ? 3 : 2 }
    return [...heading, ...facts.map(tell), rule, ...sales.map(tellFigure), rule, ...drawer.map(tellFigure), tally, end]
  }
  const lines = (told: readonly ReceiptLine[]) => told.map((line) => fed(line))
  const rule = isReprint ? fed(left(dashes(32)), 2) : fed(centre(dashes(32)))
  return [
    ...heading,
    ...lines(facts.slice(0, -1).map(tell)),
    fed(tell(facts.at(-1)!), isReprint ? 2 : 1),
    rule,
    ...lines(sales.map(tellFigure)),
    rule,
    ...lines(drawer.map(tellFigure)),
    fed(tally, 2),
    { feed: isReprint ? 1 : 2 },
  ]
}
