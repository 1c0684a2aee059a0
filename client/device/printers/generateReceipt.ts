import { deviceShell } from '../deviceShell.ts'
import { printers } from './printers.ts'
import type { ReceiptJob } from './ReceiptPrinter.ts'

/**
 * Lays a receipt out once its printer is known: "feed" for the Bluetooth printer, where every line ends with a feed of
 * its own, "builtIn" for printers that end a line with each text.
 */
export type BuildJob = (form: 'feed' | 'builtIn') => ReceiptJob | Promise<ReceiptJob>

/** The company's printer settings by name. */
export type PrinterSettings = Readonly<Record<string, string | undefined>>

type ReadSettings = () => Promise<PrinterSettings>

/** Prints on the connected Bluetooth printer, else on the one that the company's settings name. */
export async function generateReceipt(readSettings: ReadSettings, build: BuildJob): Promise<void> {
  // A built-in printer is switched off after each receipt, which would cut the next one short.
  const printing = lastPrint.then(() => print(readSettings, build))
  lastPrint = printing.catch(() => undefined)
  if (!(await printing)) throw new Error('The receipt could not be printed completely.')
}

let lastPrint: Promise<unknown> = Promise.resolve()

async function print(readSettings: ReadSettings, build: BuildJob): Promise<boolean> {
  const { bluetoothSerial } = await deviceShell.getPrinterLinks()
  const { isConnected } = await bluetoothSerial.isConnected()
  return isConnected ? printByBluetooth(build) : printBuiltIn(await readSettings(), build)
}

async function printByBluetooth(build: BuildJob): Promise<boolean> {
  const { HPM200 } = printers
  await HPM200.setCodePage(HPM200.toUTF8).catch((failure: Error) => {
    throw new Error(`Set CodePage failed. ${failure.message}`)
  })
  return HPM200.printReceipt(await build('feed'))
}

async function printBuiltIn(settings: PrinterSettings, build: BuildJob): Promise<boolean> {
  const printer = { SANLAN: printers.SANLAN, z90: printers.z90 }[settings.kv_qel_default_printer ?? '']
  if (!printer) throw new Error('No printer is connected.')
  await printer.init(
    settings.kv_qel_printer_port ?? '',
    Number(settings.kv_qel_printer_baud_rate),
    settings.kv_qel_printer_lang ?? '',
  )
  const job = await build('builtIn')
  await printer.connect()
  try {
    return await printer.printReceipt(job)
  } finally {
    await printer.disconnect().catch(() => undefined)
  }
}
