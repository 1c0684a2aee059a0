import type { FigureRule } from '../rules/checkFigure.ts'
import type { Column } from './table.ts'

/** What may be typed into a column of figures; nothing for other columns. */
export function figureRuleOf({ type, signed, places }: Column): FigureRule | undefined {
  if (type === 'integer') return { signed, places: 0, digits: 10 }
  return type === 'decimal' || type === 'money' ? { signed, places } : undefined
}
