import { beforeEach, expect, test } from 'vitest'
import { notices } from '../core/notices.ts'
import { toRequest } from './toRequest.ts'
import { check, checks, failed, findFailure, noRules } from './validation.ts'

const rules = {
  ...noRules(),
  require: ['code', 'tags'],
  number: ['count'],
  format: [
    { name: 'mail', type: 'email' },
    { name: 'rate', type: 'number', options: { signed: true, places: 6 } },
    { name: 'price', type: 'number' },
    { name: 'share', type: 'decimal' },
    { name: 'days', type: 'number', options: { places: 0 } },
    { name: 'alias', type: 'upper' },
  ],
  dates: [{ name: 'from' }, { name: 'to', notBefore: 'from' }],
}
const sound = { code: 'A', tags: [1, 2] }

beforeEach(() => {
  notices.current = undefined
})

test.each([
  ['blank text', { code: '' }, 'code: cannot be blank!'],
  ['spaces alone', { code: ' ' }, 'code: cannot be blank!'],
  ['nothing chosen', { tags: [] }, 'tags: cannot be blank!'],
  ['zero is filled in', { code: 0 }, undefined],
  ['letters in a number', { count: '12a' }, 'count: must be only number!'],
  ['a negative number', { count: '-3' }, undefined],
  ['letters in a decimal', { rate: '1,5' }, 'rate: must be only number!'],
  ['a rate that may be negative and long', { rate: '-4.212345' }, undefined],
  ['a negative price', { price: '-18.50' }, 'price: This figure can not be negative.'],
  ['a third decimal', { share: '2.555' }, 'share: At most 2 decimals.'],
  ['zeros at the end', { share: '2.5500', days: '3.0' }, undefined],
  ['half a day', { days: 1.5 }, 'days: Please input a whole number.'],
  ['a short date', { from: '05/03/24' }, 'from: Please enter all four digits of the year.'],
  ['a short Chinese date', { from: '24年3月5日' }, 'from: Please enter all four digits of the year.'],
  ['a time that no clock shows', { from: '25:99' }, 'from: Invalid time'],
  ['a day that no month has', { from: '2024-02-31 10:00' }, 'from: Invalid date'],
  ['a day without its year', { from: '29/2' }, 'from: Please add the year.'],
  ['a day that no year has', { from: '31/2' }, 'from: Invalid date'],
  ['an end before its start', { from: '2024-03-05', to: '2024-03-04' }, 'The end can not lie before the start.'],
  ['a single day', { from: '2024-03-05', to: '2024-03-05' }, undefined],
  ['no address', { mail: 'someone' }, 'mail: must be only email!'],
  ['an address with a two-part ending', { mail: 'a.b-c@d.example.co.th' }, undefined],
  ['an optional address left empty', { mail: null, alias: '' }, undefined],
  ['each kind by its own rule', { alias: 'Abc' }, 'alias: Please input data in upper-case.'],
  ['the first failure only', { mail: 'x', count: 'x' }, 'count: must be only number!'],
])('%s', (_, fields, notice) => {
  const record = { ...sound, ...fields }
  expect(check(record, rules)).toBe(!notice)
  expect(notices.current?.text).toBe(notice)
  expect(failed.get()?.record).toBe(notice ? record : undefined)
})

test('negative numbers fail where only positive ones are allowed', () => {
  expect(findFailure({ ...sound, count: -1 }, { ...rules, options: { onlyPosNumber: true } })?.notice).toBe(
    'must be only positive number!',
  )
})

test('records are checked in turn; an empty list does not pass', () => {
  expect(checks([sound, { ...sound, code: '' }], rules)).toBe(false)
  expect(checks([sound, sound], rules)).toBe(true)
  expect(checks([], rules)).toBe(false)
})

test('choices are sent joined, picture bytes not at all, and the record stays', () => {
  const password = { newPass: 'x' }
  const record = { tags: [1, 2], none: [], picture: { type: 'Buffer', data: [1, 2] }, password, gone: null }
  expect(toRequest(record)).toEqual({ tags: '1,2', none: '', password, gone: null })
  expect(record.tags).toEqual([1, 2])
})
