import { utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readLastSheet } from './readLastSheet.ts'

const fileOf = (rows: unknown[][]) => new Blob([write(utils.book_new(utils.aoa_to_sheet(rows)), { type: 'buffer' })])

test('codes and phone numbers that are figures keep the zeros that the sheet shows', async () => {
  const figure = (v: number, z: string) => ({ t: 'n', v, z })
  const rows = [
    ['Employee Code', 'Cell Phone', 'Date Join', 'Hours'],
    [],
    [figure(7, '0000'), figure(812345678, '000-000-0000'), figure(45351, 'dd/mm/yyyy'), figure(0.5, '0.00')],
  ]
  expect(await readLastSheet(fileOf(rows), 'Date Join')).toEqual([
    { 'Employee Code': '0007', 'Cell Phone': '081-234-5678', 'Date Join': 45351, Hours: 0.5 },
  ])
})

test('rows that show nothing are no rows', async () => {
  const file = fileOf([['Employee Code', 'Hours'], ['A1'], [{ t: 's', v: '', f: 'IF(C3="","",C3)' }, ' '], ['', 0]])
  expect(await readLastSheet(file, 'Date Join')).toEqual([{ 'Employee Code': 'A1' }, { 'Employee Code': '', Hours: 0 }])
})
