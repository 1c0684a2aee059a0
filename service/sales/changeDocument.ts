import type { Call } from '../core/call.ts'
import { join, name, names, sql } from '../database/sql.ts'
import { copyImage, logSave } from './audits.ts'
import type { Composed } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { rowsOf } from './storeDocument.ts'

export interface DocumentKey {
  hd_doc: string
  hd_transno: number
  hd_type1: string
  hd_type2: string
}

/** Puts new values and lines in place of a document's old ones; the audit log gets both. The statements go out together and run in this order. */
export async function changeDocument(call: Call, kind: DocumentKind, key: DocumentKey, auditId: string, { header, lines }: Composed): Promise<void> {
  const { db } = call
  const isHeader = sql`hd_doc = ${key.hd_doc} and hd_transno = ${key.hd_transno} and hd_type1 = ${key.hd_type1} and hd_type2 = ${key.hd_type2}`
  const isLine = sql`dt_transno = ${key.hd_transno} and dt_type1 = ${key.hd_type1} and dt_type2 = ${key.hd_type2}`
  const fields = Object.keys(header).filter((field) => !(field in key))
  const lineFields = Object.keys(lines[0]!)
  const copy = (moment: 'Before' | 'After') => [
    db.run(logSave(call, kind, auditId, 'Modify', moment)),
    db.run(copyImage(kind.headerAudit, auditId, moment, Object.keys(kind.header.columns), sql`${name(kind.header.table)} where ${isHeader}`)),
    db.run(copyImage(kind.lineAudit, auditId, moment, Object.keys(kind.lines.columns), sql`${name(kind.lines.table)} where ${isLine}`)),
  ]
  await Promise.all([
    ...copy('Before'),
    db.run(sql`update ${name(kind.header.table)} set ${join(fields.map((field) => sql`${name(field)} = ${header[field]}`))} where ${isHeader}`),
    db.run(sql`delete from ${name(kind.lines.table)} where ${isLine}`),
    db.run(sql`insert into ${name(kind.lines.table)} (dt_transno, ${names(lineFields)}) select ${key.hd_transno}::integer, ${names(lineFields)} from ${rowsOf(kind.lines, lines)}`),
    ...copy('After'),
  ])
}

