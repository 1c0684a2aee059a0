import { expect, it } from 'vitest'
import { amountTrouble } from './accounting/amountTrouble.ts'
import { readTillFigure } from './pos/tillFigures.ts'
import { checkText } from '../forms/checkText.ts'
import { readFigure } from '../forms/readFigure.ts'
import { readText } from '../forms/showText.ts'

/** What stands in a text box of figures, and what a form takes it for. */
const read = (typed: string) => {
  const rule = { validation_type: 'decimal', signed: true }
  const text = readText(typed, rule)
  return checkText(text, rule, {}) ? undefined : Number(text)
}

it.each([
  ['10%', undefined],
  ['1,5', undefined],
  ['7,5', undefined],
  ['1200,50', undefined],
  ['12 5', undefined],
  ['1e3', undefined],
  ['1.2.3', undefined],
  ['-', undefined],
  ['abc', undefined],
  ['1,200.50', 1200.5],
  [' 12 ', 12],
  ['-3', -3],
  ['.05', 0.05],
  ['๑๒.๕', 12.5],
])('takes "%s" for %s in every box', (typed, figure) => {
  expect([readFigure(typed, { signed: true }), read(typed), readTillFigure(typed)]).toEqual([figure, figure, figure])
  const isMoney = !amountTrouble(readText(typed, { validation_type: 'decimal' }))
  expect(isMoney).toBe(figure !== undefined)
})
