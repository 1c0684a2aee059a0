import { notyHelper } from '../../core/notices.ts'
import { t } from '../../core/translations.ts'
import { deviceShell } from '../deviceShell.ts'
import type { ReceiptJob } from '../printers/ReceiptPrinter.ts'
import { makePdf } from './makePdf.ts'
import { receiptDocument } from './receiptDocument.ts'

export const printToPDFService = {
  /** Offers a receipt as a PDF file of this name to the other programs of the device. */
  async generatePDF(name: string, job: ReceiptJob): Promise<void> {
    if (!job.length) {
      notyHelper.notify(t('Error, Please try again later'), 'error', { timeout: false })
      throw new Error('The receipt is empty.')
    }
    await deviceShell.shareFile(await makePdf(receiptDocument(job)), `${name}.pdf`)
  },
}
