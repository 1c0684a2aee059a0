import { showDay } from '../../common/rules/businessDays.ts'
import { logRoute } from '../../common/dictionary/system/auditHeaderOf.ts'
import type { ColumnType, Table } from '../../common/dictionary/table.ts'
import { nameRecord } from '../../common/rules/nameRecord.ts'
import type { Call, Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { displayOf } from '../database/schema.ts'
import { fixed, Slot, sql } from '../database/sql.ts'
import { displayTexts, entityIn } from './displays.ts'

export type Business = 'Insert' | 'Modify' | 'Delete'

/** Who did it, and the transaction that it happened in. */
export type Actor = Pick<Call, 'db' | 'address'> & { session: { login: string } }

export interface AuditEntry {
  /** The record's key. */
  key: string | number
  /** What names the record. */
  text: string
  /** What has changed. */
  fields?: readonly Changed[]
}

/** A changed field by its name, with the texts of its values where the log tells them: "Debtor: A → B". */
export type Changed = string | readonly [field: string, former: string, now: string]

const writeHeaders = fixed(
  'audit headers',
  sql`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
    select key, ${new Slot(0)}, now(), ${new Slot(1)}, remark, ${new Slot(2)}
    from unnest(${new Slot(3)}::text[], ${new Slot(4)}::text[]) entries (key, remark)`,
)

/** Writes one header for each entry, with the commit. What the service does by itself has no address and no header. */
export function audit(actor: Actor, module: string, business: Business, entries: readonly AuditEntry[]): void {
  if (!actor.address || !entries.length) return
  const keys = entries.map(({ key }) => String(key))
  const remarks = entries.map(({ text, fields }) =>
    fields?.length ? `${text} (${fields.map(tell).join(', ')})` : text,
  )
  actor.db.atEnd(writeHeaders(`${actor.address}:${actor.session.login}`, business, module, keys, remarks))
}

const tell = (changed: Changed) =>
  typeof changed === 'string' ? changed : `${changed[0]}: ${changed[1] || '–'} → ${changed[2] || '–'}`

/**
 * Audits records of a table by their names. One that belongs to others, such as a special price or a movement of stock,
 * is nothing but its figures: they are told when it comes and when it goes.
 */
export async function auditRecords(
  actor: Actor,
  table: Table,
  business: Business,
  records: readonly Row[],
  fields?: readonly Changed[],
): Promise<void> {
  if (!actor.address) return
  const naming = namingOf(table)
  const isNamedByOthers = naming.some((field) => table.columns[field]!.to)
  const namesOf = isNamedByOthers ? await displayTexts(actor.db, table, records.map(pick(naming)), true) : undefined
  const isPart = business !== 'Modify' && naming.some(isOwner(table))
  const closed = isPart ? await closedToReaders(actor.db, table) : []
  const figures = isPart ? Object.keys(table.columns).filter((field) => isFigure(table, field, closed)) : []
  const entries = records.map((record) => {
    const key = table.key.map((field) => String(record[field])).join('/')
    const told = figures.flatMap((field): Changed[] => {
      const figure = record[field] ? writeNumber(record[field]) : ''
      return figure ? [business === 'Insert' ? [field, '', figure] : [field, figure, '']] : []
    })
    return { key, text: nameRecord({ ...record, ...namesOf?.(record) }, naming) || key, fields: fields ?? told }
  })
  audit(actor, table.entity, business, entries)
}

/**
 * What a record is known by: its name, after the record within which it is unique, as a product's unit; else the records
 * that it belongs to, as a debtor's own price of a product.
 */
function namingOf(table: Table): readonly string[] {
  const tells = (field: string) => table.columns[field]!.type !== 'serial'
  const own = [displayOf(table), table.key].find((fields) => fields.some(tells))
  if (!own) return Object.keys(table.columns).filter(isOwner(table))
  const within = table.unique?.find((fields) => fields.some((field) => own.includes(field))) ?? []
  return [...new Set([...within.filter(isOwner(table)), ...own])]
}

const isOwner =
  ({ columns }: Table) =>
  (field: string) =>
    columns[field]!.type === 'reference' && !columns[field]!.readOnly

const isFigure = ({ columns }: Table, field: string, closed: readonly string[]) =>
  ['money', 'decimal'].includes(columns[field]!.type) && !closed.includes(field)

const pick = (fields: readonly string[]) => (record: Row) =>
  Object.fromEntries(fields.map((field) => [field, record[field]]))

/** The written fields that differ now. Secrets are never read back, so one that was written counts as changed. */
export const changedFields = (table: Table, written: readonly string[], before: Row, after: Row): string[] =>
  written.filter(
    (field) =>
      !field.includes('sys_last_mod') &&
      (table.columns[field]?.type === 'secret' || JSON.stringify(before[field]) !== JSON.stringify(after[field])),
  )

/** Audits a change of a master record with what it said before: nothing else keeps that. */
export async function auditModified(
  actor: Actor,
  table: Table,
  written: readonly string[],
  before: Row,
  after: Row,
): Promise<void> {
  if (!actor.address) return
  const closed = await closedToReaders(actor.db, table)
  const changed = await changedValues(actor.db, table, written, before, after, closed)
  await auditRecords(actor, table, 'Modify', [after], changed)
}

/**
 * Fields of which the log tells only that they have changed, since its readers needn't be those who open the record, and
 * nobody can take out of it what was written of somebody: texts, an employee's salary or religion, and what a role that
 * reads the log does without.
 */
async function closedToReaders(db: Db, { entity, table, columns, list = [] }: Table): Promise<readonly string[]> {
  const left = await db.rows<{ field: string }>(sql`
    select cp_fieldname as field from rolecomponentmap join roleroutemap using (role_no) join routemst using (route_no)
    where cp_tablename = ${table} and route_path = ${logRoute}`)
  const isPrivate = (field: string) =>
    ['text', 'email'].includes(columns[field]!.type) || (entity === 'Employee' && !list.includes(field))
  return [...left.map(({ field }) => field), ...Object.keys(columns).filter(isPrivate)]
}

/** Those of the fields that differ, with their values save for `closed` ones. */
export async function changedValues(
  db: Db,
  table: Table,
  fields: readonly string[],
  before: Row,
  after: Row,
  closed: readonly string[] = [],
): Promise<Changed[]> {
  const changed = changedFields(table, fields, before, after)
  if (changed.every((field) => closed.includes(field))) return changed
  const sides = changed.flatMap((field) => table.columns[field]!.side ?? [])
  const records = [before, after].map(pick([...changed, ...sides]))
  const namesOf = await displayTexts(db, table, records, true)
  return changed.map((field) => {
    if (closed.includes(field)) return field
    const column = table.columns[field]!
    const write = column.to ? (_: unknown, record: Row) => namesOf(record)[field] ?? '' : texts[column.type]
    if (!write) return field
    const [former, now] = records.map((record) => (record[field] === null ? '' : write(record[field], record)))
    // A party is called what he is.
    return [column.side ? table.prefix + entityIn(column, after).toLowerCase() : field, former!, now!]
  })
}

const number = new Intl.NumberFormat('en', { minimumFractionDigits: 2, maximumFractionDigits: 6 })
const writeNumber = (value: unknown) => number.format(value as number)

/** How the log writes values; of other types it tells only that they have changed. */
const texts: Partial<Record<ColumnType, (value: unknown, record: Row) => string>> = {
  money: writeNumber,
  decimal: writeNumber,
  date: (value) => showDay(String(value)),
  time: (value) => String(value).slice(0, 5),
  integer: String,
  code: String,
  email: String,
  text: String,
}
