import { expect, it } from 'vitest'
import type { GridColumn } from '../../forms/definitions.ts'
import { fitColumns } from './columnWidths.ts'

const columns: GridColumn[] = ['tools', 'code', 'name', 'amount'].map((colField) => ({ colHead: colField, colField }))
const needs = [40, 80, 300, 100]

it.each([
  ['shares out the room to spare', 1000, [40, 160, 600, 200]],
  ['cuts only the long texts', 400, [40, 80, 180, 100]],
  ['scrolls rather than cut codes and amounts', 200, [40, 80, 130, 100]],
])('%s', (_, available, widths) => expect(fitColumns(columns, needs, available)).toEqual(widths))

it('never cuts a long figure', () => {
  const own = columns.map((column) =>
    column.colField === 'amount' ? { ...column, colAlign: 'right' as const } : column,
  )
  expect(fitColumns(own, [40, 80, 300, 160], 430)).toEqual([40, 80, 150, 160])
})

it('keeps the widths that the screen has set', () => {
  const own = columns.map((column) => (column.colField === 'name' ? { ...column, colSize: '42%' } : column))
  expect(fitColumns(own, needs, 1000)).toEqual([40, 240, 420, 300])
})
