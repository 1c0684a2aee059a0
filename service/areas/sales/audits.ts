import { randomInt } from 'node:crypto'
import type { Table } from '../../../common/dictionary/table.ts'
import { name, names, raw, type Sql, sql } from '../../database/sql.ts'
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
    select id, "user", now(), ${`${kind.side} Modification - ${business}`}, ${`${moment} Insert`}, ${kind.module} from ${from}`

/** Copies rows as they stand into their audit table. */
export function copyImage(
  audit: Table,
  moment: 'Before' | 'After',
  fields: readonly string[],
  from: Sql,
  id: Sql = raw('hd_match_id'),
): Sql {
  const kept = names(fields.filter((field) => field in audit.columns))
  return sql`insert into ${name(audit.table)} (id_no, action, ${kept}) select ${id}, ${moment}::text, ${kept} from ${from}`
}
