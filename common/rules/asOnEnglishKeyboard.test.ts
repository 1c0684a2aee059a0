import { expect, test } from 'vitest'
import { asOnEnglishKeyboard } from './asOnEnglishKeyboard.ts'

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
