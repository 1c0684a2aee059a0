import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { latinDigits, makeAlike, replaceLoose, withEitherDigits } from '../../common/rules/makeAlike.ts'
import { plainDigits } from '../../common/rules/plainDigits.ts'
import { malformed } from '../core/appError.ts'
import type { Call, Row } from '../core/call.ts'
import { columnTypes, isCode } from '../database/columnTypes.ts'
import { deleteFlagOf, searchTextOf } from '../database/schema.ts'
import { join, mostValues, name, raw, type Sql, sql, tooManyValues } from '../database/sql.ts'
import { unstorable } from './checkValues.ts'

/** Conditions joined by "and"; true when there are none. */
export const allOf = (conditions: readonly Sql[]): Sql => (conditions.length ? join(conditions, ' and ') : raw('true'))

/** Rows that are not marked deleted. */
export function isLive(table: Table): Sql[] {
  const flag = deleteFlagOf(table)
  return flag ? [sql`${name(flag)} = 0`] : []
}

/** What a search says beside its conditions. */
const controls = new Set(['q', 'limit', 'offset', 'orderColumn', 'orderDirection', 'attributes'])

/**
 * What a listing's search fields ask for. Those that this caller may not see are passed over; an unknown one is refused,
 * since whoever asked for a month would else get all of them.
 */
export function searchConditions({ session }: Call, table: Table, fields: Row): Sql[] {
  const all = tableOf(table.entity)!.columns
  return Object.entries(fields).flatMap(([field, value]) => {
    if (value === '' || value === null || value === undefined) return []
    if (!controls.has(field) && !Object.hasOwn(all, field)) throw malformed(`Unknown field ${field}.`, [field])
    const column = table.columns[field]
    if (!column || column.type === 'secret') return []
    return [matches(table, field, value, session.company.timeZone)]
  })
}

/** Between the words and numbers of a text: people write a blank for a hyphen, and the other way round. */
const gaps = '[\\s-]+'

function matches(table: Table, field: string, value: unknown, timeZone: string): Sql {
  const column = table.columns[field]!
  const { match } = columnTypes[column.type]
  // A code in a key names its record whole.
  const isWhole = column.type === 'code' && table.key.includes(field)
  if (match === 'contains' && !isWhole) {
    const typed = String(value).trim().replace(/\s+/g, ' ')
    const isChosen = column.choices?.some(([known]) => known === value)
    // A machine's number "JM 5531-0078" is written "JM5531 0078" by the next one who looks for it. The index doesn't know
    // shorter ones by themselves.
    const apart = latinDigits(typed).replace(/\p{L}{2}(?=\d{3})/gu, '$& ')
    const forms = new Set([...(isCode(column) ? [] : withEitherDigits(typed)), latinDigits(typed), apart])
    const conditions = [...forms].map(contains).map((pattern) => {
      // Plain letters need no language's rules for capitals, and are found twice as fast without.
      const rules = raw(/^[ -~]*$/.test(pattern) ? 'collate "C"' : '')
      const spread = (between: string) => pattern.replace(new RegExp(gaps, 'g'), between)
      // A copied name may have a tab or several blanks where everybody sees one.
      const text = spread('') === pattern ? name(field) : sql`regexp_replace(${name(field)}, ${gaps}, ' ', 'g')`
      const part = isChosen ? sql`${name(field)} = ${value}` : sql`${text} ${rules} ilike ${spread(' ')}`
      // The table's word index narrows the search before the one column is looked at.
      return searchTextOf(table).includes(`"${field}"`)
        ? sql`(${raw(`(${searchTextOf(table)})`)} ilike ${spread('%')} and ${part})`
        : part
    })
    return sql`(${join(conditions, ' or ')})`
  }
  if (isNoDate(table, field, value)) return sql`${name(field)} is null`
  const sent: unknown[] = Array.isArray(value) ? value : String(value).split(',', mostValues + 1)
  if (sent.length > mostValues) throw tooManyValues()
  const values = sent.map((item) => parse(table, field, item, timeZone))
  if (match === 'member') return sql`string_to_array(${name(field)}, ',') && ${values.map(String)}::text[]`
  if (match === 'day') {
    // A day without a time lasts from one of the company's midnights to the next, which may be 25 hours.
    const isDay = /^[\d-]{10}$/.test(String(value))
    const begin = isDay ? sql`(${value}::timestamp at time zone ${timeZone})` : sql`${values[0]}::timestamptz`
    const end = isDay
      ? sql`((${value}::date + 1)::timestamp at time zone ${timeZone})`
      : sql`${begin} + interval '1 day'`
    return sql`${name(field)} >= ${begin} and ${name(field)} < ${end}`
  }
  return values.length > 1
    ? sql`${name(field)} in (${join(values.map((item) => sql`${item}`))})`
    : sql`${name(field)} = ${values[0]}`
}

/**
 * The words of a typed text, of which nobody types more than twenty. What select lists put between a code and a name is
 * none of them, unless nothing else is typed, nor is the full stop that a phone sets behind what was dictated. Megabytes
 * of full stops would hold everybody up.
 */
export function wordsOf(typed: string): string[] {
  const words = typed
    .slice(0, 1000)
    .split(/[.。]*(?:[\s:：]+|$)/, 20)
    .filter((word) => word && word !== '-')
  return words.length ? words : [typed.trim()]
}

/** Every word typed is part of some text of the row, or of one of those `shown`. */
export function hasWords(table: Table, typed: string, shown?: readonly string[]): Sql {
  // The index knows only the whole text, so that is always asked for.
  const texts = [...new Set([searchTextOf(table), searchTextOf(table, shown)])]
  if (texts.includes('')) return raw('false')
  const words = allOf(texts.flatMap((text) => wordsOf(typed).map((word) => hasWord(text, word))))
  return orNumber(words, table, typed, shown)
}

/**
 * The condition, or that a listed phone number, among those `shown`, is the typed one. However each is written, such as
 * "+66 (0)81-234 5678" and 0812345678, their last eight digits are the same.
 */
export function orNumber(condition: Sql, table: Table, typed: string, shown = table.list): Sql {
  const written = plainDigits(typed)
  const number = written.replace(/\D/g, '')
  const phones = (table.list ?? []).filter((field) => table.columns[field]!.type === 'phone' && shown?.includes(field))
  // Tax numbers and barcodes have thirteen digits.
  const isNumber = !/\p{L}/u.test(written) && number.length >= 8 && number.length <= 12
  if (!isNumber || !phones.length) return condition
  const bearsIt = (field: string) => sql`regexp_replace(${name(field)}, '\\D', '', 'g') like ${`%${number.slice(-8)}%`}`
  return sql`(${join([condition, ...phones.map(bearsIt)], ' or ')})`
}

/**
 * Whether a text of the row holds a word. What is typed as "6kg" mostly stands there as "6 kg", "tn328" as "TN-328", and a
 * car's plate "vba1234" as "VBA 1234".
 */
export function hasWord(text: string, word: string): Sql {
  const size = word.replace(/^(\p{Nd}[\p{Nd}.,]*)(?=\p{L}+$)/u, '$1 ')
  // A blank behind one letter mostly ends a word: "a4" is no "Pasta 400 g".
  const code = latinDigits(word)
  const codes = [code.replace(/\p{L}(?=\d)/u, '$&-'), code.replace(/\p{L}{2}(?=\d)/u, '$& ')]
  // With more forms the database reads the whole table.
  const forms = new Set([...[word, size].flatMap(withEitherDigits), ...codes])
  return sql`(${join(
    [...forms].map((form) => sql`${raw(`(${text})`)} ilike ${contains(form)}`),
    ' or ',
  )})`
}

/** The database compares all of a pattern with every row, so of a text that nobody types only the beginning counts. */
export const contains = (text: string) =>
  `%${replaceLoose(
    makeAlike(text)
      .slice(0, 1000)
      .replace(/[\\%_]/g, '\\$&'),
    '_',
  )}%`

/** A backslash that ends a pattern has nothing to escape, and stands for itself. */
const closePattern = (pattern: string) => pattern.replace(/\\.?/gs, (escape) => (escape === '\\' ? '\\\\' : escape))

const comparisons = new Map([
  ['$gt', '>'],
  ['$gte', '>='],
  ['$lt', '<'],
  ['$lte', '<='],
  ['$ne', '<>'],
])

/** Conditions as records of field to value, list or operator; every name is checked, every value bound. */
export function whereConditions(table: Table, where: unknown, allowed: (field: string) => boolean = () => true): Sql[] {
  if (where === undefined || where === null || where === '') return []
  if (typeof where !== 'object' || Array.isArray(where)) throw malformed('where is not a record.', ['where'])
  return Object.entries(where).map(([field, value]) => {
    if (field === '$and' || field === '$or') {
      const parts = toParts(value).map((part) => sql`(${allOf(whereConditions(table, part, allowed))})`)
      if (!parts.length) throw malformed(`${field} names no conditions.`, ['where'])
      return sql`(${join(parts, field === '$and' ? ' and ' : ' or ')})`
    }
    if (!(field in table.columns) || table.columns[field]!.type === 'secret' || !allowed(field))
      throw malformed(`Unknown field ${field}.`, [field])
    return compare(table, field, value)
  })
}

/** The parts of a group: each item of a list, or each field of a record. */
const toParts = (group: unknown): unknown[] =>
  Array.isArray(group) || typeof group !== 'object' || group === null
    ? [group].flat()
    : Object.entries(group).map(([field, value]) => ({ [field]: value }))

const isNoDate = (table: Table, field: string, value: unknown): boolean =>
  table.columns[field]!.type.startsWith('date') && typeof value === 'string' && value.startsWith('0000-00-00')

function compare(table: Table, field: string, value: unknown): Sql {
  const isNothing = (item: unknown) => item === null || isNoDate(table, field, item)
  const bind = (item: unknown) => sql`${isNoDate(table, field, item) ? '-infinity' : parse(table, field, item)}`
  const among = (items: unknown[]): Sql => {
    if (items.some(isNothing)) return sql`(${name(field)} is null or ${among(items.filter((one) => !isNothing(one)))})`
    return items.length ? sql`${name(field)} in (${join(items.map(bind))})` : raw('false')
  }
  if (isNothing(value)) return sql`${name(field)} is null`
  if (Array.isArray(value)) return among(value)
  if (typeof value !== 'object') return sql`${name(field)} = ${parse(table, field, value)}`
  return allOf(
    Object.entries(value as Row).map(([operator, item]) => {
      if (operator === '$in' && Array.isArray(item)) return among(item)
      if (operator === '$between' && Array.isArray(item) && item.length === 2)
        return sql`${name(field)} between ${bind(item[0])} and ${bind(item[1])}`
      if (operator === '$like') return sql`${name(field)}::text ilike ${closePattern(makeAlike(String(item)))}`
      if (operator === '$ne' && isNothing(item)) return sql`${name(field)} is not null`
      const comparison = comparisons.get(operator)
      if (comparison) return sql`${name(field)} ${raw(comparison)} ${bind(item)}`
      throw malformed(`Unknown condition ${operator}.`, [field])
    }),
  )
}

/** A value as the column stores it; 400 when it can't hold it. */
export function parse(table: Table, field: string, value: unknown, timeZone?: string): unknown {
  const column = table.columns[field]!
  const parsed = columnTypes[column.type].parse(value, column, timeZone)
  if (parsed === undefined) throw unstorable(table, { [field]: value }, [field])
  return parsed
}

/** Names or keys as a request sends them: a list, one value, or values joined by commas. */
export const listOf = (value: unknown): string[] =>
  Array.isArray(value)
    ? value.map(String)
    : typeof value === 'string' && value
      ? value.split(',')
      : typeof value === 'number'
        ? [String(value)]
        : []
