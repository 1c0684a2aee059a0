/*
 * Runs the checks on typed text, the decoding of numeric references and the cleaning of a box's
 * text on literal values. checkText gives undefined for a text that passes and a message for a
 * fault, so the first table sets a right text against a wrong one.
 */
import { expect, test } from 'vitest'
import { checkText } from './checkText.ts'
import { decodeHtmlEntity, encodeHtmlEntity } from './htmlEntities.ts'
import { readText } from './showText.ts'

// ' eight88' has eight characters only with its leading blank, which counts in a new password.
test.each([
  ['email', "k.o'neil@gaharu-lane.co.th", 'accounts@gaharu'],
  ['email', 'mei.ling+erp@gaharu.company', 'mei ling@gaharu.company'],
  ['only_en', 'Abc123', 'ab-c'],
  ['upper', 'ABC', 'ABc'],
  ['only_th', 'ทดสอบ12', 'ทดสอบa'],
  ['number', '12.3456', '12.34567'],
  ['decimal', '12.', '12.345'],
  ['number', 0, '-3'],
  ['number', '12345678901234567890', '123456789012345678901'],
  ['newPassword', ' eight88', 'seven77'],
])('%s takes %j and refuses %j', (validation_type, right, wrong) => {
  expect(checkText(right, { validation_type }, {})).toBeUndefined()
  // isBlank answers before the kind is looked at.
  expect(checkText('', { validation_type }, {})).toBeUndefined()
  expect(checkText(wrong, { validation_type }, {})).toBeTruthy()
  expect(checkText(wrong, { validation_type, message: 'Own words' }, {})).toBe('Own words')
})

test('a repeated text must equal the first', () => {
  const rule = { validation_type: 'matchElement', matchElement: 'first' }
  expect(checkText('secret', rule, { first: 'secret' })).toBeUndefined()
  // The comparison is strict, so one capital letter is a fault.
  expect(checkText('Secret', rule, { first: 'secret' })).toBe('Password confirmation must be the same as password')
})

test('numeric references become characters once, and nothing else changes', () => {
  // '&#38;' leaves an ampersand before '#65;', which a second pass would turn into A. 65601 is
  // 65536 + 65 and comes out as character 65.
  expect(decodeHtmlEntity('&#3585;&#3634; &amp; &#x41; &#38;#65; &#65601;')).toBe('กา &amp; &#x41; &#65; A')
  expect(decodeHtmlEntity(encodeHtmlEntity('Kopi ☕ 😀 ชา'))).toBe('Kopi ☕ 😀 ชา')
  expect(decodeHtmlEntity(null)).toBeNull()
})

test.each([
  ['number', ' 1,234,567.50 ', '1234567.50'],
  ['decimal', '-๑,๒๓๔', '-1234'],
  ['number', '1,5', '1,5'],
  ['number', '\u202A−１，２３４\u00A0', '-1234'],
  ['email', ' a＠gaharu.company\u200B\t', 'a@gaharu.company'],
  ['password', ' secret ', ' secret '],
  [undefined, ' left ', ' left '],
  [undefined, '\tPCS\t\t', 'PCS'],
])('a box of the kind %s takes %j as %j', (validation_type, typed, read) => {
  expect(readText(typed, { validation_type })).toBe(read)
})
