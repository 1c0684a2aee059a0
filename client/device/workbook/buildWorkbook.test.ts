import { read, utils } from '@e965/xlsx'
import { expect, it } from 'vitest'
import { buildWorkbook } from './buildWorkbook.ts'
import { toSheetValue } from './sheetValue.ts'

async function writeAndRead(sheet: Parameters<typeof buildWorkbook>[0]) {
  const book = read(await (await buildWorkbook(sheet)).arrayBuffer(), {
    cellDates: false,
    cellNF: true,
    cellStyles: true,
  })
  return { names: book.SheetNames, sheet: book.Sheets[book.SheetNames[0]!]! }
}

it('writes real numbers and dates, and texts as texts whatever they begin with', async () => {
  const formulas = ['=1+1', '+60 12', '-A', '@SUM(A1)']
  const { sheet } = await writeAndRead({
    rows: [
      formulas,
      [toSheetValue('1234.50', 'number'), toSheetValue('2024-03-01T00:00:00.000Z'), toSheetValue('007'), true],
    ],
  })
  expect(formulas.map((_, column) => sheet[utils.encode_cell({ r: 0, c: column })])).toMatchObject(
    formulas.map((text) => ({ t: 's', v: text })),
  )
  expect(sheet.A1.f).toBeUndefined()
  expect([sheet.A2, sheet.B2, sheet.C2, sheet.D2]).toMatchObject([
    { t: 'n', v: 1234.5 },
    { t: 'n', v: 45352, z: 'dd/mm/yyyy' },
    { t: 's', v: '007' },
    { t: 'b', v: true },
  ])
})

it('takes any name and any text, and keeps joined cells', async () => {
  const { names, sheet } = await writeAndRead({
    name: 'Sales: by store/month [2026] with a very long name',
    rows: [
      [{ value: 'Jan\u0000uary <&>', columnSpan: 2 }, null],
      ['x'.repeat(40_000), null],
    ],
  })
  expect(names).toEqual(['Sales  by store month  2026  wi'])
  expect(sheet.A1.v).toBe('January <&>')
  expect(sheet.A2.v).toHaveLength(32_767)
  expect(sheet['!merges']).toEqual([{ s: { r: 0, c: 0 }, e: { r: 0, c: 1 } }])
})

it('makes columns as wide as their texts, Chinese ones too', async () => {
  const { sheet } = await writeAndRead({ rows: [['Pasar Mini Seri Emas', '吉隆坡福满楼贸易公司']] })
  const [letters, chinese] = sheet['!cols']!
  expect(letters!.width).toBeGreaterThan(20)
  expect(chinese!.width).toBe(letters!.width)
})

it('tells a point in time by the local clock, a business date without any', () => {
  const time = new Date('2024-03-01T00:00:00.000Z')
  expect(toSheetValue(time.toISOString(), 'datetime')).toEqual(new Date('2024-03-01T08:00:00Z'))
  expect(toSheetValue(time.toISOString())).toEqual(time)
  expect(toSheetValue('2024-03-01', 'date')).toEqual(time)
  // So reads a customer's reference.
  expect(toSheetValue('2024-03-01')).toBe('2024-03-01')
})
