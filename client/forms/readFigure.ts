import { checkFigure, type Fault, type FigureRule } from '../../common/rules/checkFigure.ts'
import { meaningsOf, plainFigure } from '../core/numbers.ts'

/**
 * The figure that somebody has typed, read as every box of figures reads it; nothing for a text that is none. No box holds
 * back a key on the way there: without its comma "7,5" would be 75.
 */
export function readFigure(typed: string, rule: FigureRule = {}): number | undefined {
  const text = plainFigure(typed)
  return checkTyped(text, rule) ? undefined : Number(text)
}

/** What is wrong with a filled-in figure. Only a text was typed: numbers come from the system, and are always clear. */
export const checkTyped = (value: unknown, rule: FigureRule): Fault | undefined =>
  (typeof value === 'string' && findUnclear(value)) || checkFigure(value, rule)

/** Asks to say more clearly what a typed figure means, where it may mean two. */
export function findUnclear(typed: string): Fault | undefined {
  const meanings = meaningsOf(typed)
  return meanings && { text: 'This figure can mean two things. Please type {{limit}}.', limit: meanings.join(' / ') }
}
