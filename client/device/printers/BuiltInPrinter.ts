import { Printing } from './Printing.ts'
import type { Alignment } from './PrintingStrategy.ts'
import { ReceiptPrinter, toCount } from './ReceiptPrinter.ts'
import { TEST_TEXT2 } from './testTexts.ts'

/** A receipt printer built into a handset. Each receipt goes `init`, `connect`, `printReceipt`, `disconnect`. */
export abstract class BuiltInPrinter extends ReceiptPrinter {
  printing?: Printing
  /** The last one that was set. */
  align: Alignment = 'left'

  /** Makes the printer ready, with the company's printer settings. */
  abstract init(path: string, baudRate: number, language: string): Promise<Printing>

  connect = async () => this.strategy.connect()
  disconnect = async () => this.strategy.disconnect()
  print = async (text: string) => this.strategy.printText(text)
  setSpacing = (count: number) => this.print(' '.repeat(toCount(count)))
  feed = (count: number) => this.print('\n'.repeat(toCount(count) || 1))
  setAlignLeft = () => this.#setAlign('left')
  setAlignCenter = () => this.#setAlign('center')
  setAlignRight = () => this.#setAlign('right')

  /** Prints a page of letters. Answers false when any step failed. */
  async testPrint(path: string, baudRate: number, language: string): Promise<boolean> {
    try {
      await this.init(path, baudRate, language)
      await this.connect()
      await this.print(TEST_TEXT2)
      await this.feed(1)
      await this.disconnect()
      return true
    } catch {
      return false
    }
  }

  async #setAlign(align: Alignment): Promise<Alignment> {
    this.align = align
    await this.strategy.align(align)
    return align
  }

  protected get strategy() {
    if (!this.printing) throw new Error('The printer is not ready.')
    return this.printing.printer
  }
}
