import { read, utils } from '@e965/xlsx'
import { expect, it } from 'vitest'
import { buildWorkbook } from '../../device/workbook/buildWorkbook.ts'
import { readTable } from './readTable.ts'

const cell = (textContent: string, colSpan = 1, rowSpan = 1, dataset: Record<string, string> = {}) => ({
  textContent,
  colSpan,
  rowSpan,
  tagName: 'TD',
  dataset,
})
const length = (text: string) => cell(text, 1, 1, { kind: 'length' })
const line = (cells: ReturnType<typeof cell>[], isHidden = false) => ({ cells, hasAttribute: () => isHidden })

it('saves a table with its joined cells, dates and sums, without rows that are not printed', async () => {
  const rows = [
    line([cell('Partner', 1, 2), cell('Sales', 2)]),
    line([cell('Date'), cell('Amount')]),
    line([cell('A')], true),
    line([cell('=B'), cell('31/12/2026'), cell('1,234.50')]),
    line([cell('007', 1, 3), cell('01/01/2027'), cell('-0.25')]),
    line([cell('Total'), cell('1,234.25')]),
  ]
  const book = read(await (await buildWorkbook({ rows: readTable({ rows } as never) })).arrayBuffer(), {
    cellDates: true,
    UTC: true,
  })
  const sheet = book.Sheets.Sheet1!
  expect(utils.sheet_to_json(sheet, { header: 1, UTC: true, defval: null })).toEqual([
    ['Partner', 'Sales', null],
    [null, 'Date', 'Amount'],
    ['=B', new Date('2026-12-31'), 1234.5],
    ['007', new Date('2027-01-01'), -0.25],
    [null, 'Total', 1234.25],
  ])
  expect(sheet['!merges']!.map((range) => utils.encode_range(range))).toEqual(['A1:A2', 'B1:C1', 'A4:A5'])
})

it('saves lengths of time so that they look as on the page and can be summed, but no times of day', async () => {
  const rows = [line([cell('07:45'), length('07:45'), length('25:15'), length('')])]
  const book = read(await (await buildWorkbook({ rows: readTable({ rows } as never) })).arrayBuffer())
  const { A1, B1, C1, D1 } = book.Sheets.Sheet1!
  expect([A1.v, B1.v, C1.v, D1?.v ?? '']).toEqual(['07:45', 7.75 / 24, 25.25 / 24, ''])
  expect([B1.w, C1.w]).toEqual(['07:45', '25:15'])
})

it('saves codes of figures as texts, and days as dates however the page writes them', async () => {
  const rows = [line([cell('1001', 1, 1, { kind: 'text' }), cell('01 ธ.ค. 2026', 1, 1, { day: '2026-12-01' })])]
  const book = read(await (await buildWorkbook({ rows: readTable({ rows } as never) })).arrayBuffer())
  const { A1, B1 } = book.Sheets.Sheet1!
  expect([A1.v, B1.v, B1.w]).toEqual(['1001', 46_357, '01 Dec 2026'])
})
