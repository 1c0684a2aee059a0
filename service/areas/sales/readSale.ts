/*
 * Fetches the header row and the detail rows of one document side by side, both by the same key,
 * from the tables that its kind names.
 */
import type { Db } from '../../database/database.ts'
import { name, sql } from '../../database/sql.ts'
import type { Composed, ComposedHeader, ComposedLine } from './composeDocument.ts'
import { type DocumentKey, isHeaderOf, isLineOf } from './documentKey.ts'
import type { DocumentKind } from './documentKinds.ts'

/** Reads a sale as it is stored. */
export async function readSale(db: Db, { header, lines }: DocumentKind, key: DocumentKey): Promise<Composed> {
  const [stored, rows] = await Promise.all([
    db.row<ComposedHeader>(sql`select * from ${name(header.table)} where ${isHeaderOf(key)}`),
    db.rows<ComposedLine>(sql`select * from ${name(lines.table)} where ${isLineOf(key)} order by dt_transeqno`),
  ])
  // The key must be that of an existing document, as no check is made here.
  return { header: stored!, lines: rows }
}
