import { PrinterSetup } from '../../../common/actions/pos/printerSetup.ts'
import { makesPdf } from '../../core/makesPdf.ts'
import { type NoticeOptions, notyHelper } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { printToPDFService } from '../../device/pdf/printToPDFService.ts'
import { printers } from '../../device/printers/printers.ts'
import type { ReceiptJob } from '../../device/printers/ReceiptPrinter.ts'

/**
 * Lays a receipt out once its printer is known. "feed" is for the Bluetooth printer and the PDF, where every line ends
 * with a feed of its own; "builtIn" for printers that end a line with each text.
 */
export type BuildJob = (form: 'feed' | 'builtIn') => ReceiptJob | Promise<ReceiptJob>

/** Prints on the connected Bluetooth printer, else on the one that the company's settings name. */
export async function generateReceipt(build: BuildJob): Promise<void> {
  if (!root.isDeviceShell) throw new Error(noDevice)
  // A built-in printer is switched off after each receipt, which would cut the next one short.
  const printing = lastPrint.then(() => printNow(build))
  lastPrint = printing.catch(() => undefined)
  await printing
}

let lastPrint: Promise<unknown> = Promise.resolve()

async function printNow(build: BuildJob) {
  const { bluetoothSerial } = await deviceShell.getPrinterLinks()
  const isDone = (await bluetoothSerial.isConnected()).isConnected
    ? await printByBluetooth(build)
    : await printBuiltIn(build)
  if (!isDone) throw new Error('The receipt could not be printed completely.')
}

/** Offers a receipt as a PDF file to the other programs of the device; on a desktop it is saved. */
export async function generatePDF(name: string, build: BuildJob): Promise<void> {
  if (!makesPdf()) throw new Error(noDevice)
  await printToPDFService.generatePDF(name, await build('feed'))
}

/** What a browser says in place of printing. */
export const noDevice = 'Device not supported'

/** Says why nothing was printed. */
export function tellPrintFailure(failure: unknown, options?: NoticeOptions): void {
  if ((failure as Error).message === noDevice) notyHelper.notify(t(noDevice), 'warning', options)
  else notyHelper.displayError(failure, t, options)
}

/** The company's printer settings by name. */
export async function readPrinterSettings(): Promise<Record<string, string | undefined>> {
  const { data } = await resource(PrinterSetup).getPrinterSetup()
  return Object.fromEntries(data.map(({ qelt_name, qelt_action_value }) => [qelt_name, qelt_action_value ?? '']))
}

async function printByBluetooth(build: BuildJob): Promise<boolean> {
  const { HPM200 } = printers
  await HPM200.setCodePage(HPM200.toUTF8).catch((failure: Error) => {
    throw new Error(`Set CodePage failed. ${failure.message}`)
  })
  return HPM200.printReceipt(await build('feed'))
}

async function printBuiltIn(build: BuildJob): Promise<boolean> {
  const settings = await readPrinterSettings()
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
