import { expect, it } from 'vitest'
import { ScanReader } from './ScanReader.ts'

/** Presses keys, each so many milliseconds after the one before. */
function press(pause: number, keys: readonly string[], more: Partial<KeyboardEvent> = {}) {
  const reader = new ScanReader()
  const modifiers = { ctrlKey: false, metaKey: false, altKey: false, repeat: false }
  return keys.map((key, place) => reader.read({ ...modifiers, ...more, key, timeStamp: 5000 + place * pause })).at(-1)
}

it.each([
  ['a short code', 8, [...'1001', 'Enter'], '1001'],
  ['capitals and a blank, by radio', 40, ['Shift', 'K', 'Shift', 'O', ' ', '7', 'Enter'], 'KO 7'],
  ['a code with two ends', 8, [...'77', 'Enter', 'Enter'], '77'],
  ['the second of two codes', 8, [...'1001', 'Enter', ...'22', 'Enter'], '22'],
  ['the fastest hand', 60, [...'1001', 'Enter'], undefined],
  ['two keys that a hand has hit at once', 1, ['5', 'Enter'], undefined],
  ['an Enter alone', 1, ['Tab', 'Enter'], undefined],
])('knows a scanner by its speed: %s', (_case, pause, keys, code) => {
  expect(press(pause, keys)).toBe(code)
})

it('takes no key that is held down for a scanner', () => {
  expect(press(25, [...'0000', 'Enter'], { repeat: true })).toBeUndefined()
})

it('takes what stood there before, or was typed by hand, for no part of the code', () => {
  const reader = new ScanReader()
  const typed: [string, number][] = [
    ['k', 0],
    ['o', 120],
    ['9', 900],
    ['5', 905],
    ['Enter', 910],
  ]
  const codes = typed.map(([key, timeStamp]) => reader.read({ key, timeStamp } as KeyboardEvent))
  expect(codes.at(-1)).toBe('95')
})
