import { randomInt } from 'node:crypto'
import type { Table } from '../../common/dictionary/table.ts'
import type { Call } from '../core/call.ts'
import { name, names, type Sql, sql } from '../database/sql.ts'
import type { DocumentKind } from './documentKinds.ts'

/** Ties the images of one save together; it grows with time. */
export const newAuditId = (): string => `${Date.now()}${randomInt(100_000, 1_000_000)}`

/** Enters in the audit log who does what to a document. */
export const logSave = ({ session, address }: Call, kind: DocumentKind, id: string, business: 'Insert' | 'Modify', moment: 'Before' | 'After'): Sql =>
  sql`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
    values (${id}, ${`${address}:${session.login}`}, now(), ${`${kind.side} Modification - ${business}`}, ${`${moment} Insert`}, ${kind.module})`

/** Copies rows as they stand into their audit table. */
export function copyImage(audit: Table, id: string, moment: 'Before' | 'After', fields: readonly string[], from: Sql): Sql {
  const kept = names(fields.filter((field) => field in audit.columns))
  return sql`insert into ${name(audit.table)} (id_no, action, ${kept}) select ${id}, ${moment}, ${kept} from ${from}`
}
