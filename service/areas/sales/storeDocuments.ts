import type { Table } from '../../../common/dictionary/table.ts'
import type { Db } from '../../database/database.ts'
import { name, names, raw, type Sql, sql } from '../../database/sql.ts'
import { deletedMeanwhile, refuseDeleted } from '../../entities/refuseDeleted.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import { postBills } from '../ledger/postBills.ts'
import { readChart } from '../ledger/readChart.ts'
import { copyImage, logNew } from './audits.ts'
import type { Composed, ComposedHeader, ComposedLine } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { shareOfDiscount } from './shareDiscounts.ts'
import { type Series, takeNumbers, writeReference } from './takeNumbers.ts'

/** A complete document that lacks only its number. */
export interface NewDocument extends Composed {
  series: Series
  /** Address and login of who saves it. */
  user: string
}

/**
 * Numbers new documents in their order, stores them with their audit images and posts the bills among them. Their own
 * rows go out with the commit, so that the books are free again as soon as can be. A header may have more columns than
 * those composed, if all have them.
 */
export async function storeDocuments(db: Db, kind: DocumentKind, documents: readonly NewDocument[]): Promise<void> {
  if (!documents.length) return
  const headers = documents.map(({ header }) => header)
  const lines = documents.flatMap((document) => document.lines)
  const [chart, , refusal] = await Promise.all([
    kind.isBooked ? readChart(db) : undefined,
    lockBooks(db),
    refuseDeleted(db, [kind.header, headers], [kind.lines, lines]),
    numberDocuments(db, documents),
  ])
  if (refusal) throw refusal
  // What waits is posted once it is approved.
  const active = documents.filter(({ header }) => header.hd_active === 1)
  if (kind.isBooked) await postBills(db, active, chart)
  const headerFields = Object.keys(headers[0]!)
  const users = JSON.stringify(documents.map(({ header, user }) => ({ id: header.hd_match_id, user })))
  const saved = sql`header join json_to_recordset(${users}::json) as saved (id text, "user" text) on id = hd_match_id`
  db.atEnd(sql`
    with header as (${insertHeaders(kind, headers)} returning ${names(headerFields)}),
    lines as (${insertLines(kind, lines, raw('header'))} returning *),
    log as (${logNew(kind, saved)}),
    header_image as (${copyImage(kind.headerAudit, 'After', headerFields, raw('header'))})
    ${copyImage(kind.lineAudit, 'After', Object.keys(kind.lines.columns), raw(`lines join header on ${isLineOfHeader}`))}`)
}

/** Stores numbered documents of the past, without audit images. */
export function insertPast(db: Db, kind: DocumentKind, documents: readonly Composed[]): Promise<number> {
  const headers = documents.map(({ header }) => header)
  const lines = documents.flatMap((document) => document.lines)
  return db.run(sql`
    with header as (${insertHeaders(kind, headers)} returning *)
    ${insertLines(kind, lines, raw('header'))}`)
}

/** Gives every document the next number of its series. */
export async function numberDocuments(db: Db, documents: readonly (Composed & { series: Series })[]): Promise<void> {
  const nameOf = ({ doc, type, name: typeName }: Series) => [doc, type, typeName].join('|')
  const lotOf = (wanted: string) => documents.filter(({ series }) => nameOf(series) === wanted)
  const lots = [...new Set(documents.map(({ series }) => nameOf(series)))].map(lotOf)
  const wanted = lots.map((lot) => ({ ...lot[0]!.series, count: lot.length }))
  for (const numbers of await takeNumbers(db, wanted)) {
    if (numbers.isDeleted) throw deletedMeanwhile()
    lotOf(nameOf(numbers)).forEach(({ header, lines }, index) => {
      header.hd_transno = numbers.first + index
      header.hd_refno = writeReference(numbers, header.hd_transno)
      for (const line of lines) line.dt_transno = header.hd_transno
    })
  }
}

function insertHeaders(kind: DocumentKind, headers: readonly ComposedHeader[]): Sql {
  const fields = names(Object.keys(headers[0]!))
  return sql`insert into ${name(kind.header.table)} (${fields}) select ${fields} from ${rowsOf(kind.header, headers)}`
}

/** Inserts lines with what they have from their documents, whose rows are `headers`. */
export function insertLines(kind: DocumentKind, lines: readonly ComposedLine[], headers: Sql): Sql {
  const own = names(Object.keys(lines[0]!))
  const copied = Object.entries(derived).filter(([field]) => field in kind.lines.columns)
  return sql`insert into ${name(kind.lines.table)} (${own}, ${names(copied.map(([field]) => field))}, dt_bill_discount)
    select ${own}, ${names(copied.map(([, source]) => source))}, ${shareOfDiscount} from ${rowsOf(kind.lines, lines)}
      join ${headers} on ${raw(isLineOfHeader)}`
}

const isLineOfHeader = 'dt_transno = hd_transno and dt_type2 = hd_type2'

/** What a line has from its document, and what begins as another of its own values. */
const derived = {
  dt_type1: 'hd_type1',
  dt_trandate: 'hd_trandate',
  dt_customer: 'hd_customer',
  dt_salesman: 'hd_salesman',
  dt_acc_no: 'hd_acc_no',
  dt_source: 'hd_source',
  dt_job: 'hd_job',
  dt_task: 'hd_task',
  dt_sys_last_mod_date: 'hd_sys_last_mod_date',
  dt_sys_last_mod_user: 'hd_sys_last_mod_user',
  dt_active: 'hd_active',
  dt_store: 'hd_store',
  dt_sys_add_date: 'hd_sys_add_date',
  dt_qty_out: 'dt_qty',
  dt_xprice: 'dt_price',
  dt_xrec_price: 'dt_rec_price',
  dt_xrepk_format: 'dt_repk_format',
  dt_xrepk_text: 'dt_repk_text',
}

const rowsOf = (table: Table, rows: readonly object[]) =>
  sql`json_populate_recordset(null::${name(table.table)}, ${JSON.stringify(rows)}::json) given`
