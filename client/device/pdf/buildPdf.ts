import pdfMake from 'pdfmake'
import type { TDocumentDefinitions } from 'pdfmake/interfaces'
import type { TextRun } from './toTextRuns.ts'

/** The bytes of each font; Noto only where a document has Chinese. */
export type PdfFonts = Partial<Record<TextRun['font'] | 'SarabunBold', Uint8Array>>

/** Draws a document on A4 with embedded fonts, so that its text can be selected and read anywhere. */
export function buildPdf(
  document: TDocumentDefinitions,
  { Sarabun, SarabunBold, Noto }: PdfFonts,
): Promise<Uint8Array> {
  pdfMake.setFonts({ Sarabun: { normal: Sarabun, bold: SarabunBold }, Noto: { normal: Noto, bold: Noto } } as never)
  return pdfMake
    .createPdf({ pageSize: 'A4', ...document, defaultStyle: { ...evenLines, ...document.defaultStyle } })
    .getBuffer()
}

/** Chinese letters are taller than others; without this, lines and columns would stand uneven. */
const evenLines = { font: 'Sarabun', lineHeight: 1.5, lineHeightMode: 'css' }
