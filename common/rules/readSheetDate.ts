import { addDays } from './businessDays.ts'
import { readThaiYear } from './readThaiYear.ts'

/** Day numbers of sheets: 61 is 1 March 1900, before which they count a leap day that never was. */
const [firstDay, lastDay] = [61, 2_958_465]

/**
 * A cell's "YYYY-MM-DD", "DD/MM/YYYY" or "DD.MM.YYYY", or its day number, as a business date; undefined when it is no
 * day.
 */
export function readSheetDate(value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined
  const text = String(value).trim()
  if (/^\d+(\.\d+)?$/.test(text)) {
    const day = Math.floor(Number(text))
    return day >= firstDay && day <= lastDay ? addDays('1899-12-30', day) : undefined
  }
  const typed = readThaiYear(text)
  const [, day, month, year] = /^(\d\d?)[/.](\d\d?)[/.](\d{4})$/.exec(typed) ?? []
  const date = year ? `${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}` : typed
  const isDay = /^[1-9]\d{3}-\d\d-\d\d$/.test(date) && new Date(`${date}T00:00:00Z`).toJSON()?.startsWith(date)
  return isDay ? date : undefined
}
