import { expect, it } from 'vitest'
import { ScanReader } from './ScanReader.ts'

const names: Readonly<Record<string, string>> = { '⏎': 'Enter', '⇧': 'Shift', '⇥': 'Tab' }

/** Presses the keys of a text, each so many milliseconds after the one before. */
function press(pause: number, text: string, more: Partial<KeyboardEvent> = {}) {
  const reader = new ScanReader()
  const modifiers = { ctrlKey: false, metaKey: false, altKey: false, repeat: false }
  const keys = text.split('').map((sign) => names[sign] ?? sign)
  return keys.map((key, place) => reader.read({ ...modifiers, ...more, key, timeStamp: 5000 + place * pause })).at(-1)
}

it.each([
  ['a short code', 8, '1001⏎', '1001'],
  ['capitals and a blank, by radio', 40, '⇧K⇧O 7⏎', 'KO 7'],
  ['a code with two ends', 8, '77⏎⏎', '77'],
  ['the second of two codes', 8, '1001⏎22⏎', '22'],
  ['the fastest hand', 60, '1001⏎', undefined],
  ['two keys that a hand has hit at once', 1, '5⏎', undefined],
  ['an Enter alone', 1, '⇥⏎', undefined],
])('knows a scanner by its speed: %s', (_case, pause, text, code) => {
  expect(press(pause, text)).toBe(code)
})

it.each([
  ['its Enter', '1001⏎', [4], '1001'],
  ['a figure', '9556001⏎', [5], '9556001'],
  ['two signs of a long code', '010885000012345721A4⏎', [6, 15], '010885000012345721A4'],
  // A keypad's "000" is pressed once, and then Enter.
  ['the Enter of a hand', '5000⏎', [1, 4], undefined],
])('knows a scanner although keys come late by radio: %s', (_case, text, late, code) => {
  const reader = new ScanReader()
  let timeStamp = 0
  const codes = text.split('').map((sign, place) => {
    timeStamp += late.includes(place) ? 150 : 8
    return reader.read({ key: names[sign] ?? sign, timeStamp } as KeyboardEvent)
  })
  expect(codes.at(-1)).toBe(code)
})

it('takes no key that is held down for a scanner', () => {
  expect(press(25, '0000⏎', { repeat: true })).toBeUndefined()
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
