import dayjs from 'dayjs'
import { numberMonth } from '../../common/rules/numberMonth.ts'
import { plainDigits } from '../../common/rules/plainDigits.ts'
import { readShortThaiYear, readThaiYear } from '../../common/rules/readThaiYear.ts'
import { splitYearFirst } from '../../common/rules/splitYearFirst.ts'
import { companyTime } from '../device/companyTime.ts'
import { rightTime } from '../device/rightTime.ts'
import { today } from './dates.ts'

/** What a date field holds; its display format decides. */
export type DateKind = 'date' | 'time' | 'dateTime'

/**
 * Date and time as they stand in the field, written "YYYY-MM-DD HH:mm:ss" without a zone. Times and dates are the
 * company's; a date with a time is UTC, so that everybody reads the same text for one point in time.
 */
export type WallTime = string

export function kindOfFormat(format: string): DateKind {
  if (/^(HH|hh):mm(:ss)?$/.test(format)) return 'time'
  return /HH:mm|hh:mm/.test(format) ? 'dateTime' : 'date'
}

/** Reads what a record holds: "YYYY-MM-DD", a time of day, or a point in time. Nothing when it can't be read. */
export function readStored(value: unknown, kind: DateKind): WallTime | undefined {
  if (typeof value !== 'string' && !(value instanceof Date)) return undefined
  if (typeof value === 'string') {
    const plain = /^(\d{4}-\d{2}-\d{2})$/.exec(value) ?? /^(\d{2}:\d{2})(:\d{2})?$/.exec(value)
    if (plain) return readWall(value)
    // Lists tell a business date as UTC midnight; it has no time zone.
    if (kind === 'date' && value.endsWith('T00:00:00.000Z')) return readWall(value.slice(0, 10))
    // The date library would guess at any other text, month first.
    const [, day] = /^(\d{4}-\d{2}-\d{2})[T ]\d{2}:\d{2}/.exec(value) ?? []
    if (!day || !readWall(day)) return undefined
  }
  const point = dayjs(value)
  if (!point.isValid()) return undefined
  return kind === 'dateTime'
    ? point.toISOString().slice(0, 19).replace('T', ' ')
    : companyTime.show(value).format('YYYY-MM-DD HH:mm:ss')
}

/** The form in which a record holds it: "YYYY-MM-DD", "HH:mm:ss", or ISO 8601 with Z. */
export function toStored(wall: WallTime, kind: DateKind): string {
  const [date = '', time = ''] = wall.split(' ')
  return { date, time, dateTime: `${date}T${time}Z` }[kind]
}

/** The text of a display format, e.g. "DD/MM/YYYY HH:mm". */
export function showWallTime(wall: WallTime, format: string): string {
  const [YYYY = '', MM = '', DD = '', HH = '', mm = '', ss = ''] = wall.split(/[- :]/)
  const hh = String(Number(HH) % 12 || 12).padStart(2, '0')
  const parts: Record<string, string> = { YYYY, MM, DD, HH, hh, mm, ss }
  return format.replace(/YYYY|MM|DD|HH|hh|mm|ss/g, (token) => parts[token] ?? token)
}

const time = '(\\d{2}):(\\d{2})(?::(\\d{2}))?'
// A year that begins with 0 was typed in part, and by hand "12-14/2/27" has become a day of the year 1214. Some write 2999
// or 3000 for what has no end.
const year = '((?:19|2[0159]|[3-9]\\d)\\d{2})'
const shapes = [
  { pattern: new RegExp(`^(\\d{2})/(\\d{2})/${year}(?: ${time})?$`), order: ['DD', 'MM', 'YYYY', 'HH', 'mm', 'ss'] },
  { pattern: new RegExp(`^${year}-(\\d{2})-(\\d{2})(?: ${time})?$`), order: ['YYYY', 'MM', 'DD', 'HH', 'mm', 'ss'] },
  { pattern: new RegExp(`^${time}$`), order: ['HH', 'mm', 'ss'] },
] as const

/** Reads typed text, day first whatever the display format. Nothing for other shapes and for days that don't exist. */
export const readTyped = (text: string): WallTime | undefined => readWall(readThaiYear(text))

function readWall(text: string): WallTime | undefined {
  for (const { pattern, order } of shapes) {
    const found = pattern.exec(text.trim())
    if (!found) continue
    const parts = Object.fromEntries(order.map((name, at) => [name, found[at + 1]]))
    const [YYYY, MM, DD] = parts.YYYY ? [parts.YYYY, parts.MM, parts.DD] : today().split('-')
    const wall = `${YYYY}-${MM}-${DD} ${parts.HH ?? '00'}:${parts.mm ?? '00'}:${parts.ss ?? '00'}`
    const point = new Date(`${wall.replace(' ', 'T')}Z`)
    return !Number.isNaN(point.getTime()) && point.toISOString().startsWith(wall.replace(' ', 'T')) ? wall : undefined
  }
  return undefined
}

/** What tells the year of a date that was typed without one. */
export interface YearHints {
  /** What is looked for has happened, or does so within a month. */
  isPast?: boolean
  /** It lies no further back, nor further ahead, than so many days. */
  daysBack?: number
  daysAhead?: number
  /** Stored date or point in time at which the period began that this date ends. */
  start?: unknown
  /** It may lie many years away, so nobody guesses. */
  needsYear?: boolean
  /** Which years of two digits are taken: only those that are surely of the Thai calendar, or none. All when absent. */
  shortYears?: 'thai' | 'none'
}

/** For what may as well lie ahead as back: the nearer day is meant. */
export const nearerDay: YearHints = { daysBack: 183, daysAhead: 183 }

/** A day off next spring is asked for in November, and one of an illness at times weeks later. */
export const requestedDay: YearHints = { daysBack: 183 }

/**
 * What a text means that was left half typed: "05/03" is this year's, "05/03/27" lies in 2027, "8" is 08:00 and "830" is
 * 08:30. Other texts stay as they are, and so does a year that may belong to either century.
 */
export function completeTyped(text: string, kind: DateKind, hints: YearHints = {}): string {
  const [first = '', ...rest] = text.trim().split(' ')
  return [kind === 'time' ? completeTime(first) : completeDate(first, hints), ...rest.map(completeTime)].join(' ')
}

function completeDate(text: string, hints: YearHints): string {
  const { year, month = '', day = '', rest } = splitYearFirst(text) ?? {}
  if (year && !rest) return `${year}-${pad(month)}-${pad(day)}`
  const dayFirst = text.replace(
    /^(\d\d?)月(\d\d?)/,
    (_, ownMonth: string, ownDay: string) => `${pad(ownDay)}/${ownMonth}`,
  )
  const [, first, second, years] = /^(\d\d)\/(\d\d?)(?:\/(\d\d)?)?$/.exec(dayFirst) ?? []
  if (!first || !second || (!years && hints.needsYear)) return text
  return `${first}/${pad(second)}/${years ? fullYear(years, hints) : nearYear(`${pad(second)}-${first}`, hints)}`
}

/** "27" is 2027, and "69" is 2026, by the Thai calendar. A year that may mean several stays as it is. */
function fullYear(years: string, { shortYears }: YearHints = {}): string {
  const thai = shortYears === 'none' ? undefined : readShortThaiYear(years)
  return thai ?? (shortYears || Math.abs(2000 + Number(years) - dayjs(today()).year()) > 20 ? years : `20${years}`)
}

/**
 * The year of the start, else this year. Over the turn of the year the neighbouring one is meant: in December the next
 * January, and in January the last December.
 */
function nearYear(monthAndDay: string, { isPast, start, ...hints }: YearHints): number {
  const { daysBack = isPast ? 366 : 300, daysAhead = isPast ? 31 : 300 } = hints
  const begun = readStored(start, 'date')
  const from = dayjs(begun ?? today())
  const ahead = dayjs(`${from.year()}-${monthAndDay}`).diff(from, 'day')
  if (begun) return from.year() + (ahead < -(hints.daysBack ?? 300) ? 1 : 0)
  return from.year() + (ahead > daysAhead ? -1 : ahead < -daysBack ? 1 : 0)
}

function completeTime(text: string): string {
  const [, hour, minute = ''] = /^(\d{1,2}):?(\d?)$/.exec(text) ?? []
  if (!hour) return text
  // Of three digits the mask has given two to the hour.
  return Number(hour) > 23 && minute ? `0${hour[0]}:${hour[1]}${minute}` : `${pad(hour)}:${pad(minute)}`
}

const pad = (part: string) => part.padStart(2, '0')

/** This moment, as a field of that kind shows it. */
export const wallNow = (kind: DateKind): WallTime => readStored(new Date(rightTime.now()), kind)!

/** "5pm" is 17:00, "3.05pm" 15:05 and "12:30 a.m." 00:30. */
const onFullDial = (text: string): string =>
  text.replace(/(^| )(\d[\d:.]*) ?([ap])\.?(m\.?)?\s*$/i, (_, before: string, time: string, half: string) => {
    const digits = time.replaceAll(/[:.]/g, '')
    const [hour, minute] = digits.length > 2 ? [digits.slice(0, -2), digits.slice(-2)] : [digits, '00']
    if (Number(hour) > 12) return before + time
    return `${before}${pad(String((Number(hour) % 12) + (/p/i.test(half) ? 12 : 0)))}:${minute}`
  })

/**
 * Puts the fixed characters of a format between typed digits: "0105" becomes "01/05", "1/5/2026" becomes "01/05/2026".
 */
export function maskDate(given: string, format: string): string {
  const plain = numberMonth(plainDigits(given))
  // By hand, "2026年" has passed for day and month until its sign comes.
  const typed = (format.includes('HH') ? onFullDial(plain) : plain).replace(/^(\d\d)\/(\d\d)年/, '$1$2年')
  const [, ownMonth, ownDay] = /^(\d\d?)月(\d\d?)[日号]/.exec(typed) ?? []
  if (ownDay) return maskDate(`${ownDay}/${ownMonth}/`, format)
  // Of their figures alone another day, or another time, would be made: "下午3点" is no 3:00, nor is "9点半" 9:00.
  if (/^\d\d?[年月]|[上下午早晚半]/.test(typed)) return typed
  // Copied from a message, "5-8 Dec" and "5, 8/12" are no 5th of August 2012, nor is "20/2-22/2" a day of 2022.
  if (/^\D*(\d\d?[/.])?\d\d?[^\d/.]+\d\d?[/.]\d/.test(typed)) return typed
  // An order whose day is emptied is for today, and "Friday" would be.
  if (/^\p{L}[^\d]*$/u.test(typed)) return typed
  // Copied from elsewhere, "2026-05-01" begins with the year whatever the field shows first.
  const { year, month = '', day = '', rest } = (!format.startsWith('YYYY') && splitYearFirst(typed)) || {}
  // By hand, the 1st may become the 15th.
  const isWhole = rest || (month.length === 2 && day.length === 2)
  if (year) return isWhole ? maskDate(`${day}/${month}/${year}${rest}`, format) : `${year}-${month}-${day}`
  // Typed by hand, it has passed for day and month until its second separator comes.
  const [, century, years, second] = /^(\d\d)\/(\d\d)\/(\d\d?)[-/.]$/.exec(typed) ?? []
  if (century && !format.startsWith('YYYY')) return `${century}${years}-${second}-`
  if (/^\d{4}[-年][\d月-]*$/.test(typed) && !format.startsWith('YYYY')) return typed
  // Typed day first into a field that shows the year first, "04/03/2025" would become a day of the year 4.
  if (format.startsWith('YYYY-MM-DD') && /^\D*\d{1,2}[ /.-]/.test(typed))
    return maskDate(typed, format.replace('YYYY-MM-DD', 'DD/MM/YYYY')).padEnd(3, '/')
  const mask = format.replace(/YYYY|MM|DD|HH|mm|ss/g, (token) => '0'.repeat(token.length))
  let text = ''
  for (const character of typed) {
    if (/\d/.test(character)) {
      while (text.length < mask.length && mask[text.length] !== '0') text += mask[text.length]
      if (text.length < mask.length) text += character
    } else if (mask[text.length] === '0') {
      // A separator ends a group early: its digits move to the right.
      const start = mask.slice(0, text.length).search(/0*$/)
      const size = /^0+/.exec(mask.slice(start))![0].length
      const group = text.slice(start)
      const whole = size === 4 && group.length === 2 ? fullYear(group) : group
      if (group) text = text.slice(0, start) + whole.padStart(size, '0')
    }
  }
  return text
}
