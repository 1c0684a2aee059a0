import { BuiltInPrinter } from './BuiltInPrinter.ts'
import { Printing } from './Printing.ts'

/** Character set by printer language; the Chinese one for all others. */
const charsets: Record<string, string | undefined> = { 'utf-8': 'utf-8', 'en-us': 'CP437' }

export class Sanlan extends BuiltInPrinter {
  async init(_path: string, _baudRate: number, language: string): Promise<Printing> {
    return (this.printing = new Printing('printerHelper', this.getCodePage(language)))
  }

  getCodePage = (language: string): string => charsets[language] ?? 'GB18030'

  setBoldMode = async (isOn: boolean) => this.strategy.bold(isOn)
}
