import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import type { ReceiptJob } from '../printers/ReceiptPrinter.ts'
import { layOutReceipt, type PaperLine } from './layOutReceipt.ts'
import { toTextRuns } from './toTextRuns.ts'

/** Points; a receipt is 300 pixels wide. */
const width = 225
const pageWidth = 595.28
const fontSize = 10
/** Width of a hyphen in Sarabun. */
const hyphen = 0.34 * fontSize

/** A receipt as a narrow column in the middle of the page. */
export function receiptDocument(job: ReceiptJob): TDocumentDefinitions {
  const margin = (pageWidth - width) / 2
  return { pageMargins: [margin, 40], defaultStyle: { fontSize }, content: layOutReceipt(job).map(toContent) }
}

function toContent({ text, align, amount }: PaperLine): Content {
  // Rules reach from edge to edge, as on the printer's paper.
  if (/^-{20,}$/.test(text))
    return { text, noWrap: true, characterSpacing: (width - hyphen) / (text.length - 1) - hyphen }
  const line: Content = { text: toTextRuns(text || ' '), alignment: align, preserveLeadingSpaces: true }
  if (!amount) return line
  return {
    columns: [
      { ...line, width: '*' },
      { text: toTextRuns(amount), width: 'auto', noWrap: true, alignment: 'right' },
    ],
    columnGap: 8,
    // A page never ends between an item's amount and its quantity.
    unbreakable: true,
  }
}
