import { PrinterSetup } from '../../common/actions/pos/printerSetup.ts'
import type { PrinterSettings } from '../device/printers/generateReceipt.ts'
import { resource } from './resource.ts'

/** Reads the company's printer settings, which the device needs where no Bluetooth printer is connected. */
export async function readPrinterSettings(): Promise<PrinterSettings> {
  const { data } = await resource(PrinterSetup).getPrinterSetup()
  return Object.fromEntries(data.map(({ qelt_name, qelt_action_value }) => [qelt_name, qelt_action_value ?? '']))
}
