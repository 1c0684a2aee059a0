import { utils, write } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readLastSheet } from './readLastSheet.ts'

const fileOf = (rows: unknown[][]) => new Blob([write(utils.book_new(utils.aoa_to_sheet(rows)), { type: 'buffer' })])

test('codes and phone numbers that are figures keep the zeros and letters that the sheet shows', async () => {
  const figure = (v: number, z: string) => ({ t: 'n', v, z })
  const rows = [
    ['Employee Code', 'Cell Phone', 'Date Join', 'Hours'],
    [],
    [figure(7, '0000'), figure(812345678, '000-000-0000'), figure(45351, 'dd/mm/yyyy'), figure(0.5, '0.00')],
    [figure(14, '"M-"0000'), figure(66, '0'), figure(45351, 'mmm yy'), figure(1200, '"RM "0.00')],
  ]
  expect(await readLastSheet(fileOf(rows), 'Date Join')).toEqual([
    { 'Employee Code': '0007', 'Cell Phone': '081-234-5678', 'Date Join': 45351, Hours: 0.5 },
    { 'Employee Code': 'M-0014', 'Cell Phone': 66, 'Date Join': 45351, Hours: 1200 },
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

test('what is merged down stands for each row beside it, but for the spare ones', async () => {
  const sheet = utils.aoa_to_sheet([
    ['Staff of 2031'],
    ['Department', 'Name'],
    [null, 'Code', 'First Name'],
    ['Sales', 'A1', 'Mei'],
    [null, 'A2', 'Ann'],
    [''],
    ['Stores', 'A3', 'Lim'],
    [null, 'A4', 'Bea'],
  ])
  sheet['!merges'] = ['A1:C1', 'A2:A3', 'B2:C2', 'A4:A6', 'A7:A1048576'].map((cells) => utils.decode_range(cells))
  const file = new Blob([write(utils.book_new(sheet), { type: 'buffer' })])
  const known = ['Department', 'Code', 'First Name']
  const rows = await readLastSheet(file, 'Date Join', (text) => known.find((heading) => heading === text))
  expect(rows.map(Object.values)).toEqual([
    ['Sales', 'A1', 'Mei'],
    ['Sales', 'A2', 'Ann'],
    ['Stores', 'A3', 'Lim'],
    ['Stores', 'A4', 'Bea'],
  ])
})
