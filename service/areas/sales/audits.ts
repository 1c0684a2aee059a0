import { randomInt } from 'node:crypto'
import type { Table } from '../../../common/dictionary/table.ts'
import type { Call } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, names, raw, type Sql, sql } from '../../database/sql.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import { type DocumentKind, purchaseBill, salesBill, salesOrder } from './documentKinds.ts'

/** Ties the images of one save together; it grows with time. Documents keep that of their last save. */
export const newAuditId = (): string => `${Date.now()}${randomInt(100_000, 1_000_000)}`

/** What the log says of a document: its number and total. */
const described = raw(`concat(hd_refno, ' · ', to_char(hd_amount, 'FM999,999,999,999,990.00'))`)

/** Enters new documents in the audit log: `from` holds their headers, each with its `user`'s address and login. */
export const logNew = ({ side, module }: DocumentKind, from: Sql): Sql =>
  sql`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
    select hd_match_id, "user", now(), ${`${side} Modification - Insert`}, ${described}, ${module} from ${from}`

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
  return [
    sql`insert into audit_header (id_no, user_id, ah_time, business, remark, module)
      select ${id}, ${`${address}:${session.login}`}, now(), ${`${kind.side} Modification - Modify`},
        concat(${described}, ${` (${moment} Insert`}::text, ${moment === 'After' ? moved(kind, id) : sql`''`}, ')'), ${kind.module}
      from ${name(kind.header.table)} document where ${isHeaderOf(key)}`,
    copy(kind.headerAudit, kind.header, isHeaderOf(key)),
    copy(kind.lineAudit, kind.lines, isLineOf(key)),
  ]
}

/** From whom to whom a change has moved a document. */
const moved = ({ headerAudit }: DocumentKind, id: string): Sql => {
  const nameOf = (no: Sql) => sql`(select concat_ws(' : ', dbtr_code, dbtr_name1) from debtormst where dbtr_no = ${no})`
  return sql`(
    select concat(', hd_debtor: ', ${nameOf(sql`image.hd_customer`)}, ' → ', ${nameOf(sql`document.hd_customer`)})
    from ${name(headerAudit.table)} image
    where image.id_no = ${id} and image.action = 'Before' and image.hd_customer <> document.hd_customer)`
}

/** Older versions named no document in the log; the images tell which it was. */
export async function nameOlderSaves(db: Db): Promise<void> {
  for (const { headerAudit, module } of [salesOrder, salesBill, purchaseBill])
    await db.run(sql`
      update audit_header
      set remark = concat(${described}, case when business like '%Modify' then ' (' || remark || ')' end)
      from ${name(headerAudit.table)} image
      where module = ${module} and remark in ('Before Insert', 'After Insert') and remark = action || ' Insert'
        and image.id_no = audit_header.id_no`)
}
