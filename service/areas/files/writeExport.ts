import { Export, inOrder } from '../../../common/actions/admin/exportTemplate.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { malformed } from '../../core/appError.ts'
import { readJson } from '../../core/readJson.ts'
import { readInput } from '../../entities/readInput.ts'
import { demandFewCells } from './demandFewCells.ts'
import { openSheets } from './openSheets.ts'

/** The longest text that spreadsheet programs take in a cell. */
const longestText = 32_767

/** The bytes of a workbook with a report's rows, as the request's body asks for them. */
export async function writeExport(body: Uint8Array | undefined): Promise<Uint8Array> {
  const { header, data } = read(body)
  const columns = inOrder(header.TemplateReportDetails).filter(({ trdt_active }) => trdt_active !== 0)
  demandFewCells(data.length, columns.length)
  const rows = [
    columns.map(({ trdt_display_name }) => toCell(trdt_display_name)),
    ...data.map((row) => columns.map(({ trdt_field_name }) => toCell(row[trdt_field_name]))),
  ]
  const { utils, write } = await openSheets()
  const sheet = utils.aoa_to_sheet(rows)
  sheet['!cols'] = columns.map((_column, place) => ({
    wch: Math.min(60, 2 + Math.max(8, ...rows.slice(0, 200).map((row) => String(row[place] ?? '').length))),
  }))
  return write(utils.book_new(sheet, 'Sheet1'), { type: 'buffer', compression: true })
}

function read(body: Uint8Array = new Uint8Array()): ActionInput<typeof Export.getExport> {
  // Millions of rows take long to be only parsed.
  let rows = 0
  for (let at = body.indexOf(0x7b); at >= 0; at = body.indexOf(0x7b, at + 1)) rows++
  demandFewCells(rows, 1)
  let sent: Record<string, unknown>
  try {
    sent = readJson(new TextDecoder().decode(body)) as Record<string, unknown>
  } catch {
    throw malformed('The body can not be read.')
  }
  return readInput(Export.getExport.input!, sent) as ActionInput<typeof Export.getExport>
}

/** Only plain values get through: of a list or a record the writer would make a formula. */
function toCell(value: unknown): string | number | null {
  if (value === null || value === undefined) return null
  if (typeof value === 'number') return value
  return (typeof value === 'string' ? value : (JSON.stringify(value) ?? '')).slice(0, longestText)
}
