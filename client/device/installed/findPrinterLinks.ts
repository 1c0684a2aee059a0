import { absentPrinter } from '../printers/absentPrinter.ts'
import type { PrinterLinks } from '../printers/printerLinks.ts'
import { serialOverWebBluetooth, webBluetooth } from './webBluetooth.ts'
import { webSerial } from './webSerial.ts'

/** The roads to printers that this browser offers; one that it lacks says so when it is taken. */
export const findPrinterLinks = (): PrinterLinks => ({
  bluetoothSerial: 'serial' in navigator ? webSerial : serialOverWebBluetooth,
  bluetoothLowEnergy: webBluetooth,
  SunmiPrinterHelper: absentPrinter,
  z90: absentPrinter,
})
