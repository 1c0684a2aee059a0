import type { ReceiptJob } from '../printers/ReceiptPrinter.ts'

/** A line of a receipt on paper. */
export interface PaperLine {
  text: string
  align: 'left' | 'center' | 'right'
  /** Stands at the right end of the same line. */
  amount?: string
}

const alignments = { setAlignLeft: 'left', setAlignCenter: 'center', setAlignRight: 'right' } as const
/** Ends a section. A longer or shorter rule is a line like others. */
const sectionEnd = '-'.repeat(30)
const itemPieces = 4

/**
 * Puts the pieces of a receipt into lines. Rules part it into heading, customer, items and totals: the customer's
 * pieces are lines of their own, an item takes four (description, quantity, unit, amount), and a total is ended by its
 * amount. All amounts stand at the right end, wherever a printer would put them.
 */
export function layOutReceipt(job: ReceiptJob): PaperLine[] {
  const lines: PaperLine[] = []
  let section = 0
  let open: string[] = []
  const endLine = (amount?: string) => {
    // An item's description may end a line; its quantity stays with its unit.
    const text =
      section === 2 ? [open[0], open.slice(1).join('\u00a0')].filter(Boolean).join(' \u00a0\u00a0') : open.join('')
    if (text || amount) lines.push({ text, align: 'left', amount })
    open = []
  }

  for (const { align = 'setAlignLeft', content, feed = 0, spacing } of job) {
    const text = content?.text ?? ''
    const isLast = section === 2 ? open.length === itemPieces - 1 : content?.text_space_align === 'right'
    const isAmount = section > 1 && (align === 'setAlignRight' || isLast)
    if (content) {
      if (align === 'setAlignCenter' || section === 1 || /^-{20,}$/.test(text)) {
        endLine()
        lines.push(wholeLine(text, alignments[align]))
      } else if (isAmount) {
        endLine(text)
      } else {
        // An item without a quantity is a description alone; the next description begins a line.
        if (section === 2 && feed) endLine()
        open.push(section > 2 && spacing && open.length && text !== ':' ? ` ${text}` : text)
      }
      if (text === sectionEnd) section++
    }
    // The printer feeds after the description too, but on this paper an item fits one line.
    if (feed && section !== 2) endLine()
    for (let blank = 1; blank < feed; blank++) lines.push({ text: '', align: 'left' })
  }
  endLine()
  return lines
}

/** A line that came in one piece: a sum is parted from its label, and a row of figures keeps its gaps. */
function wholeLine(text: string, align: PaperLine['align']): PaperLine {
  if (align === 'right') return { text: text.replace(/ {2,}/g, (gap) => '\u00a0'.repeat(gap.length)), align }
  const sum = align === 'left' && /^(.+:) *(-?[\d,]+\.\d\d)$/.exec(text)
  return sum ? { text: sum[1]!, align, amount: sum[2] } : { text, align }
}
