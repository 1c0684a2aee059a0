/*
 * Holds reading and writing of workbooks to the same limit of 3 million cells. Sheets to be read
 * are put as raw XML into a real workbook, so that they can claim a size or place cells as no
 * writer would. Exports go through `writeExport`, and one is read back with `readSheet`.
 */
import { CFB, utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readSheet } from './readSheet.ts'
import { writeExport } from './writeExport.ts'

/** A workbook whose sheet has this content. */
function fill(sheet: string): Buffer {
  const zip = CFB.read(write(utils.book_new(utils.aoa_to_sheet([[1]])), { type: 'buffer' }), { type: 'buffer' })
  const content = Buffer.from(`<worksheet>${sheet}</worksheet>`)
  // The size is set along with the content, since the entry still carries that of the sheet it
  // replaces.
  Object.assign(CFB.find(zip, '/xl/worksheets/sheet1.xml')!, { content, size: content.length })
  return CFB.write(zip, { type: 'buffer', fileType: 'zip', compression: true }) as Buffer
}
const row = (no: number, ...cells: string[]) =>
  `<row r="${no}">${cells.map((column) => `<c r="${column}${no}"><v>${no}</v></c>`).join('')}</row>`
const data = (...rows: string[]) => `<sheetData>${rows.join('')}</sheetData>`

// The first claims 1,048,576 rows of 16,384 columns but holds one cell. The second has four
// columns by its D1 and 1,048,576 rows, so 4,194,304 cells. The third has 200 × 16,384 =
// 3,276,800.
test.each([
  ['by its own word', `<dimension ref="A1:XFD1048576"/>${data(row(1, 'A'))}`],
  ['by one far cell', data(row(1, 'A', 'D'), row(1_048_576, 'A'))],
  ['by far cells in few rows', data(...Array.from({ length: 200 }, (_, place) => row(place + 1, 'A', 'XFD')))],
])('a sheet that is too large %s is refused', async (_how, sheet) => {
  await expect(readSheet(fill(sheet))).rejects.toThrow('3 million cells')
})

test('a link over all of a sheet makes it no larger', async () => {
  const link = '<hyperlinks><hyperlink ref="A1:XFD1048576" location="A1"/></hyperlinks>'
  // Rows 2 to 6 are dropped as empty, while the gap at A7 stays, so that B7 keeps its column.
  expect(await readSheet(fill(data(row(1, 'A', 'B'), row(7, 'B')) + link))).toEqual([
    ['1', '1'],
    [undefined, '7'],
  ])
})

test('an export of too many cells is refused, though all are empty', async () => {
  const ask = (columns: number, rows: number) => {
    const details = Array.from({ length: columns }, (_, no) => ({ trdt_field_name: `f${no}`, trdt_display_name: 'F' }))
    return writeExport(
      Buffer.from(JSON.stringify({ header: { TemplateReportDetails: details }, data: Array(rows).fill({}) })),
    )
  }
  await expect(ask(16_000, 200)).rejects.toThrow('3 million cells')
  // Without columns the product is 0; what refuses this is the count of opening braces in the
  // body, made before it is parsed.
  await expect(ask(0, 3_000_001)).rejects.toThrow('3 million cells')
  expect(await readSheet(await ask(2, 20_000))).toEqual([['F', 'F']])
})
