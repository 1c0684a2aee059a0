import { expect, test } from 'vitest'
import { asOnEnglishKeyboard, readBarcode } from './asOnEnglishKeyboard.ts'

test.each([
  ['คคถจๅ/-ภถุึคต', '8850123456789'],
  ['ฎ?ญขจจึ', 'EMP-007'],
  ['เเขํา', 'gg-Yk'],
  ['"๓ๅ ฟฤฝ', 'W$1 aA/'],
  // Already as an English keyboard writes it.
  ['TEA-250/1', undefined],
  ['', undefined],
])('A scanner that typed "%s" has read "%s"', (typed, code) => {
  expect(asOnEnglishKeyboard(typed)).toBe(code)
})

test.each([
  ['คคถจๅ/-ภถุึคต', '8850123456789'],
  ['8 851234\u00a0567890 ', '8851234567890'],
  // A label of one's own may hold a blank.
  ['2027 0015', '2027 0015'],
  ['CH 500', 'CH 500'],
  ['กข-๑', 'กข-๑'],
])('The barcode that was entered as "%s" is scanned as "%s"', (typed, code) => {
  expect(readBarcode(typed)).toBe(code)
})
