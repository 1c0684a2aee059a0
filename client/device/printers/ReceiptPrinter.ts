import { cutText } from './cutText.ts'

/** One step of a receipt. A printer takes its entries in the order in which they were written down. */
export interface ReceiptLine {
  align?: 'setAlignLeft' | 'setAlignCenter' | 'setAlignRight'
  content?: {
    /** Nothing is printed for `null`, and the line ends there. */
    text: string | null
    /** Follows the text; in a PDF it stands at the right end of the line. */
    amount?: string
    /** Width in characters: a longer text is cut into pieces, each on a line of its own, which also end the line. */
    size?: number
    /** Fills a shorter text with spaces up to its width. */
    text_space?: boolean
    /** Puts these spaces before the text; after it when absent. */
    text_space_align?: 'right'
  }
  /** Line feeds; at least one is sent. */
  feed?: number
  /** Spaces. */
  spacing?: number
}

/** A receipt for any printer, first line first. Two copies are the same lines twice. */
export type ReceiptJob = readonly ReceiptLine[]

/** Prints receipts on whatever a subclass reaches. */
export abstract class ReceiptPrinter {
  abstract print(text: string): Promise<unknown>
  abstract feed(count: number): Promise<unknown>
  abstract setSpacing(count: number): Promise<unknown>
  abstract setAlignLeft(): Promise<unknown>
  abstract setAlignCenter(): Promise<unknown>
  abstract setAlignRight(): Promise<unknown>

  #last: Promise<unknown> = Promise.resolve()

  /** Answers true when all lines were printed. The first line that fails ends the receipt. */
  printReceipt(job: ReceiptJob): Promise<boolean> {
    // A receipt waits for the one before it: their lines would mix on the paper.
    const printing = this.#last.then(() => this.#printAll(job)).catch(() => false)
    this.#last = printing
    return printing
  }

  async #printAll(job: ReceiptJob): Promise<boolean> {
    for (const line of job) await this.#printLine(line)
    return job.length > 0
  }

  async #printLine(line: ReceiptLine): Promise<void> {
    for (const step of Object.keys(line) as (keyof ReceiptLine)[]) {
      if (step === 'align') await this[line.align!]()
      if (step === 'feed') await this.feed(line.feed!)
      if (step === 'spacing') await this.setSpacing(line.spacing!)
      if (step === 'content' && !(await this.#printContent(line.content!))) return
    }
  }

  /** Answers false when the line ends with this text. */
  async #printContent(content: NonNullable<ReceiptLine['content']>): Promise<boolean> {
    const { size, text_space, text_space_align } = content
    if (content.text === null) return false
    const text = content.text + (content.amount ?? '')
    const width = toCount(size)
    // An address may have lines of its own.
    const lines = text.split('\n').flatMap((line) => (width ? cutText(line, width) : line))
    if (lines.length > 1) {
      for (const line of lines) {
        await this.print(line)
        await this.feed(1)
      }
      return false
    }
    await this.print(!text_space ? text : text_space_align === 'right' ? text.padStart(width) : text.padEnd(width))
    return true
  }
}

/** Whole number of a setting that may come as text; 0 for whatever is none or below. */
export const toCount = (value: unknown): number => Math.max(0, Number.parseInt(String(value), 10) || 0)
