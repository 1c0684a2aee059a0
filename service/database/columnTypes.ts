import { longestOf } from '../../common/dictionary/longestOf.ts'
import type { Column, ColumnType } from '../../common/dictionary/table.ts'
import { makeAlike, makeCode } from '../../common/rules/makeAlike.ts'
import { dayAt } from '../../common/rules/wallClock.ts'

/** How a column's values are stored and what a search for one finds. */
export interface StoredType {
  sql: string
  /**
   * Value from the wire as it is stored; undefined when the column can't hold it. Empty texts and null never get here.
   * `timeZone`: the company's, whose day an instant means.
   */
  parse(value: unknown, column: Column, timeZone?: string): unknown
  /** contains: part of the text, any case; equal; day: that day; member: one of the joined keys. */
  match: 'contains' | 'equal' | 'day' | 'member'
}

const wholeNumber = (value: unknown) => {
  const number = typeof value === 'boolean' ? Number(value) : typeof value === 'string' ? Number(value.trim()) : value
  return typeof number === 'number' && Number.isInteger(number) && Math.abs(number) <= 2_147_483_647
    ? number
    : undefined
}
/** Numbers stay texts on their way into SQL, so that no digit is lost. */
const exactNumber = (value: unknown) => {
  const text = typeof value === 'number' ? String(value) : typeof value === 'string' ? value.trim() : ''
  return /^[+-]?(\d{1,20}(\.\d{0,20})?|\.\d{1,20})$/.test(text)
    ? text
    : /^-?\d(\.\d+)?e-\d+$/.test(text)
      ? Number(text).toFixed(20)
      : undefined
}
const exactText = (value: unknown, column: Column) => {
  if (typeof value !== 'string' && typeof value !== 'number' && typeof value !== 'boolean') return undefined
  const written = String(value)
  return written.length <= longestOf(column)! && !written.includes('\0') ? written : undefined
}
const text = (value: unknown, column: Column) => exactText(typeof value === 'string' ? makeAlike(value) : value, column)
const trimmed = (value: unknown, column: Column) => {
  // Beside an invisible sign a blank is no last one yet.
  const written = exactText(typeof value === 'string' ? makeCode(value) : value, column)
  return written === '' ? null : written
}
/**
 * Tills and handsets write day and month without their leading zero too, and programs send midnight as an instant. That
 * of UTC is how lists answer a date.
 */
const date = (sent: unknown, _column: Column, timeZone?: string) => {
  const isInstant = timeZone && typeof sent === 'string' && /T(?!00:00(:00(\.0+)?)?Z).*(Z|[+-]\d\d:?\d\d)$/.test(sent)
  const value = isInstant && !Number.isNaN(Date.parse(sent)) ? dayAt(timeZone, Date.parse(sent)) : sent
  const parts = typeof value === 'string' ? /^(\d{4})-(\d\d?)-(\d\d?)(?=$|[T ])/.exec(value) : null
  const written = parts
    ?.slice(1)
    .map((part) => part.padStart(2, '0'))
    .join('-')
  return written && new Date(`${written}T00:00:00Z`).toJSON()?.startsWith(written) ? written : undefined
}
const dateTime = (value: unknown) => {
  const point = new Date(
    typeof value === 'string' && /^\d{4}-\d{2}-\d{2} \d/.test(value)
      ? `${value.replace(' ', 'T')}Z`
      : (value as string),
  )
  return Number.isNaN(point.getTime()) ? undefined : point.toISOString()
}
const time = (value: unknown) =>
  typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/.test(value) ? value : undefined
const flag = (value: unknown) =>
  ['0', 'false'].includes(String(value)) ? 0 : ['1', 'true'].includes(String(value)) ? 1 : undefined
const oneOf = (value: unknown, column: Column) =>
  column.choices?.find(([known]) => String(known) === String(value))?.[0]
const keys = (value: unknown) => {
  const written = Array.isArray(value) ? value.join(',') : String(value)
  return /^\d+(,\d+)*$/.test(written) ? written : written === '' ? null : undefined
}
/** Bytes as they are answered, or a new picture as its data address. */
const picture = (value: unknown) => {
  if (typeof value === 'string') {
    const [, encoded] = /^data:image\/(?:png|jpeg|gif|webp);base64,([A-Za-z0-9+/]+={0,2})$/i.exec(value) ?? []
    return encoded && encoded.length < 2_000_000 ? Buffer.from(encoded, 'base64') : undefined
  }
  const bytes = (value as { data?: unknown }).data
  return Array.isArray(bytes) && bytes.every((byte) => Number.isInteger(byte) && byte >= 0 && byte <= 255)
    ? Buffer.from(bytes as number[])
    : undefined
}

export const columnTypes: Readonly<Record<ColumnType, StoredType>> = {
  serial: { sql: 'integer', parse: wholeNumber, match: 'equal' },
  integer: { sql: 'integer', parse: wholeNumber, match: 'equal' },
  decimal: { sql: 'numeric', parse: exactNumber, match: 'equal' },
  money: { sql: 'numeric', parse: exactNumber, match: 'equal' },
  code: { sql: 'text', parse: trimmed, match: 'contains' },
  text: { sql: 'text', parse: text, match: 'contains' },
  note: { sql: 'text', parse: text, match: 'contains' },
  html: { sql: 'text', parse: text, match: 'contains' },
  email: { sql: 'text', parse: trimmed, match: 'contains' },
  phone: { sql: 'text', parse: trimmed, match: 'contains' },
  flag: { sql: 'smallint', parse: flag, match: 'equal' },
  date: { sql: 'date', parse: date, match: 'equal' },
  dateTime: { sql: 'timestamptz', parse: dateTime, match: 'day' },
  time: { sql: 'time', parse: time, match: 'equal' },
  reference: { sql: 'integer', parse: wholeNumber, match: 'equal' },
  references: { sql: 'text', parse: keys, match: 'member' },
  choice: { sql: 'smallint', parse: oneOf, match: 'equal' },
  word: { sql: 'text', parse: oneOf, match: 'equal' },
  file: { sql: 'text', parse: exactText, match: 'equal' },
  picture: { sql: 'bytea', parse: picture, match: 'equal' },
  secret: { sql: 'text', parse: exactText, match: 'equal' },
}

/** Names, codes and descriptions: people type and search them, so they are stored alike. */
export const isAlike = ({ type }: Column): boolean => columnTypes[type].match === 'contains'

/** Whether a column's texts have no Thai digits. */
export const isCode = ({ type }: Column): boolean => columnTypes[type].parse === trimmed

/** Types whose values people type and read as words; the quick search looks through them. */
export const isText = (column: Column): boolean =>
  columnTypes[column.type].sql === 'text' && !['references', 'word', 'file', 'secret', 'html'].includes(column.type)
