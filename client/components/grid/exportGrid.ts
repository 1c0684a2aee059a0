import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { FoundRows, Row } from '../../forms/tableConfig.ts'
import { findAction } from '../../resources/byName.ts'
import { saveFile } from '../../device/saveFile.ts'
import { toSheetValue } from '../../device/workbook/sheetValue.ts'
import { exportJsonToExcelService as sheets, type SheetRow } from '../../device/workbook/workbook.ts'
import { shownValue } from './formatCell.ts'
import type { GridState } from './GridState.ts'
import { isExported } from './isExported.ts'
import { footerOf } from './localRows.ts'

/** Saves all rows that the search found as a spreadsheet file. */
export async function exportGrid(grid: GridState): Promise<void> {
  const wanted = grid.options.export
  if (!wanted) return
  const name = `${companyTime.show().format('dddMMDDYYYYHHmmss')}.xlsx`
  if ('result' in wanted) {
    const records = wanted.result.map((record) =>
      Object.fromEntries(Object.entries(record).map(([field, value]) => [field, toSheetValue(value)])),
    )
    return saveFile(await sheets.jsonToSheet(records, wanted), name)
  }
  const { model, method } = wanted.api
  const action = await findAction(model, method)
  if (!action) throw new Error(`${model}.${method}: no such call.`)
  const columns = grid.config.tCols.filter(isExported)
  const { limit: _limit, offset: _offset, ...request } = grid.toRequest()
  const { data } = await action({ ...request, attributes: columns.map((column) => column.colField) })
  await saveRows(grid, columns, { rows: data as Row[] }, name)
}

/** Writes rows under translated headings; beneath them their sums and what they are about, where the page tells it. */
export async function saveRows(
  grid: GridState,
  columns: readonly GridColumn[],
  { rows, aggr }: Pick<FoundRows, 'rows' | 'aggr'>,
  fileName: string,
  sheetName?: string,
): Promise<void> {
  const kinds = columns.map(({ colFormat, colFormatDate, colAggregate }) => {
    if (colFormat === 'number' || colAggregate) return 'number'
    if (colFormatDate) return colFormat === 'datetime' ? 'datetime' : 'date'
    return undefined
  })
  const drawRows = function* (): Generator<SheetRow> {
    yield columns.map((column) => ({ value: t(column.colHead), isBold: true }))
    for (const row of rows) yield columns.map((column, index) => toSheetValue(shownValue(row, column), kinds[index]))
    if (grid.options.isAggregate)
      yield columns.map((column) => ({ value: footerOf(column, rows, aggr) ?? null, isBold: true }))
    const about = grid.options.toolBar?.copyTo?.about?.()
    if (about) yield* [[], [about]]
  }
  const file = await sheets.aoaToSheet({ rows: drawRows(), name: sheetName, stickyRowsCount: 1 })
  await saveFile(file, fileName)
}
