import { expect, test } from 'vitest'
import { buildListing } from './initListingService.ts'

const row = (name: string, cp_type: string, options: object | null = null, cp_listing = 0) => ({
  cp_fieldname: name,
  Component: {
    cp_tablename: 'accountmst',
    cp_fieldname: name,
    cp_type,
    cp_options: options && JSON.stringify(options),
    cp_mandatory: 1,
    cp_readonly: 1,
    cp_quickmode: 0,
    cp_listing,
  },
})

test('a search field can be emptied, takes parts of an address and adds no records', () => {
  const { searchesConfig } = buildListing(
    [row('a', 'text', { modal: { name: 'x' }, allowClear: false, validation_type: 'email' })],
    [],
  )
  expect(searchesConfig).toEqual([{ id: 'a', title: 'a', type: 'text', options: { allowClear: true } }])
})

test.each([
  ['plain', row('a', 'text'), { ordering: true }],
  [
    'date',
    row('a', 'datetime', { dfFormat: 'DD/MM/YYYY' }),
    { ordering: true, colFormat: 'datetime', colFormatDate: 'DD/MM/YYYY' },
  ],
  [
    'amount',
    row('a', 'decimal', { align: 'right', decimals: 2 }),
    { ordering: true, colAlign: 'right', colFormat: 'number' },
  ],
  ['fixed choice', row('a', 'select', { data: '[{"id":1,"text":"One"}]' }), { colTranslate: true }],
  [
    'switch',
    row('a', 'boolean'),
    { colComponent: { cp_type: 'boolean', cp_options: { size: 'small', disable: true } } },
  ],
  [
    'editable choice',
    row('a', 'select', { data: '[{"id":1,"text":"One"}]' }, 1),
    { colComponent: { cp_options: { data: [{ id: 1, text: 'One' }] } } },
  ],
  ['editable without options', row('a', 'text', null, 1), { colComponent: { cp_options: null } }],
])('%s column', (_, column, expected) => {
  expect(buildListing([], [column]).columnsConfig).toMatchObject([{ colHead: 'a', colField: 'a', ...expected }])
})
