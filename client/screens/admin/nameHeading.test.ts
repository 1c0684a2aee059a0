import { expect, test } from 'vitest'
import { bringTexts } from '../../core/translations.ts'
import texts from '../../translations/th/ImportEmployee.json'
import { nameHeading } from './nameHeading.ts'

// Thai texts stand in for those of the reader's language.
bringTexts('en', { ImportEmployee: texts })

test.each([
  ['Firstname', 'Firstname'],
  [' FIRST name ', 'Firstname'],
  ['Nick Name', 'Nickname'],
  ['Department', 'emp_deptid'],
  ['phone', 'Cell Phone'],
  ['นามสกุล', 'Lastname'],
  ['วันที่เริ่มงาน', 'Date Join'],
  ['First', 'First'],
])('a column headed "%s" is read as %s', (written, heading) => {
  expect(nameHeading(written)).toBe(heading)
})
