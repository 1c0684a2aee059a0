import { deviceShell } from '../deviceShell.ts'
import type { PrinterLinks } from './printerLinks.ts'
import { type Alignment, PrintingStrategy } from './PrintingStrategy.ts'

/**
 * Holds the strategy for a kind of built-in printer. The character set is the one that the printer turns texts into.
 */
export class Printing {
  readonly printer: PrintingStrategy

  constructor(name: string, charset: string) {
    if (name === 'z90') this.printer = new Z90PrinterStrategy()
    else this.printer = new PrinterHelperStrategy(name === 'printerHelper' ? charset : 'GB18030')
  }
}

const tell = async (order: (links: PrinterLinks) => Promise<unknown>) => order(await deviceShell.getPrinterLinks())

export class PrinterHelperStrategy extends PrintingStrategy {
  readonly charset: string

  constructor(charset: string) {
    super()
    this.charset = charset
  }

  override printText(text: string) {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.sendTxt({ text, charset: this.charset }))
  }
  override async printLine(text: string, { align = 'left' }: { align?: Alignment } = {}) {
    await this.align(align)
    await this.printText(text)
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.nextLine({ count: 1 }))
  }
  override getAllDevices() {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.getAll())
  }
  /** The plug-in finds the printer by itself, so wrong settings keep nothing from printing. */
  override connect() {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.open())
  }
  override disconnect() {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.close())
  }
  override align(value: Alignment) {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.align({ value }))
  }
  override underline(isOn: boolean) {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.underline({ isOn }))
  }
  override bold(isOn: boolean) {
    return tell(({ SunmiPrinterHelper }) => SunmiPrinterHelper.bold({ isOn }))
  }
}

export class Z90PrinterStrategy extends PrintingStrategy {
  override printText(text: string) {
    return tell(({ z90 }) => z90.print({ text }))
  }
  override async printLine(text: string, { align = 'left' }: { align?: Alignment } = {}) {
    await this.align(align)
    await this.printText(text)
    return this.printText('\n')
  }
  override connect() {
    return tell(({ z90 }) => z90.init())
  }
  override disconnect() {
    return tell(({ z90 }) => z90.exit())
  }
  override align(value: Alignment) {
    return tell(({ z90 }) => z90.align({ value }))
  }
  override setSize(size: number) {
    return tell(({ z90 }) => z90.setSize({ size }))
  }
}
