import { isBlank } from '../../forms/checkText.ts'

/**
 * The single values of a field; several may be stored as one text joined by commas. Whole numbers become numbers, as
 * keys are.
 */
export function toList(value: unknown): unknown[] {
  if (isBlank(value)) return []
  if (Array.isArray(value)) return value
  return typeof value === 'string' && value.includes(',')
    ? value.split(',').map((one) => (/^\d+$/.test(one) ? Number(one) : one))
    : [value]
}
