/*
 * Checks that tellApart compares names without regard to case across the whole list before it
 * names anybody, and that one code listed twice is no clash.
 */
import { expect, test } from 'vitest'
import { tellApart } from './employeeNames.ts'

const person = (emp_code: string, emp_firstname: string, emp_nicname: string | null = null) => ({
  emp_code,
  emp_firstname,
  emp_lastname: null,
  emp_nicname,
})

test('Only those who would be called the same are named with their codes, however often each of them is listed', () => {
  const people = [
    person('1', 'Som'),
    person('2', 'som'),
    person('3', 'Som', 'Noi'),
    person('4', 'Noi'),
    person('4', 'Noi'),
  ]
  expect(people.map(tellApart(people))).toEqual(['1 : Som', '2 : som', 'Som (Noi)', 'Noi', 'Noi'])
  const shortNameOf = (one: (typeof people)[number]) => one.emp_nicname ?? one.emp_firstname
  // By nickname the third person is "Noi" too, so codes 3 and 4 now clash.
  expect(people.map(tellApart(people, shortNameOf))).toEqual(['1 : Som', '2 : som', '3 : Noi', '4 : Noi', '4 : Noi'])
})
