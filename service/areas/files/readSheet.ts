import type { CellObject, WorkBook } from '@e965/xlsx'
import { addDays } from '../../../common/rules/businessDays.ts'
import { demandFewCells } from './demandFewCells.ts'
import { openSheets } from './openSheets.ts'

/** How the two kinds of workbook begin; the reader would take any other file for a text table. */
const signatures = ['504b0304', 'd0cf11e0']

/**
 * The rows of a workbook's first sheet that hold something, as the texts that they show; date cells as "YYYY-MM-DD".
 * Nothing for a file that is no workbook.
 */
export async function readSheet(sent: Uint8Array): Promise<string[][] | undefined> {
  const file = Buffer.from(sent.buffer, sent.byteOffset, sent.byteLength)
  if (!signatures.includes(file.toString('hex', 0, 4))) return undefined
  const { read, SSF, utils, demandSmall } = await openSheets()
  let book: WorkBook
  try {
    book = read(file, { dense: true, sheets: 0, cellNF: true, cellFormula: false, cellHTML: false })
  } catch {
    demandSmall()
    return undefined
  }
  const dayZero = book.Workbook?.WBProps?.date1904 ? '1904-01-01' : '1899-12-30'
  const textOf = ({ t, v, z, w }: CellObject) => {
    if (t === 'n' && z && w && SSF.is_date(z) && Math.abs(Number(v)) < 2_900_000)
      return addDays(dayZero, Math.floor(Number(v)))
    // A sheet shortens figures of twelve digits and more, such as a long code.
    const isShortened = t === 'n' && /\dE\+\d/.test(w ?? '')
    return String((isShortened ? v : w) ?? v ?? '').trim()
  }
  const sheet = book.Sheets[book.SheetNames[0]!]
  const rows = (sheet?.['!data'] ?? []) as CellObject[][]
  // A row is as long as its last cell says, and a sheet as large as it calls itself.
  const { e: end } = utils.decode_range(sheet?.['!ref'] ?? 'A1')
  const columns = rows.reduce((most, { length }) => Math.max(most, length), end.c + 1)
  demandFewCells(Math.max(rows.length, end.r + 1), columns)
  return rows.map((row) => row.map(textOf)).filter((row) => row.some(Boolean))
}
