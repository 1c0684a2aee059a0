import type { Fault, FigureRule } from '../../common/rules/checkFigure.ts'
import { checkTyped } from './readFigure.ts'
import { valueRules } from './valueRules.ts'

export interface TextRule extends FigureRule {
  /**
   * Kind of check: a key of `valueRules`, "number", "decimal" (two places), "newPassword" or "matchElement"; others check
   * nothing.
   */
  validation_type?: string
  /** Translation key shown instead of the check's own. */
  message?: string
  /** Field of the same record whose text must be equal, for the kind "matchElement". */
  matchElement?: string
  /** Decimals shown; with 0 only whole numbers pass. */
  decimals?: number
}

/** What is wrong with a text; nothing when it passes. An empty text passes. */
export function checkText(
  value: unknown,
  rule: TextRule,
  record: Readonly<Record<string, unknown>>,
): Fault | undefined {
  if (isBlank(value)) return undefined
  if (rule.validation_type === 'matchElement') {
    const isEqual = !rule.matchElement || record[rule.matchElement] === value
    return isEqual ? undefined : (rule.message ?? 'Password confirmation must be the same as password')
  }
  const fault = findFault(value, rule)
  return fault && (rule.message ?? fault)
}

function findFault(
  value: unknown,
  { validation_type = '', signed, places, digits, decimals }: TextRule,
): Fault | undefined {
  if (validation_type === 'number' || validation_type === 'decimal') {
    const usual = decimals === 0 ? 0 : validation_type === 'decimal' ? 2 : undefined
    return checkTyped(value, { signed, digits, places: places ?? usual })
  }
  // No pattern of its own: what has one loses the blanks around it.
  if (validation_type === 'newPassword')
    return String(value).length < 8 ? 'Password should be 8 characters minimum.' : undefined
  const check = valueRules[validation_type]
  return !check || check.pattern.test(String(value)) ? undefined : check.hint
}

/** A value that counts as not filled in, as spaces do. Zero and false are filled in. */
export const isBlank = (value: unknown): boolean =>
  value === undefined ||
  value === null ||
  (typeof value === 'string' && !value.trim()) ||
  (Array.isArray(value) && !value.length)
