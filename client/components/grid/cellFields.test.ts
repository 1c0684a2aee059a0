import { expect, it } from 'vitest'
import type { GridColumn } from '../../forms/definitions.ts'
import { createRow, defineCellFields } from './cellFields.ts'

const column = (cp_type: string, cp_options?: Record<string, unknown>): GridColumn => ({
  colHead: '',
  colField: cp_type,
  colComponent: { cp_type, cp_options },
})

it.each([
  ['date', { readOnly: true }, 'DD/MM/YYYY'],
  ['datetime', { readOnly: true }, 'DD/MM/YYYY HH:mm'],
  ['time', { readOnly: true }, 'HH:mm'],
  ['date', { dfFormat: 'YYYY-MM-DD' }, 'YYYY-MM-DD'],
])('gives a %s cell with %j the format %s', (type, options, dfFormat) => {
  expect(defineCellFields([column(type, options)]).get(type)?.options).toEqual({ ...options, dfFormat })
})

it('starts a row with the values that its cells show, visited or not', () => {
  const columns = [
    column('text'),
    column('number'),
    column('decimal', { mayBeEmpty: true }),
    { colHead: '', colField: 'plain' },
  ]
  expect({ ...createRow(columns) }).toEqual({ text: '', number: 0, decimal: '', plain: '' })
})
