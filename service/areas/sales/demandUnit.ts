import { readChosenUnit, readUnits } from '../../../common/rules/sellingUnits.ts'
import { showPrice } from '../../../common/rules/showPrice.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import type { Composed } from './composeDocument.ts'

type Line = Composed['lines'][number]

/**
 * Asks about what is sold by weight or length where a line seems to mean another of its units: each gram at the price of a
 * kilo, or as many kilos as the scales have shown grams. Either charges a thousand times too much.
 */
export function demandUnit(call: Call, lines: readonly Line[]): void {
  const goods = someOf(lines.flatMap(tellOdd)).join(', ')
  if (goods) demandYes(call, 'isRightUnit', isRightUnit, { goods })
}

function tellOdd({ dt_desc, dt_price, dt_rec_price, dt_repk_format, dt_repk_text }: Line): string[] {
  const chosen = readChosenUnit(dt_repk_text)
  if (!chosen) return []
  const { unit, size, quantity } = chosen
  const price = dt_price * size
  const isPriceOfWhole = size <= 0.1 && dt_rec_price > 0 && price >= dt_rec_price / 2
  const isCountOfParts =
    size === 1 && quantity >= 1000 && readUnits(dt_repk_format).some((one) => one.repk_qty <= 0.001)
  return isPriceOfWhole || isCountOfParts ? [`${dt_desc}: ${quantity} ${unit} × ${showPrice(price)}`] : []
}

const isRightUnit = 'Is the unit right? {{goods}}'
