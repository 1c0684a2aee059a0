import type { TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import { root } from '../../core/root.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { makePdf } from '../../device/pdf/makePdf.ts'
import { toTextRuns } from '../../device/pdf/toTextRuns.ts'
import { type Place, placeCells } from './placeCells.ts'
import { printedAt } from './print.ts'

/** Offers a table as a PDF file to the other programs of the device. */
export async function shareTable(table: HTMLElement, title: string): Promise<void> {
  const { caption } = table as HTMLTableElement
  const file = await makePdf(tableDocument(placeCells(table as HTMLTableElement), title, caption?.textContent))
  await deviceShell.shareFile(file, `kestrovaerp_${Math.floor(Date.now() / 1000)}.pdf`)
}

/** Points between the margins of an A4 page that lies on its side. */
const pageWidth = 782
const margin = 30
const columnPadding = 9

function tableDocument(places: (Place | undefined)[][], title: string, about = ''): TDocumentDefinitions {
  const headingRows = places.findIndex((line) => line.some((place) => place?.cell.tagName !== 'TH'))
  const texts = measure(places, (text) => text.length)
  const words = measure(places, (text) => Math.max(...text.split(/[\s-]+/).map((word) => word.length)))
  // A letter is a little more than half as wide as it is high.
  const fitting = (pageWidth - words.length * columnPadding) / words.reduce((sum, length) => sum + length, 0) / 0.58
  return {
    pageOrientation: 'landscape',
    pageMargins: margin,
    defaultStyle: { fontSize: Math.min(9, Math.max(4, fitting)) },
    content: [
      {
        columns: [{ text: toTextRuns(root.compName) }, { text: printedAt(), alignment: 'right' }],
        margin: [0, 0, 0, 4],
      },
      { text: toTextRuns(title), fontSize: 13, bold: true, margin: [0, 0, 0, 8] },
      ...(about ? [{ text: toTextRuns(about), margin: [0, 0, 0, 8] as [number, number, number, number] }] : []),
      {
        table: {
          headerRows: Math.max(0, headingRows),
          dontBreakRows: true,
          // The column with the longest texts takes what the others leave of the page.
          widths: texts.map((length) => (length === Math.max(...texts) ? '*' : 'auto')),
          body: places.map((line) => line.map(toCell)),
        },
      },
    ],
  }
}

/** The greatest length in each column. */
function measure(places: (Place | undefined)[][], lengthOf: (text: string) => number): number[] {
  const lengths = Array<number>(places[0]?.length ?? 0).fill(1)
  for (const line of places) {
    for (const [column, place] of line.entries()) {
      if (place?.isStart && place.cell.colSpan === 1)
        lengths[column] = Math.max(lengths[column]!, lengthOf(place.cell.textContent.trim()))
    }
  }
  return lengths
}

function toCell(place: Place | undefined): TableCell {
  if (!place?.isStart) return {}
  const { cell, rowSpan } = place
  return {
    text: toTextRuns(cell.textContent.trim()),
    bold: cell.tagName === 'TH',
    alignment: alignments[cell.dataset.align ?? ''] ?? 'left',
    colSpan: cell.colSpan,
    rowSpan,
    borderColor: edges,
    fillColor: groundOf(cell) ?? groundOf(cell.parentElement!),
  }
}

const edges: TableCell['borderColor'] = ['#7c888c', '#7c888c', '#7c888c', '#7c888c']
const alignments: Record<string, 'right' | 'center' | undefined> = { right: 'right', center: 'center' }
const grounds: Record<string, string> = { warning: '#FFEB3B', danger: '#F44336', success: '#4CAF50', info: '#2196F3' }
const groundOf = ({ classList }: Element) => Object.entries(grounds).find(([name]) => classList.contains(name))?.[1]
