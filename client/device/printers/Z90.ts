import { BuiltInPrinter } from './BuiltInPrinter.ts'
import { Printing } from './Printing.ts'

/** Needs none of the printer settings. */
export class Z90 extends BuiltInPrinter {
  async init(): Promise<Printing> {
    return (this.printing = new Printing('z90', ''))
  }

  setSize = async (size: number) => this.strategy.setSize(size)
}
