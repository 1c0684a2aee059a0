/*
 * Plays the part of a form field: the value held before is noted, the record is written, and the
 * screen is then asked whether anything differs. Notes are kept by screen and record, so a screen
 * made for each case starts without any.
 */
import { expect, it } from 'vitest'
import { Screen } from '../core/screen.ts'
import { forgetEdits, isEdited, noteEdit } from './edits.ts'
import { keepTyped } from './typedTexts.ts'

class Form extends Screen {}
const open = () => new Form({ path: '/', params: {}, keys: [] })

it.each([
  ['another text', 'Tea', ['Teas'], true],
  ['a text taken back', 'Tea', ['Teas', 'Tea'], false],
  ['the same number, typed', 7.35, ['7.3', '7.35'], false],
  ['an emptied box that was empty', null, ['x', ''], false],
  ['a zero where nothing stood', null, ['0'], true],
  ['the same choices', [1, 2], [[1], [1, 2]], false],
])('counts as a change only what differs from before: %s', (_case, before, typed, is) => {
  const screen = open()
  const record: Record<string, unknown> = { value: before }
  for (const value of typed) {
    // Noted before the write, because the first note of a field is the one that stays: 7.35 is
    // kept, and the final '7.35' equals its text.
    noteEdit(screen, record, 'value')
    record.value = value
  }
  expect(isEdited(screen)).toBe(is)
  forgetEdits(screen)
  expect(isEdited(screen)).toBe(false)
})

it('misses a text that is typed into a select list and stands for no record yet', () => {
  const screen = open()
  const record = { debtor: null }
  noteEdit(screen, record, 'debtor')
  expect(isEdited(screen)).toBe(false)
  // Only fields noted before are searched for typed texts, so noteEdit has to come first.
  keepTyped(record, 'debtor', { text: 'Akar' })
  expect([isEdited(screen), isEdited(open())]).toEqual([true, false])
})
