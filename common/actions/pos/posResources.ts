import { PrinterSetup } from './printerSetup.ts'

export const posResources = {
  PrinterSetup,
}
