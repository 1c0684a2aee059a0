import { type Amount, exact } from '../../../common/rules/decimal.ts'
import { wallAt } from '../../../common/rules/wallClock.ts'
import { plainPercent } from '../../core/numbers.ts'
import { readFigure } from '../../forms/readFigure.ts'

/** "1234.50": the till groups no thousands. */
export const showMoney = (amount: Amount): string =>
  exact(amount)
    .toFixed(2)
    .replace(/^-0\.00$/, '0.00')

/** As many decimals as it has, three at most. */
export const showQuantity = (quantity: Amount): string => exact(quantity).round(3).toFixed()

/** A point in time on the company's clocks, as "YYYY-MM-DD HH:mm:ss". */
export function showTime(point: string | null, timeZone: string): string {
  if (!point) return ''
  const { date, time } = wallAt(timeZone, Date.parse(point))
  return `${date} ${time}`
}

/** The figure that was typed; nothing for other texts, and for more than any drawer holds. */
export const readTillFigure = (typed: string, places = 2): number | undefined =>
  readFigure(typed, { signed: true, places, digits: 10 })

/** A discount in percent; an empty box has none. */
export const readTillDiscount = (typed: string): number | undefined => readTillFigure(plainPercent(typed).trim() || '0')
