import { addDays } from './businessDays.ts'
import { numberMonth } from './numberMonth.ts'
import { plainDigits } from './plainDigits.ts'
import { readShortThaiYear, readThaiYear } from './readThaiYear.ts'
import { splitYearFirst, type YearFirst } from './splitYearFirst.ts'

/** Day numbers of sheets: 10,000 is a day of 1927. A smaller one is a year that somebody has typed in place of a date. */
const [firstDay, lastDay] = [10_000, 2_958_465]

/**
 * A cell's day number, or what it says in the ways that forms take, as a business date: "25/11/2010", "5.1.69" or
 * "2010年1月5日". Undefined when it is no day.
 */
export function readSheetDate(value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined
  const text = numberMonth(plainDigits(String(value))).trim()
  if (/^\d+(\.\d+)?$/.test(text)) {
    const day = Math.floor(Number(text))
    // A sheet takes a typed 2569 for a year of its own calendar.
    return day >= firstDay && day <= lastDay ? readThaiYear(addDays('1899-12-30', day)) : undefined
  }
  const { year = '', month, day, rest } = splitYearFirst(text) ?? splitDayFirst(text) ?? {}
  if (!month || !day || rest) return undefined
  const whole = year.length === 2 ? readShortThaiYear(year) : readThaiYear(year)
  const date = `${whole}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`
  const isDay = /^[1-9]/.test(date) && new Date(`${date}T00:00:00Z`).toJSON()?.startsWith(date)
  return isDay ? date : undefined
}

function splitDayFirst(text: string): YearFirst | undefined {
  const [found, day = '', month = '', year = ''] = /^(\d\d?)[-/. ](\d\d?)[-/. ](\d{4}|\d\d)$/.exec(text) ?? []
  return found === undefined ? undefined : { year, month, day, rest: '' }
}
