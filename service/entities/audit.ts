import type { Table } from '../../common/dictionary/table.ts'
import { nameRecord } from '../../common/rules/nameRecord.ts'
import type { Call, Row } from '../core/call.ts'
import { displayOf } from '../database/schema.ts'
import { fixed, Slot, sql } from '../database/sql.ts'
import { displayTexts } from './displays.ts'

export type Business = 'Insert' | 'Modify' | 'Delete'

/** Who did it, and the transaction that it happened in. */
export type Actor = Pick<Call, 'db' | 'address'> & { session: { login: string } }

export interface AuditEntry {
  /** The record's key. */
  key: string | number
  /** What names the record. */
  text: string
  /** Names of what has changed. Values go into the log only where they are money or days of leave. */
  fields?: readonly string[]
}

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
  const remarks = entries.map(({ text, fields }) => (fields?.length ? `${text} (${fields.join(', ')})` : text))
  actor.db.atEnd(writeHeaders(`${actor.address}:${actor.session.login}`, business, module, keys, remarks))
}

/** Audits records of a table by their names. */
export async function auditRecords(
  actor: Actor,
  table: Table,
  business: Business,
  records: readonly Row[],
  fields?: readonly string[],
): Promise<void> {
  if (!actor.address) return
  const naming = namingOf(table)
  const isNamedByOthers = naming.some((field) => table.columns[field]!.to)
  const namesOf = isNamedByOthers ? await displayTexts(actor.db, table, records.map(pick(naming)), true) : undefined
  const entries = records.map((record) => {
    const key = table.key.map((field) => String(record[field])).join('/')
    return { key, text: nameRecord({ ...record, ...namesOf?.(record) }, naming) || key, fields }
  })
  audit(actor, table.entity, business, entries)
}

/** What a record is known by: its name, else the records that it belongs to, as a debtor's own price of a product. */
function namingOf(table: Table): readonly string[] {
  const tells = (field: string) => table.columns[field]!.type !== 'serial'
  const own = [displayOf(table), table.key].find((fields) => fields.some(tells))
  const isOwner = (field: string) => table.columns[field]!.type === 'reference' && !table.columns[field]!.readOnly
  return own ?? Object.keys(table.columns).filter(isOwner)
}

const pick = (fields: readonly string[]) => (record: Row) =>
  Object.fromEntries(fields.map((field) => [field, record[field]]))

/** The written fields that differ now. Secrets are never read back, so one that was written counts as changed. */
export const changedFields = (table: Table, written: readonly string[], before: Row, after: Row): string[] =>
  written.filter(
    (field) =>
      !field.includes('sys_last_mod') &&
      (table.columns[field]?.type === 'secret' || JSON.stringify(before[field]) !== JSON.stringify(after[field])),
  )
