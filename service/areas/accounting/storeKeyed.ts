import type { Table } from '../../../common/dictionary/table.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { name, names, sql } from '../../database/sql.ts'
import { refuseDeleted } from '../../entities/refuseDeleted.ts'
import { keepPosting } from '../ledger/keepPosting.ts'
import { post } from '../ledger/post.ts'
import type { Posting } from '../ledger/posting.ts'

/** A document as somebody keyed it, with what it does to the books. An incomplete entry does nothing to them. */
export interface Keyed {
  row: Row
  posting?: Posting
  /** The posting so far does the same to the books, and stays. */
  isPosted?: boolean
}

/** Posts new documents and stores each with the number of its posting. Answers their own numbers. */
export async function storeKeyed(db: Db, table: Table, documents: readonly Keyed[]): Promise<number[]> {
  if (!documents.length) return []
  const rows = await postKeyed(db, table, documents)
  const fields = names([...new Set(rows.flatMap((row) => Object.keys(row)))])
  const stored = await db.rows<{ no: number }>(sql`
    insert into ${name(table.table)} (${fields}) select ${fields} from ${recordsOf(table, rows)}
    returning ${name(table.key[0]!)} as no`)
  return stored.map(({ no }) => no)
}

/** The same for a stored document, whose number is given. */
export async function changeKeyed(db: Db, table: Table, no: number, document: Keyed): Promise<void> {
  const rows = await postKeyed(db, table, [document], document.isPosted ? keepPosting : post)
  const fields = names(Object.keys(rows[0]!))
  await db.run(sql`update ${name(table.table)} set (${fields}) = (select ${fields} from ${recordsOf(table, rows)})
    where ${name(table.key[0]!)} = ${no}`)
}

async function postKeyed(db: Db, table: Table, documents: readonly Keyed[], write = post): Promise<Row[]> {
  const postings = documents.flatMap(({ posting }) => posting ?? [])
  const rows = documents.map(({ row }) => row)
  const [refusal, posted] = await Promise.all([refuseDeleted(db, [table, rows]), write(db, postings)])
  if (refusal) throw refusal
  const numbers = posted.values()
  return documents.map(({ row, posting }) => ({
    ...row,
    [`${table.prefix}posting`]: posting ? numbers.next().value : null,
  }))
}

const recordsOf = (table: Table, rows: readonly Row[]) =>
  sql`json_populate_recordset(null::${name(table.table)}, ${JSON.stringify(rows)}::json)`
