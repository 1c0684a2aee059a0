import { registerPlugin } from '@capacitor/core'
import type { SimInfo } from '../DeviceShellService.ts'
import type { BluetoothSerial, PrinterHelper, Z90Plugin } from '../printers/printerLinks.ts'

// Plug-ins that bring no script of their own: the device shell's project installs or holds their native side under
// these names.

export const Sim = registerPlugin<{ getSimInfo(): Promise<SimInfo>; requestPermissions(): Promise<unknown> }>('Sim')

export const SecureStoragePlugin = registerPlugin<{
  /** Fails for a key that was never set. */
  get(item: { key: string }): Promise<{ value: string }>
  set(item: { key: string; value: string }): Promise<unknown>
}>('SecureStoragePlugin')

export const FileOpener = registerPlugin<{
  /** Without a content type the device judges by the name. */
  open(file: { filePath: string; contentType?: string }): Promise<void>
}>('FileOpener')

export const bluetoothSerial = registerPlugin<BluetoothSerial>('BluetoothSerial')
export const SunmiPrinterHelper = registerPlugin<PrinterHelper>('SunmiPrinterHelper')
export const z90 = registerPlugin<Z90Plugin>('z90')
