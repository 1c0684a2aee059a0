import type { Export } from '../../../common/actions/admin/exportTemplate.ts'
import type { Handlers } from '../../core/call.ts'
import { inOrder } from './templateHandlers.ts'

/** The longest text that spreadsheet programs take in a cell. */
const longestText = 32_767

export const exportHandlers: Handlers<typeof Export> = {
  async getExport(_call, { header, data }) {
    const { utils, write } = await import('@e965/xlsx')
    const columns = inOrder(header.TemplateReportDetails).filter(({ trdt_active }) => trdt_active !== 0)
    const rows = [
      columns.map(({ trdt_display_name }) => toCell(trdt_display_name)),
      ...data.map((row) => columns.map(({ trdt_field_name }) => toCell(row[trdt_field_name]))),
    ]
    const sheet = utils.aoa_to_sheet(rows)
    sheet['!cols'] = columns.map((_column, place) => ({
      wch: Math.min(60, 2 + Math.max(8, ...rows.slice(0, 200).map((row) => String(row[place] ?? '').length))),
    }))
    const bytes: Buffer = write(utils.book_new(sheet, 'Sheet1'), { type: 'buffer', compression: true })
    return { buffer: { data: [...bytes] } }
  },
}

/** Only plain values get through: of a list or a record the writer would make a formula. */
function toCell(value: unknown): string | number | null {
  if (value === null || value === undefined) return null
  if (typeof value === 'number') return value
  return (typeof value === 'string' ? value : (JSON.stringify(value) ?? '')).slice(0, longestText)
}
