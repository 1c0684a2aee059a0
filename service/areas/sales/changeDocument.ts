import type { Call } from '../../core/call.ts'
import { join, name, sql } from '../../database/sql.ts'
import { copyImage, logSave } from './audits.ts'
import type { Composed } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { insertLines } from './storeDocuments.ts'

export interface DocumentKey {
  hd_doc: string
  hd_transno: number
  hd_type1: string
  hd_type2: string
}

/** What a document keeps through all changes. */
const kept = ['hd_refno', 'hd_sys_add_date', 'hd_sys_add_user']

/**
 * Puts new values and lines in place of a document's old ones; the audit log gets both. The statements go out together
 * and run in this order.
 */
export async function changeDocument(
  { db, session, address }: Call,
  kind: DocumentKind,
  key: DocumentKey,
  { header, lines }: Composed,
): Promise<void> {
  const id = header.hd_match_id
  const isHeader = sql`hd_doc = ${key.hd_doc} and hd_transno = ${key.hd_transno} and hd_type1 = ${key.hd_type1} and hd_type2 = ${key.hd_type2}`
  const isLine = sql`dt_transno = ${key.hd_transno} and dt_type1 = ${key.hd_type1} and dt_type2 = ${key.hd_type2}`
  const fields = Object.entries(header).filter(([field]) => !(field in key) && !kept.includes(field))
  const copy = (moment: 'Before' | 'After') => [
    db.run(
      logSave(
        kind,
        'Modify',
        moment,
        sql`(select ${id}::text as id, ${`${address}:${session.login}`}::text as "user") saved`,
      ),
    ),
    db.run(
      copyImage(
        kind.headerAudit,
        moment,
        Object.keys(kind.header.columns),
        sql`${name(kind.header.table)} where ${isHeader}`,
        sql`${id}::text`,
      ),
    ),
    db.run(
      copyImage(
        kind.lineAudit,
        moment,
        Object.keys(kind.lines.columns),
        sql`${name(kind.lines.table)} where ${isLine}`,
        sql`${id}::text`,
      ),
    ),
  ]
  await Promise.all([
    ...copy('Before'),
    db.run(
      sql`update ${name(kind.header.table)} set ${join(fields.map(([field, value]) => sql`${name(field)} = ${value}`))} where ${isHeader}`,
    ),
    db.run(sql`delete from ${name(kind.lines.table)} where ${isLine}`),
    db.run(insertLines(kind, lines, sql`(select * from ${name(kind.header.table)} where ${isHeader}) header`)),
    ...copy('After'),
  ])
}
