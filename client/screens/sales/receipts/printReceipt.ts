import type { DocumentHeader } from '../../../../common/actions/sales/inventSalesOrder.ts'
import { PrinterSetup } from '../../../../common/actions/pos/printerSetup.ts'
import type { StoredLine } from '../../../../common/rules/storedLines.ts'
import { notyHelper } from '../../../core/notices.ts'
import { root } from '../../../core/root.ts'
import { t } from '../../../core/translations.ts'
import { deviceShell } from '../../../device/deviceShell.ts'
import { printToPDFService } from '../../../device/pdf/printToPDFService.ts'
import { printers } from '../../../device/printers/printers.ts'
import { entityResource, resource } from '../../../core/resource.ts'
import { buildBluetoothReceipt, buildDefaultPrinterReceipt, type ReceiptSource } from './buildReceipt.ts'
import type { ReceiptStyle } from './receiptStyles.ts'

/** A stored document and how its receipt looks. */
export interface Printed {
  style: ReceiptStyle
  header: DocumentHeader
  lines: readonly StoredLine[]
  /** Characters that a description takes. */
  width: number
}

/**
 * Prints the receipt of a document on the connected Bluetooth printer, else on the one that the company's settings
 * name.
 */
export async function printReceipt(printed: Printed): Promise<void> {
  demandDevice()
  const { bluetoothSerial } = await deviceShell.getPrinterLinks()
  const isDone = (await bluetoothSerial.isConnected()).isConnected
    ? await printByBluetooth(printed)
    : await printBuiltIn(printed)
  if (!isDone) throw new Error('The receipt could not be printed completely.')
}

/** Offers the receipt of a document as a PDF file to the other programs of the device. */
export async function shareReceipt(name: string, printed: Printed): Promise<void> {
  demandDevice()
  await printToPDFService.generatePDF(name, buildBluetoothReceipt(await complete(printed)))
}

/** Says why nothing was printed. */
export function tellPrintFailure(failure: unknown): void {
  if (root.isDeviceShell) notyHelper.displayError(failure, t)
  else notyHelper.notify(t('Device not supported'), 'warning')
}

function demandDevice() {
  if (!root.isDeviceShell) throw new Error('Device not supported')
}

async function printByBluetooth(printed: Printed): Promise<boolean> {
  const { HPM200 } = printers
  await HPM200.setCodePage(HPM200.toUTF8).catch((failure: Error) => {
    throw new Error(`Set CodePage failed. ${failure.message}`)
  })
  return HPM200.printReceipt(buildBluetoothReceipt(await complete(printed)))
}

async function printBuiltIn(printed: Printed): Promise<boolean> {
  const { data } = await resource(PrinterSetup).getPrinterSetup()
  const settings = Object.fromEntries(
    data.map(({ qelt_name, qelt_action_value }) => [qelt_name, qelt_action_value ?? '']),
  )
  const printer = { SANLAN: printers.SANLAN, z90: printers.z90 }[settings.kv_qel_default_printer ?? '']
  if (!printer) throw new Error('No printer is connected.')
  await printer.init(
    settings.kv_qel_printer_port ?? '',
    Number(settings.kv_qel_printer_baud_rate),
    settings.kv_qel_printer_lang ?? '',
  )
  const job = buildDefaultPrinterReceipt(await complete(printed))
  await printer.connect()
  try {
    return await printer.printReceipt(job)
  } finally {
    void printer.disconnect().catch(() => undefined)
  }
}

/** Adds what the receipt says of the company and of the salesman. */
async function complete(printed: Printed): Promise<ReceiptSource> {
  const { hd_salesman } = printed.header
  const [company, found] = await Promise.all([
    entityResource<ReceiptSource['company']>('Company', ['comp_id']).getRow({ comp_id: '1' }),
    hd_salesman
      ? entityResource<{ slmn_name1: string }>('SalesMan', ['slmn_no']).search({ slmn_no: hd_salesman })
      : undefined,
  ])
  return { ...printed, company, salesman: found?.data.rows[0]?.slmn_name1 ?? '-' }
}
