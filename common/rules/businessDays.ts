import { dayAt } from './wallClock.ts'

/**
 * The calendar of business dates, which are texts "YYYY-MM-DD" without a time zone. Weeks run from Monday to Sunday.
 */

/** The day that it is at a place, e.g. in "Asia/Kuala_Lumpur". */
export const todayIn = (timeZone: string, now = new Date()): string => dayAt(timeZone, now.getTime())

/** The date some days later, or earlier when `days` is negative. */
export const addDays = (date: string, days: number): string =>
  new Date(Date.parse(date) + days * 86_400_000).toISOString().slice(0, 10)

/** Whole days from one date to another; negative when the other is earlier. */
export const daysBetween = (from: string, to: string): number => (Date.parse(to) - Date.parse(from)) / 86_400_000

/** Every date from one to another, both included. */
export const datesBetween = (from: string, to: string): string[] =>
  Array.from({ length: daysBetween(from, to) + 1 }, (_, days) => addDays(from, days))

/** The first day of a date's month, or of one some months later. */
export function firstOfMonth(date: string, later = 0): string {
  const first = new Date(`${date.slice(0, 7)}-01`)
  first.setUTCMonth(first.getUTCMonth() + later)
  return first.toISOString().slice(0, 10)
}

export interface Week {
  /** 1 to 53. */
  week: number
  /** Year that the week belongs to: the one that most of its days lie in. */
  year: number
}

/** The week of a date. 1 January 2027 lies in week 53 of 2026. */
export function weekOf(date: string): Week {
  const thursday = addDays(mondayBefore(date), 3)
  const year = Number(thursday.slice(0, 4))
  const days = (Date.parse(thursday) - Date.parse(`${fourDigits(year)}-01-01`)) / 86_400_000
  return { week: 1 + Math.floor(days / 7), year }
}

/** Monday of a week; the weeks after the last of a year are those of the next. */
export const mondayOf = ({ week, year }: Week): string =>
  addDays(mondayBefore(`${fourDigits(year)}-01-04`), 7 * (week - 1))

/** Dates are read only with a whole year; an address may hold any number. */
const fourDigits = (year: number) => String(year).padStart(4, '0').slice(-4)

/** The Monday of the week that a date lies in. */
export const mondayBefore = (date: string): string =>
  addDays(date, -((new Date(`${date}T00:00:00Z`).getUTCDay() + 6) % 7))

/** A date as texts tell it: "2026-12-31" is "31/12/2026". */
export const showDay = (date: string): string => date.split('-').reverse().join('/')
