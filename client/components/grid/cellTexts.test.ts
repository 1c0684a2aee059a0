import { expect, it } from 'vitest'
import type { GridColumn } from '../../forms/definitions.ts'
import { formatCell } from './formatCell.ts'
import { aggregate, sortRows } from './localRows.ts'
import { readValue } from './readTable.ts'
import { buildRowLink } from './rowLink.ts'

const show = (value: unknown, column: Partial<GridColumn> = {}, more = {}) =>
  formatCell({ f: value, ...more }, { colHead: 'F', colField: 'f', ...column })
const date = { colFormat: 'date', colFormatDate: 'DD/MM/YYYY' }

it.each([
  ['the text that stands for a key', show(3, {}, { _display_f: 'J03 : Site A' }), 'J03 : Site A'],
  [
    'for whom a shared customer has ordered',
    show(3, { colBeside: 'name' }, { _display_f: 'Walk-in', name: 'Mrs Lim' }),
    'Mrs Lim (Walk-in)',
  ],
  [
    "a customer's own name once, also behind his code",
    show(3, { colBeside: 'name' }, { _display_f: 'L-1 : Lim', name: 'Lim' }),
    'L-1 : Lim',
  ],
  ['zero', show(0), '0'],
  ['nothing', show(null), ''],
  ['an exact amount', show('1234.5', { colFormat: 'number' }), '1,234.50'],
  ['a price below a cent', show(0.0345, { colFormat: 'number' }), '0.0345'],
  ['no number', show('n/a', { colFormat: 'number' }), ''],
  ['a business date, whatever the time zone', show('2024-03-01T00:00:00.000Z', date), '01/03/2024'],
  ['no date', show(null, date), ''],
  ['a time of day', show('08:30:00', { colFormat: 'time', colFormatDate: 'HH:mm' }), '08:30'],
])('shows %s', (_, shown, text) => expect(shown).toBe(text))

it('shows a point in time in local time', () => {
  expect(show('2024-03-01T20:15:00Z', { colFormat: 'datetime', colFormatDate: 'DD/MM HH:mm' })).toBe('02/03 04:15')
})

const columns: GridColumn[] = [{ colHead: 'Day', colField: 'day', colFormat: 'date' }]
it.each([
  ['signs encoded', [{ index: 'code' }], '/x/A%20B%27%221%2F2'],
  ['a date', [{ index: 'code' }, { index: 'day' }], '/x/A%20B%27%221%2F2/2024-03-01'],
  [
    "a search value before the row's",
    [{ index: 'year', searchField: true }, { index: 'code' }, { index: 'missing' }],
    '/x/2026/A%20B%27%221%2F2',
  ],
])('leads to a path with %s', (_, params, path) => {
  expect(
    buildRowLink('/x', params, { code: `A B'"1/2`, day: '2024-03-01T00:00:00.000Z', year: 1 }, { year: 2026 }, columns),
  ).toBe(path)
})

it('sorts numbers by value, texts without case, and empty ones last', () => {
  const sort = (values: unknown[], isAscending = true) =>
    sortRows(
      values.map((f) => ({ f })),
      'f',
      isAscending,
    ).map((row) => row.f)
  expect(sort([10, null, '9.5', 2])).toEqual([2, '9.5', 10, null])
  expect(sort(['b', '', 'A', 'c'], false)).toEqual(['c', 'b', 'A', ''])
})

it.each([
  ['sum', ['0.1', 0.2, null], 0.3],
  ['sum', [], 0],
  ['sum', [1, 'n/a'], undefined],
  ['count', ['a', 'b'], 2],
  ['avg', [1, 2, 6], 3],
  ['avg', [], undefined],
  ['min', ['10', 9], 9],
  ['max', ['10', 9], 10],
] as const)('tells the %s of %j as %s', (colAggregate, values, result) => {
  expect(
    aggregate(
      values.map((f) => ({ f })),
      { colHead: 'F', colField: 'f', colAggregate },
    ),
  ).toBe(result)
})

it.each([
  [' 1,234.50 ', 1234.5],
  ['-7', -7],
  ['0123456', '0123456'],
  ['1,23', '1,23'],
  ['01/03/2024', new Date('2024-03-01T00:00:00Z')],
  ['31/02/2024', '31/02/2024'],
])('reads %j of a table as %s', (text, value) => expect(readValue(text)).toEqual(value))
