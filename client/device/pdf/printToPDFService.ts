import { deviceShell } from '../deviceShell.ts'
import type { ReceiptJob } from '../printers/ReceiptPrinter.ts'
import { Unsupported } from '../Unsupported.ts'
import { makePdf } from './makePdf.ts'
import { makesPdf } from './makesPdf.ts'
import { receiptDocument } from './receiptDocument.ts'

export const printToPDFService = {
  /**
   * Offers a receipt as a PDF file to the other programs of the device; on a desktop it is saved. The document's number
   * ends the file's name, so that several of one minute keep apart.
   */
  async generatePDF(
    name: string,
    number: string | number,
    build: () => ReceiptJob | Promise<ReceiptJob>,
  ): Promise<void> {
    if (!makesPdf()) throw new Unsupported()
    const job = await build()
    if (!job.length) throw new Error('Error, Please try again later')
    await deviceShell.shareFile(
      await makePdf(receiptDocument(job)),
      `${name}_${String(number).replace(/[/\\]/g, '-')}.pdf`,
    )
  },
}
