import { photo } from '../../../common/dictionary/columns.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { join, name, names, sql } from '../../database/sql.ts'
import { type Changed, changedValues } from '../../entities/audit.ts'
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

/** The same for a stored document, whose number is given. Answers what somebody has typed anew beside its amount. */
export async function changeKeyed(db: Db, table: Table, no: number, document: Keyed): Promise<Changed[]> {
  const typed = typedFields.filter((field) => field in document.row)
  const read = join(
    typed.map((field) => (table.columns[field] === photo ? sql`md5(${name(field)}) as ${name(field)}` : name(field))),
  )
  const isIt = sql`${name(table.key[0]!)} = ${no}`
  const [before, rows] = await Promise.all([
    db.row(sql`select ${read} from ${name(table.table)} where ${isIt}`),
    postKeyed(db, table, [document], document.isPosted ? keepPosting : post),
  ])
  const fields = names(Object.keys(rows[0]!))
  const after = await db.row(sql`update ${name(table.table)}
    set (${fields}) = (select ${fields} from ${recordsOf(table, rows)}) where ${isIt} returning ${read}`)
  return changedValues(db, table, typed, before!, after!)
}

const typedFields = `hd_type1 hd_type2 hd_vat_dbcr hd_transdate hd_refno1 hd_refno2 hd_desc1 hd_bank_acc hd_expenses_acc
  hd_tax_group hd_has_sst hd_picture ra_dbcr_no ra_type ra_receipt_date ra_cheque_date ra_cheque_refno2 ra_description
  ra_reason ra_reserve_reference ra_picture`.split(/\s+/)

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
