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
 * amount at the right.
 */
export function layOutReceipt(job: ReceiptJob): PaperLine[] {
  const lines: PaperLine[] = []
  let section = 0
  let open: string[] = []
  const endLine = (amount?: string) => {
    if (open.length || amount)
      lines.push({ text: open.join(section === 2 ? '\u00a0'.repeat(3) : ''), align: 'left', amount })
    open = []
  }

  for (const { align = 'setAlignLeft', content, feed = 0 } of job) {
    const text = content?.text ?? ''
    if (content) {
      if (align === 'setAlignCenter' || section === 1 || /^-{20,}$/.test(text)) {
        endLine()
        lines.push({ text, align: alignments[align] })
      } else if (align === 'setAlignRight' && section > 1) {
        endLine(text)
      } else {
        // An item without a quantity is a description alone; the next description begins a line.
        if (section === 2 && feed && open.length < itemPieces - 1) endLine()
        open.push(text)
        if (section === 2 && open.length === itemPieces) endLine()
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
