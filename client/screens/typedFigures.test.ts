/*
 * Checks that a typed figure means the same in a form's field, at the till and in an amount, or is
 * refused in all of them. The language comes from a stubbed `navigator`, and `root.iOS` changes
 * how a comma is read. A figure that could mean two numbers gives undefined instead of a guess,
 * and `findUnclear` then offers both meanings.
 */
import { expect, it, vi } from 'vitest'
import { amountTrouble } from './accounting/amountTrouble.ts'
import mobilePosChangeModalCtrl from './pos/mobilePosChangeModalCtrl.ts'
import { readTillDiscount, readTillFigure } from './pos/tillFigures.ts'
import { root } from '../core/root.ts'
import { checkText } from '../forms/checkText.ts'
import { findUnclear, readFigure } from '../forms/readFigure.ts'
import { readText } from '../forms/showText.ts'

/** What stands in a text box of figures, and what a form takes it for. */
const read = (typed: string) => {
  const rule = { validation_type: 'decimal', signed: true }
  const text = readText(typed, rule)
  // The fault is asked for first, since `Number` alone would make some figure of a text that the
  // form refuses.
  return checkText(text, rule, {}) ? undefined : Number(text)
}

// A lone sign before three digits can part thousands or decimals, so German "15.000" is refused.
// "1.2500" has four digits behind the sign and "0.125" a leading zero, which leaves decimals. With
// two kinds of sign the last one parts the decimals: "1.250,375" is 1250.375.
it.each([
  ['id-ID', '15.000', undefined],
  ['en-ID', '15,000', undefined],
  ['de', '-1.250', undefined],
  ['vi', '1234.567', undefined],
  ['de', '15.00', 15],
  ['de', '15000', 15000],
  ['de', '1.2500', 1.25],
  ['de', '0.125', 0.125],
  ['de', '1,234.50', 1234.5],
  ['de', '1,234,567', 1234567],
  ['th', '15.000', 15],
  ['es-MX', '15,000', 15000],
  // An iPhone's keypad has one sign for decimals: that of its region.
  ['id', '0,375', 0.375],
  ['de', ',375', 0.375],
  ['de', '-12,5', -12.5],
  ['vi', '1.250,00', 1250],
  ['vi', '1.250.000', 1250000],
  ['de', '1.250,375', 1250.375],
  ['de', '1.25,5', undefined],
  ['th', '0,375', undefined],
  ['en', '-0,375', undefined],
])('in %s "%s" means %s', (language, typed, figure) => {
  vi.stubGlobal('navigator', { languages: [language] })
  const rule = { signed: true, places: 4 }
  const text = readText(typed, { validation_type: 'number' })
  const fault = checkText(text, { validation_type: 'number', ...rule }, {})
  expect([readFigure(typed, rule), readTillFigure(typed, 4), fault ? undefined : Number(text)]).toEqual([
    figure,
    figure,
    figure,
  ])
  // The service sends numbers, which nobody has typed.
  expect(checkText(1.125, { validation_type: 'number' }, {})).toBeUndefined()
  vi.unstubAllGlobals()
})

it('takes the comma of an iPhone for decimals, whatever language it speaks', () => {
  vi.stubGlobal('navigator', { languages: ['en-GB'] })
  root.iOS = true
  // The arrow hands on the text alone; `map` would otherwise pass the index as the second
  // argument, where the rule belongs.
  const figures = ['0,375', '12,5', '1,250', '1,250.00', '1.250'].map((typed) => readFigure(typed))
  expect(figures).toEqual([0.375, 12.5, undefined, 1250, 1.25])
  // `root` is no stubbed global, so `unstubAllGlobals` would leave this set for the tests below.
  root.iOS = false
  vi.unstubAllGlobals()
})

it('takes a quantity that stands at the till already for what it is', () => {
  vi.stubGlobal('navigator', { languages: ['id'] })
  const onLineEdited = vi.fn()
  const edited = { qty: 1.125, unit_price: 8.9, item_discount: 0 }
  const opener = { edited, onLineEdited, closed: false } as never
  const slide = new mobilePosChangeModalCtrl({ path: '', params: {}, keys: [], opener })
  slide.item_discount = '5'
  slide.save()
  slide.step(1)
  slide.save()
  // A mock keeps references to its arguments. The first call still shows 1.125 after the step, so
  // the step has not altered the object that was handed over before.
  expect(onLineEdited.mock.calls).toMatchObject([[{ qty: 1.125, item_discount: 5 }], [{ qty: 2.125 }]])
  vi.unstubAllGlobals()
})

it('asks for a figure that can mean only one thing, in a form in which it is taken', () => {
  vi.stubGlobal('navigator', { languages: ['id'] })
  // Both meanings are written so that neither is unclear again: 1.125 gets a fourth decimal as
  // "1,1250", and -7.250 loses its last zero as "-7,25".
  for (const [typed, meanings] of [
    ['15.000', '15000 / 15,0'],
    ['1,125', '1125 / 1,1250'],
    ['-7.250', '-7250 / -7,25'],
  ] as const) {
    expect(findUnclear(typed)).toMatchObject({ limit: meanings })
    for (const meant of meanings.split(' / '))
      expect(readFigure(meant, { signed: true })).toBe(Number(meant.replace(',', '.')))
  }
  vi.unstubAllGlobals()
})

// A percent sign is refused here, though the discounts below take it. Thai and full-width digits
// count like plain ones.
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
  ['１２．５', 12.5],
])('takes "%s" for %s in every box', (typed, figure) => {
  expect([readFigure(typed, { signed: true }), read(typed), readTillFigure(typed)]).toEqual([figure, figure, figure])
  const isMoney = !amountTrouble(readText(typed, { validation_type: 'decimal' }))
  expect(isMoney).toBe(figure !== undefined)
})

it.each([
  ['10%', 10],
  ['7.5 %', 7.5],
  ['１０％', 10],
  ['10', 10],
  ['%10', undefined],
  ['5%5', undefined],
])('takes a discount of "%s" for %s', (typed, figure) => {
  // The text is then checked as a plain decimal, so the percent sign has to be gone by now.
  const text = readText(typed, { isPercent: true })
  expect([
    checkText(text, { validation_type: 'decimal' }, {}) ? undefined : Number(text),
    readTillDiscount(typed),
  ]).toEqual([figure, figure])
})
