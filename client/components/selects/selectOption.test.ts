import { expect, test } from 'vitest'
import { toOption } from './selectOption.ts'

const row = { acct_no: 7, acct_code: 'A1', id: 2, text: 'Plain', zero: 0 }

test.each([
  [{ optId: 'acct_no', optText: '{{acct_code}} - {{acct_name1}}' }, 7, 'A1 - '],
  [{ optId: 'acct_no', optText: ['acct_code', 'text'] }, 7, 'A1 : Plain'],
  [{ optId: 'zero' }, 2, 'Plain'],
  [{}, 2, 'Plain'],
])('%o', (fields, id, text) => {
  expect(toOption(row, fields)).toEqual({ id, text, row })
})
