import type { Field, Scalar, Shape } from '../../common/actions/action.ts'
import { makeAlike } from '../../common/rules/makeAlike.ts'
import { badRequest } from '../core/appError.ts'
import type { Row } from '../core/call.ts'
import { readJson } from '../core/readJson.ts'
import { columnTypes } from '../database/columnTypes.ts'

/**
 * Takes the declared fields out of what the client sent and checks them. Forms carry only texts, so numbers and lists
 * are read from texts too. An empty text is left out where the field may be. Unknown fields are passed over. An instant
 * that is sent for a date means the day of the company, whose `timeZone` it is.
 */
export function readInput(shape: Shape, sent: Row, timeZone?: string): Row {
  const wrong: string[] = []
  const input = readShape(shape, sent, '', wrong, timeZone)
  if (wrong.length) throw badRequest('{{fields}}: This value is missing or can not be read.', wrong)
  return input
}

/** `wrong` gathers the fields that are missing or can't be read. */
function readShape(shape: Shape, sent: Row, path: string, wrong: string[], timeZone?: string): Row {
  return Object.fromEntries(
    Object.entries(shape).map(([name, field]) => [name, readField(field, sent[name], path + name, wrong, timeZone)]),
  )
}

function readField(field: Field, value: unknown, path: string, wrong: string[], timeZone?: string): unknown {
  if (typeof field === 'string') {
    const isOptional = field.endsWith('?')
    const kind = (isOptional ? field.slice(0, -1) : field) as Scalar
    if (value === undefined || value === null || (isOptional && value === '')) {
      if (!isOptional && kind !== 'any') wrong.push(path)
      return value === undefined ? undefined : null
    }
    const read = scalars[kind](value, timeZone)
    if (read === undefined) wrong.push(path)
    return read
  }
  if (isList(field)) {
    if (Array.isArray(value))
      return value.map((item, index) => readField(field[0], item, `${path}.${index}`, wrong, timeZone))
    wrong.push(path)
    return undefined
  }
  const record = readRecord(value)
  if (record) return readShape(field as Shape, record, `${path}.`, wrong, timeZone)
  wrong.push(path)
  return undefined
}

const isList = (field: Field): field is readonly [Field] => Array.isArray(field)
export const isRecord = (value: unknown): value is Row =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const written = (value: unknown) =>
  typeof value === 'string'
    ? value.trim()
    : typeof value === 'number' || typeof value === 'boolean'
      ? String(value)
      : undefined
const list = (value: unknown) =>
  Array.isArray(value)
    ? value
    : typeof value === 'string'
      ? value.split(',').filter(Boolean)
      : typeof value === 'number'
        ? [value]
        : undefined
const number = (value: unknown) => {
  const text = written(value)
  return text && Number.isFinite(Number(text)) ? Number(text) : undefined
}
/** All whole numbers of the wire are keys, counts and years, which the database keeps in four bytes. */
const integer = (value: unknown) => {
  const read = number(value)
  return read !== undefined && Number.isInteger(read) && Math.abs(read) <= 2_147_483_647 ? read : undefined
}

/** Records travel in a query as their JSON text. */
const readRecord = (value: unknown): Row | undefined => {
  if (typeof value !== 'string') return isRecord(value) ? value : undefined
  try {
    return readRecord(readJson(value) ?? undefined)
  } catch {
    return undefined
  }
}

const plain = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : undefined
const alike = (text: string | undefined) => (text === undefined ? undefined : makeAlike(text))

const scalars: Readonly<Record<Scalar, (value: unknown, timeZone?: string) => unknown>> = {
  text: (value) => alike(plain(value)),
  exact: plain,
  integer,
  count: (value) => ((integer(value) ?? -1) < 0 ? undefined : integer(value)),
  number,
  flag: (value) => columnTypes.flag.parse(value, { type: 'flag' }),
  date: (value, timeZone) => columnTypes.date.parse(written(value), { type: 'date' }, timeZone),
  time: (value) => /^([01]\d|2[0-3]):[0-5]\d(:[0-5]\d)?$/.exec(written(value) ?? '')?.[0],
  dateTime: (value) => {
    const point = new Date(written(value) ?? '')
    return Number.isNaN(point.getTime()) ? undefined : point.toISOString()
  },
  integers: (value) => {
    const read = list(value)?.map(integer)
    return read?.includes(undefined) ? undefined : read
  },
  texts: (value) => list(value)?.map((text) => makeAlike(String(text))),
  record: (value) => readRecord(value),
  records: (value) => (Array.isArray(value) && value.every(isRecord) ? value : undefined),
  any: (value) => value,
}
