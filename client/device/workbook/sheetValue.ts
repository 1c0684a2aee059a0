import { companyTime } from '../companyTime.ts'

/**
 * What a sheet's cell holds. A date is told by its UTC fields: sheets know no time zone.
 * Texts stay texts, whatever they begin with.
 */
export type SheetValue = string | number | boolean | Date | null

/**
 * Turns a value of the service into a real date or number. `kind` is what its column holds: exact amounts arrive as
 * texts, a point in time may fall on midnight, and a code or reference may read like a day.
 */
export function toSheetValue(value: unknown, kind?: 'number' | 'date' | 'datetime'): SheetValue {
  if (value === null || value === undefined || value === '') return null
  if (typeof value === 'number') return Number.isFinite(value) ? value : String(value)
  if (typeof value === 'boolean') return value
  const text = typeof value === 'object' ? JSON.stringify(value) : `${value as string}`
  if (kind === 'number' && decimal.test(text)) return Number(text)
  const isDay = text.includes('T') ? kind !== 'datetime' : kind === 'date' || kind === 'datetime'
  if (isDay && businessDate.test(text)) return new Date(`${text.slice(0, 10)}T00:00:00Z`)
  if (!pointInTime.test(text)) return text
  return companyTime.show(text).toDate()
}

const decimal = /^-?\d{1,15}(\.\d+)?$/
const businessDate = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])(T00:00:00(\.0+)?Z)?$/
const pointInTime = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z$/
