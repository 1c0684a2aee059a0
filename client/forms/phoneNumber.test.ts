import { expect, test } from 'vitest'
import { type CountryCode, listCountries, readPhoneNumber, showPhoneNumber } from './phoneNumber.ts'

test.each<[string, CountryCode, string | undefined]>([
  ['012-345 6789', 'MY', '+60123456789'],
  ['081 234 5678', 'TH', '+66812345678'],
  ['+66 81 234 5678', 'MY', '+66812345678'],
  ['01161234567', 'TH', '+601161234567'],
  ['0123456789012', 'TH', undefined],
  ['12', 'MY', undefined],
  ['012345678a', 'MY', undefined],
])('%s typed for %s is %s', (text, country, number) => {
  expect(readPhoneNumber(text, country)).toBe(number)
})

test('a stored number shows as people write it, and reads back the same', () => {
  const { country, text } = showPhoneNumber('+60123456789')
  expect(readPhoneNumber(text, country!)).toBe('+60123456789')
  expect(text).toMatch(/^0/)
  expect(showPhoneNumber('ext. 12')).toEqual({ text: 'ext. 12' })
})

test('Malaysia and Thailand lead the countries', () => {
  expect(
    listCountries('en')
      .slice(0, 3)
      .map(({ name }) => name),
  ).toEqual(['Malaysia', 'Thailand', 'Afghanistan'])
})
