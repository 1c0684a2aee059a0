import pdfMake from 'pdfmake'
import type { TDocumentDefinitions } from 'pdfmake/interfaces'

/** The bytes of each font that a document names; those of Chinese are cut into parts. */
export type PdfFonts = Readonly<Record<string, Uint8Array>> & { Sarabun: Uint8Array; SarabunBold?: Uint8Array }

/** Draws a document on A4 with embedded fonts, so that its text can be selected and read anywhere. */
export function buildPdf(document: TDocumentDefinitions, { SarabunBold, ...fonts }: PdfFonts): Promise<Uint8Array> {
  const styles = Object.entries(fonts).map(([name, normal]) => [
    name,
    { normal, bold: name === 'Sarabun' ? SarabunBold : normal },
  ])
  pdfMake.setFonts(Object.fromEntries(styles))
  return pdfMake
    .createPdf({ pageSize: 'A4', ...document, defaultStyle: { ...evenLines, ...document.defaultStyle } })
    .getBuffer()
}

/** Chinese letters are taller than others; without this, lines and columns would stand uneven. */
const evenLines = { font: 'Sarabun', lineHeight: 1.5, lineHeightMode: 'css' }
