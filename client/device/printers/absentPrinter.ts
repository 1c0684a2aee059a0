import { textOf } from '../deviceTexts.ts'
import type { PrinterHelper, Z90Plugin } from './printerLinks.ts'

const refuse = () => Promise.reject(new Error(textOf('This device has no built-in printer that the app can use.')))

/** Stands in for either built-in printer where its plug-in is missing. */
export const absentPrinter: PrinterHelper & Z90Plugin = {
  getAll: refuse,
  open: refuse,
  close: refuse,
  sendTxt: refuse,
  nextLine: refuse,
  align: refuse,
  underline: refuse,
  bold: refuse,
  init: refuse,
  exit: refuse,
  print: refuse,
  setSize: refuse,
}
