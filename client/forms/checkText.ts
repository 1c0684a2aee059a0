import { valueRules } from './valueRules.ts'

export interface TextRule {
  /** Kind of check, a key of `valueRules` or "matchElement"; others check nothing. */
  validation_type?: string
  /** Translation key shown instead of the check's own. */
  message?: string
  /** Field of the same record whose text must be equal, for the kind "matchElement". */
  matchElement?: string
  /** Decimals shown; with 0 only whole numbers pass. */
  decimals?: number
}

/** Translation key of what is wrong with a text; nothing when it passes. An empty text passes. */
export function checkText(
  value: unknown,
  rule: TextRule,
  record: Readonly<Record<string, unknown>>,
): string | undefined {
  if (isBlank(value)) return undefined
  if (rule.validation_type === 'matchElement') {
    const isEqual = !rule.matchElement || record[rule.matchElement] === value
    return isEqual ? undefined : (rule.message ?? 'Password confirmation must be the same as password')
  }
  const check = valueRules[rule.validation_type ?? '']
  const isWrongFraction = rule.decimals === 0 && String(value).includes('.')
  if (!check || (check.pattern.test(String(value)) && !isWrongFraction)) return undefined
  return rule.message ?? check.hint
}

/** A value that counts as not filled in. Zero and false are filled in. */
export const isBlank = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)
