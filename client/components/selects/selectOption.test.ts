import { expect, test } from 'vitest'
import { findMeant, toOption } from './selectOption.ts'

const row = { acct_no: 7, acct_code: 'A1', id: 2, text: 'Plain', zero: 0 }

test.each([
  [{ optId: 'acct_no', optText: '{{acct_code}} - {{acct_name1}}' }, 7, 'A1 - '],
  [{ optId: 'acct_no', optText: ['acct_code', 'text'] }, 7, 'A1 : Plain'],
  [{ optId: 'zero' }, 2, 'Plain'],
  [{}, 2, 'Plain'],
])('%o', (fields, id, text) => {
  expect(toOption(row, fields)).toEqual({ id, text, row })
})

const people = [
  { emp_code: 'E10', emp_firstname: 'Farah', emp_lastname: 'Nadia' },
  { emp_code: 'E1', emp_firstname: 'Nadia', emp_barcode: '955' },
  { emp_code: 'E11', emp_firstname: 'E1', emp_barcode: '9551' },
].map((person) => toOption(person, { optText: ['emp_code', 'emp_firstname', 'emp_lastname'] }))

test.each([
  ['e10', 'E10 : Farah Nadia'],
  ['nadia', 'E1 : Nadia'],
  [' E1 ', 'E1 : Nadia'],
  ['955', 'E1 : Nadia'],
  ['nad', undefined],
])('of several options "%s" means %s', (typed, text) => {
  expect(findMeant(people, typed)?.text).toBe(text)
})
