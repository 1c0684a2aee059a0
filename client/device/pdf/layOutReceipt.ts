import type { ReceiptJob } from '../printers/ReceiptPrinter.ts'

/** A line of a receipt on paper. */
export interface PaperLine {
  text: string
  align: 'left' | 'center' | 'right'
  /** Stands at the right end of the same line. */
  amount?: string
}

const alignments = { setAlignLeft: 'left', setAlignCenter: 'center', setAlignRight: 'right' } as const
const blank: PaperLine = { text: '', align: 'left' }

/** A line for each text, and a blank one for each feed beyond the end of a line. */
export const layOutReceipt = (job: ReceiptJob): PaperLine[] =>
  job.flatMap(({ align = 'setAlignLeft', content, feed = 0 }) => [
    ...(content ? [{ text: content.text ?? '', align: alignments[align], amount: content.amount }] : []),
    ...Array.from({ length: Math.max(0, feed - 1) }, () => blank),
  ])
