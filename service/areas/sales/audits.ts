import { randomInt } from 'node:crypto'
import type { Table } from '../../../common/dictionary/table.ts'
import type { Call } from '../../core/call.ts'
import { name, names, raw, type Sql, sql } from '../../database/sql.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import type { DocumentKind } from './documentKinds.ts'

/** Ties the images of one save together; it grows with time. Documents keep that of their last save. */
export const newAuditId = (): string => `${Date.now()}${randomInt(100_000, 1_000_000)}`

/** Enters saves in the audit log: `from` holds the `id` of each and the `user` with his address and login. */
export const logSave = (
  kind: DocumentKind,
  business: 'Insert' | 'Modify',
  moment: 'Before' | 'After',
  from: Sql,
): Sql =>
  sql`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
    select id, "user", now(), ${`${kind.side} Modification - ${business}`}, ${`${moment} Insert`}, ${kind.module}
      from ${from}`

/** Copies rows as they stand into their audit table. */
export function copyImage(
  audit: Table,
  moment: 'Before' | 'After',
  fields: readonly string[],
  from: Sql,
  id: Sql = raw('hd_match_id'),
): Sql {
  const kept = names(fields.filter((field) => field in audit.columns))
  return sql`insert into ${name(audit.table)} (id_no, action, ${kept}) select ${id}, ${moment}::text, ${kept}
    from ${from}`
}

/** The statements that enter a stored document in the audit log as it stands before or after the change `id`. */
export function auditChange(
  { session, address }: Call,
  kind: DocumentKind,
  key: DocumentKey,
  id: string,
  moment: 'Before' | 'After',
): Sql[] {
  const copy = (audit: Table, { table, columns }: Table, where: Sql) =>
    copyImage(audit, moment, Object.keys(columns), sql`${name(table)} where ${where}`, sql`${id}::text`)
  const saved = sql`(select ${id}::text as id, ${`${address}:${session.login}`}::text as "user") saved`
  return [
    logSave(kind, 'Modify', moment, saved),
    copy(kind.headerAudit, kind.header, isHeaderOf(key)),
    copy(kind.lineAudit, kind.lines, isLineOf(key)),
  ]
}
