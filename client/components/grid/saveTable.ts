import { saveFile } from '../../device/saveFile.ts'
import { exportJsonToExcelService, type SheetCell } from '../../device/workbook/workbook.ts'
import { saveRows } from './exportGrid.ts'
import type { GridState } from './GridState.ts'
import { isExported } from './isExported.ts'
import { findTable } from './print.ts'
import { readTable } from './readTable.ts'
import { companyTime } from '../../device/companyTime.ts'

/** A title may hold a slash, which would begin a path. */
const nameFile = (name: string) =>
  `${name.replace(/[/\\]/g, '-')}-${companyTime.show().format('YYYY-MM-DD-HH-mm-ss')}.xlsx`

/** Saves a table of the page as a spreadsheet file. */
export async function saveTable(id: string, name: string): Promise<void> {
  const table = findTable(id) as HTMLTableElement
  const rows: SheetCell[][] = readTable(table)
  // "Mon 1" alone may be a day of February or of March: what the table is about takes the empty corner.
  const corner = rows[0]?.[0]
  if (corner?.value === '' && table.caption) corner.value = table.caption.textContent.trim()
  await saveFile(await exportJsonToExcelService.aoaToSheet({ rows, name }), nameFile(name))
}

/** Saves all rows that a grid's search found as a spreadsheet file. */
export async function saveGrid(grid: GridState, name: string): Promise<void> {
  const columns = grid.columns.filter(isExported)
  const { rows, aggr } = await grid.fetchAll()
  await saveRows(grid, columns, { rows, aggr }, nameFile(name), name)
}
