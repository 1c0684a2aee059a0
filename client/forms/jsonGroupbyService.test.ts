import { expect, test } from 'vitest'
import { jsonGroupbyService } from './jsonGroupbyService.ts'

test('groups follow their first rows and keep the order within', () => {
  const rows = [
    { date: '2 Dec', no: 1 },
    { date: '1 Dec', no: 2 },
    { date: '2 Dec', no: 3 },
    { date: 'constructor', no: 4 },
  ]
  expect(Object.entries(jsonGroupbyService.key(rows, 'date'))).toEqual([
    ['2 Dec', [rows[0], rows[2]]],
    ['1 Dec', [rows[1]]],
    ['constructor', [rows[3]]],
  ])
})

test('whole numbers come first, in rising order', () => {
  expect(Object.keys(jsonGroupbyService.key([{ no: 'x' }, { no: 10 }, { no: 2 }], 'no'))).toEqual(['2', '10', 'x'])
})
