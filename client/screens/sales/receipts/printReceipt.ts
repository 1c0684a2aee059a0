import type { DocumentHeader } from '../../../../common/actions/sales/inventSalesOrder.ts'
import type { StoredLine } from '../../../../common/rules/storedLines.ts'
import { readPrinterSettings } from '../../../core/readPrinterSettings.ts'
import { entityResource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { printToPDFService } from '../../../device/pdf/printToPDFService.ts'
import { generateReceipt } from '../../../device/printers/generateReceipt.ts'
import {
  buildBluetoothReceipt,
  buildDefaultPrinterReceipt,
  buildPdfReceipt,
  type ReceiptSource,
} from './buildReceipt.ts'
import type { ReceiptStyle } from './receiptStyles.ts'

/** A stored document and how its receipt looks. */
export interface Printed {
  style: ReceiptStyle
  header: DocumentHeader
  lines: readonly StoredLine[]
  /** Characters that a description takes. */
  width: number
}

/** Prints the receipt of a document. */
export const printReceipt = (printed: Printed): Promise<void> =>
  generateReceipt(readPrinterSettings, async (form) =>
    (form === 'feed' ? buildBluetoothReceipt : buildDefaultPrinterReceipt)(await complete(printed)),
  )

/** Offers the receipt of a document as a PDF file. */
export const printToPDF = (name: string, printed: Printed): Promise<void> =>
  printToPDFService.generatePDF(name, printed.header.hd_refno, async () => buildPdfReceipt(await complete(printed)))

/** Adds what the receipt says of the company and of the salesman. */
async function complete(printed: Printed): Promise<ReceiptSource> {
  const { hd_salesman } = printed.header
  const [company, found] = await Promise.all([
    entityResource<ReceiptSource['company']>('Company', ['comp_id']).getRow({ comp_id: '1' }),
    hd_salesman
      ? entityResource<{ slmn_name1: string }>('SalesMan', ['slmn_no']).search({ slmn_no: hd_salesman })
      : undefined,
  ])
  return { ...printed, company, currency: root.currency, salesman: found?.data.rows[0]?.slmn_name1 ?? '-' }
}
