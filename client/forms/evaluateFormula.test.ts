/*
 * Checks formulas from text to written result: precedence, look-up of names, exact fractions and
 * rounding, then formulas that must give undefined instead of throwing.
 */
import { expect, test } from 'vitest'
import { evaluateFormula } from './evaluateFormula.ts'

const gross = 'amount_textbox-((taxcode_selectbox/(100+taxcode_selectbox))*amount_textbox)'

// 1.005 is held as 1005/1000, so its half rounds up to 1.01, and -0.001 rounds to zero and drops
// its sign. The pair aa and aab shows that a name is read whole.
test.each([
  ['price*qty', { price: '2', qty: '3.5' }, {}, '7.00'],
  ['price*qty', { price: '2', qty: '3.9' }, { isWhole: true }, '7.00'],
  ['aa-bb', { aa: '1', bb: '3.5' }, { isAbsolute: true }, '2.50'],
  ['aa-bb', { aa: '1', bb: '3.5' }, {}, '-2.50'],
  ['aa+aab*2', { aa: '1', aab: '10' }, {}, '21.00'],
  ['0.1+0.2', {}, { decimals: 20 }, '0.30000000000000000000'],
  ['1.005*1', {}, {}, '1.01'],
  ['-0.001', {}, {}, '0.00'],
  ['2+3*(4-1)%4', {}, { decimals: 0 }, '3'],
  ['10/-4', {}, {}, '-2.50'],
  // 106 with 6 % tax inside: exactly 100, not 99.99… .
  [gross, { amount_textbox: '106', taxcode_selectbox: '6' }, { isWhole: true }, '100.00'],
  [gross, { amount_textbox: '123456789012345678.90', taxcode_selectbox: '0' }, {}, '123456789012345678.90'],
])('%s with %o is %s', (formula, values: Record<string, string>, form, result) => {
  expect(evaluateFormula(formula, (name) => values[name], form)).toBe(result)
})

test.each(['amount*2', '1/0', '5%0', '(1+2', '1 2', '2**3', '1,000', '', 'alert(1)', 'constructor'])(
  '%j has no result',
  (formula) => {
    // No name has a value here, which stops 'constructor'. '1 2' leaves a token unread, and '2**3'
    // meets an operator where a number is due.
    expect(evaluateFormula(formula, () => undefined)).toBeUndefined()
  },
)
