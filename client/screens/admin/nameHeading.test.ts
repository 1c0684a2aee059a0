import { expect, test } from 'vitest'
import en from '../../translations/en/ImportEmployee.json'
import th from '../../translations/th/ImportEmployee.json'
import zh from '../../translations/zh/ImportEmployee.json'
import { nameHeading } from './nameHeading.ts'

test.each([
  ['Firstname', 'Firstname'],
  [' FIRST name ', 'Firstname'],
  ['Date Joined', 'Date Join'],
  ['mobile phone', 'Cell Phone'],
  ['工号', 'Employee Code'],
  ['姓名', 'Firstname'],
  ['First', undefined],
])('a column headed "%s" is read as %s', (written, heading) => {
  expect(nameHeading(written)).toBe(heading)
})

test('a sheet may be headed as the preview is, in every language', () => {
  const headings = [en, th, zh].map((texts) =>
    [texts.emp_code, texts.emp_firstname, texts.emp_lastname, texts.emp_nickname, texts.emp_datejoin, texts.emp_deptid]
      .concat(texts.emp_email, texts.emp_cellphone)
      .map(nameHeading),
  )
  const own = ['Employee Code', 'Firstname', 'Lastname', 'Nickname', 'Date Join', 'emp_deptid', 'Email', 'Cell Phone']
  expect(headings).toEqual([own, own, own])
})
