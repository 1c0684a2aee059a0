import { checkFigure, type FigureRule } from '../../common/rules/checkFigure.ts'
import { plainFigure } from '../core/numbers.ts'

/**
 * The figure that somebody has typed, read as every box of figures reads it; nothing for a text that is none. No box holds
 * back a key on the way there: without its comma "7,5" would be 75.
 */
export function readFigure(typed: string, rule: FigureRule = {}): number | undefined {
  const text = plainFigure(typed)
  return checkFigure(text, rule) ? undefined : Number(text)
}
