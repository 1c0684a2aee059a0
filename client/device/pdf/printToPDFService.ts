import { deviceShell } from '../deviceShell.ts'
import type { ReceiptJob } from '../printers/ReceiptPrinter.ts'
import { makePdf } from './makePdf.ts'
import { receiptDocument } from './receiptDocument.ts'

export const printToPDFService = {
  /** Offers a receipt as a PDF file of this name to the other programs of the device. */
  async generatePDF(name: string, job: ReceiptJob): Promise<void> {
    if (!job.length) throw new Error('Error, Please try again later')
    await deviceShell.shareFile(await makePdf(receiptDocument(job)), `${name}.pdf`)
  },
}
