import type { Call } from '../../core/call.ts'
import { assign, name, type Sql, sql } from '../../database/sql.ts'
import { auditChange } from './audits.ts'
import type { Composed } from './composeDocument.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import type { DocumentKind } from './documentKinds.ts'
import { insertLines } from './storeDocuments.ts'

/**
 * Puts new values and lines in place of a document's old ones; the audit log gets both. The statements go out together
 * and run in this order.
 */
export async function changeDocument(call: Call, kind: DocumentKind, { header, lines }: Composed): Promise<void> {
  const statements = [
    ...auditChange(call, kind, header, header.hd_match_id, 'Before'),
    setHeader(kind, header, header),
    sql`delete from ${name(kind.lines.table)} where ${isLineOf(header)}`,
    insertLines(kind, lines, sql`(select * from ${name(kind.header.table)} where ${isHeaderOf(header)}) header`),
    ...auditChange(call, kind, header, header.hd_match_id, 'After'),
  ]
  await Promise.all(statements.map((statement) => call.db.run(statement)))
}

/** The statement that gives a header these values. */
export const setHeader = (kind: DocumentKind, key: DocumentKey, values: object): Sql =>
  sql`update ${name(kind.header.table)} set ${assign(values)} where ${isHeaderOf(key)}`
