import { makeAlike } from '../../common/rules/makeAlike.ts'
import { plainFigure, plainPercent } from '../core/numbers.ts'
import { isBlank } from './checkText.ts'
import { decodeHtmlEntity } from './htmlEntities.ts'
import { valueRules } from './valueRules.ts'

export interface TextForm {
  validation_type?: string
  /** Alignment; numbers stand at the right when absent. */
  align?: 'left' | 'center' | 'right'
  /** Figures get at least so many decimals, so that they stand in line. */
  decimals?: number
  /** A number box may be empty, as search fields must. It else holds 0. */
  mayBeEmpty?: boolean
  /** It holds a share in percent. */
  isPercent?: boolean
}

/** What a text box shows of a stored value. */
export function showText(value: unknown, form: TextForm): string {
  const shown = isBlank(value) && holdsZero(form) ? 0 : value
  const text = typeof shown === 'string' ? decodeHtmlEntity(shown) : typeof shown === 'number' ? String(shown) : ''
  const [whole = '', fraction = ''] = text.split('.')
  return form.decimals && /^-?\d+(\.\d*)?$/.test(text) ? `${whole}.${fraction.padEnd(form.decimals, '0')}` : text
}

/**
 * What a record gets of a typed text: a plain figure, no spaces around a text that is checked, and nothing of the next
 * cell of a sheet that it was copied from.
 */
export const readText = (typed: string, form: TextForm): string =>
  form.isPercent || holdsFigure(form)
    ? plainFigure(form.isPercent ? plainPercent(typed) : typed)
    : form.validation_type && form.validation_type in valueRules
      ? makeAlike(typed).trim()
      : typed.replace(/^\t+|\t+$/g, '')

/** Where the text stands in its box. */
export const alignText = (form: TextForm): TextForm['align'] => form.align ?? (holdsFigure(form) ? 'right' : undefined)

/** True for a box of figures. */
export const holdsFigure = ({ validation_type }: TextForm): boolean =>
  validation_type === 'number' || validation_type === 'decimal'

/** True for a box that holds 0 in place of nothing. */
export const holdsZero = ({ validation_type, mayBeEmpty }: TextForm): boolean =>
  validation_type === 'number' && !mayBeEmpty
