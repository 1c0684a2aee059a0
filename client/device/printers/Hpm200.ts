import { deviceShell } from '../deviceShell.ts'
import { ReceiptPrinter, toCount } from './ReceiptPrinter.ts'

const commands = {
  left: [0x1b, 0x61, 0x30],
  center: [0x1b, 0x61, 0x31],
  right: [0x1b, 0x61, 0x32],
  default: [0x1b, 0x21, 0x00],
  'double height': [0x1b, 0x21, 0x10],
  'double width': [0x1b, 0x21, 0x20],
  underline: [0x1b, 0x2d, 0x32],
  'no underline': [0x1b, 0x2d, 0x30],
}
const lineFeed = 0x0a
const space = 0x20
const questionMark = 0x3f

type Alignment = 'left' | 'center' | 'right'
type Mode = 'default' | 'underline' | 'double height' | 'double width'

/**
 * Portable Bluetooth printer with ESC/POS commands. It writes to the serial connection that the phone holds, or, after
 * `setDeviceInfo`, to a printer connected by Bluetooth low energy.
 */
export class Hpm200 extends ReceiptPrinter {
  readonly toDefault = 0
  readonly toThai = 26
  readonly toThai2 = 45
  readonly toWindows874 = 47
  readonly toUTF8 = 253

  /** The last ones that were sent; the printer can't be asked. */
  align: Alignment = 'left'
  mode: Mode = 'default'
  codepage = 0

  #deviceId = ''
  #deviceService = ''
  #deviceCharacteristic = ''

  setDeviceInfo(deviceId: string, service: string, characteristic: string): void {
    this.#deviceId = deviceId
    this.#deviceService = service
    this.#deviceCharacteristic = characteristic
  }

  getPrintingMode = (): Mode => this.mode
  getPrintingAlign = (): Alignment => this.align
  getCodePage = (): number => this.codepage
  getPrintingDeviceInfo = (): Record<string, string> => ({
    'Device ID': this.#deviceId,
    'Device Service': this.#deviceService,
    'Device Characteristic': this.#deviceCharacteristic,
  })

  setAlignLeft = () => this.#setAlign('left')
  setAlignCenter = () => this.#setAlign('center')
  setAlignRight = () => this.#setAlign('right')

  async #setAlign(align: Alignment): Promise<Alignment> {
    await this.#write(commands[align])
    return (this.align = align)
  }

  setUnderlineMode = () => this.#setMode('underline')
  setDoubleHeightMode = () => this.#setMode('double height')
  setDoubleWidthMode = () => this.#setMode('double width')

  async setDefaultMode(): Promise<Mode> {
    await this.#write(commands.default)
    if (this.mode === 'underline') await this.#write(commands['no underline'])
    return (this.mode = 'default')
  }

  async #setMode(mode: Mode): Promise<Mode> {
    await this.#write(commands[mode])
    return (this.mode = mode)
  }

  async setCodePage(page: number): Promise<number> {
    await this.#write([0x1b, 0x74, page])
    return (this.codepage = page)
  }

  async setSpacing(count: number): Promise<number> {
    const spaces = toCount(count)
    if (spaces) await this.#write(Array(spaces).fill(space))
    return spaces
  }

  async feed(count: number): Promise<number> {
    const lines = toCount(count) || 1
    await this.#write(Array(lines).fill(lineFeed))
    return lines
  }

  print(text: string): Promise<void> {
    return this.#write(text)
  }

  /** One byte for each character: the printer knows Thai by the Thai code pages only, also when it is set to UTF-8. */
  parsePrintData(data: string | readonly number[]): number[] {
    if (typeof data !== 'string') return data.map((value) => value & 0xff)
    const thaiPages: number[] = [this.toThai, this.toThai2, this.toWindows874, this.toUTF8]
    const isThai = thaiPages.includes(this.codepage)
    // Composed, an accented letter is one character that the printer lacks, not two.
    return Array.from(data.normalize('NFC'), (character) => {
      const code = character.codePointAt(0)!
      if (isThai && code >= 0x0e01 && code <= 0x0e5b) return code - 0x0d60
      // No character of a name must become a command, nor a letter of another script.
      return code < 0x7f && (code >= space || '\t\n\r'.includes(character)) ? code : questionMark
    })
  }

  async #write(data: string | readonly number[]): Promise<void> {
    const bytes = this.parsePrintData(data)
    const { bluetoothSerial, bluetoothLowEnergy } = await deviceShell.getPrinterLinks()
    if (!this.#deviceId && !this.#deviceService && !this.#deviceCharacteristic) return bluetoothSerial.write({ bytes })
    return bluetoothLowEnergy.write(
      this.#deviceId,
      { service: this.#deviceService, characteristic: this.#deviceCharacteristic },
      bytes,
    )
  }
}
