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

test('headings are found below a title and empty rows, on the last sheet that is in sight and has rows', async () => {
  const known = ['Code', 'Staff No', 'First Name']
  const nameHeading = (text: string) => (known.includes(text) ? text.replace('Staff No', 'Code') : undefined)
  const staff = [
    ['Staff, Code of 2031'],
    [],
    [null, 'Staff No', 'Code', '', 'First Name'],
    [null, 'S1', 'E1', 'x', 'Mei'],
  ]
  const book = utils.book_new(utils.aoa_to_sheet([['Code'], ['old']]), 'Old')
  utils.book_append_sheet(book, utils.aoa_to_sheet(staff), 'Staff')
  utils.book_append_sheet(book, utils.aoa_to_sheet([['Code'], ['hidden']]), 'Lists')
  utils.book_append_sheet(book, utils.aoa_to_sheet([['Code', 'First Name']]), 'Headings only')
  utils.book_append_sheet(book, utils.aoa_to_sheet([]), 'Sheet5')
  utils.book_set_sheet_visibility(book, 'Lists', 1)
  const file = new Blob([write(book, { type: 'buffer' })])
  // What is headed so itself goes before what only stands for it.
  expect(await readLastSheet(file, 'Date Join', nameHeading)).toEqual([
    { 'Staff No 2': 'S1', Code: 'E1', 'First Name': 'Mei' },
  ])
})

test('rows that show nothing are no rows', async () => {
  const file = fileOf([['Employee Code', 'Hours'], ['A1'], [{ t: 's', v: '', f: 'IF(C3="","",C3)' }, ' '], ['', 0]])
  expect(await readLastSheet(file, 'Date Join')).toEqual([{ 'Employee Code': 'A1' }, { 'Employee Code': '', Hours: 0 }])
})
