import type { Table } from '../../common/dictionary/table.ts'
import type { Db } from '../database/database.ts'
import { name, names, raw, type Sql, sql } from '../database/sql.ts'
import { copyImage, logSave } from './audits.ts'
import type { Composed, ComposedHeader } from './composeDocument.ts'
import type { ComposedLine } from './composeLine.ts'
import type { DocumentKind } from './documentKinds.ts'

/** A complete document that lacks only its number. */
export interface NewDocument extends Composed {
  /** The counter that it is numbered from. */
  series: Series
  /** Address and login of who saves it. */
  user: string
}

export interface Series {
  doc: string
  type: string
  name: string
}

/** Documents that wait for an approval are numbered here. */
export const temporarySeries: Series = { doc: 'TMP', type: 'M', name: 'TMP' }

/**
 * Numbers new documents in their order and stores them with their audit images. All rows go out with the commit, so that the
 * counters are free again as soon as can be.
 */
export async function storeDocuments(db: Db, kind: DocumentKind, documents: readonly NewDocument[]): Promise<void> {
  await numberDocuments(db, documents)
  const headers = documents.map(({ header }) => header)
  const headerFields = Object.keys(headers[0]!)
  const users = documents.map(({ header, user }) => ({ id: header.hd_match_id, user }))
  db.atEnd(sql`
    with header as (${insertHeaders(kind, headers)} returning ${names(headerFields)}),
    lines as (${insertLines(
      kind,
      documents.flatMap(({ lines }) => lines),
      raw('header'),
    )} returning *),
    log as (${logSave(kind, 'Insert', 'After', sql`json_to_recordset(${JSON.stringify(users)}::json) as saved (id text, "user" text)`)}),
    header_image as (${copyImage(kind.headerAudit, 'After', headerFields, raw('header'))})
    ${copyImage(kind.lineAudit, 'After', Object.keys(kind.lines.columns), raw('lines join header on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2'))}`)
}

export function insertHeaders(kind: DocumentKind, headers: readonly ComposedHeader[]): Sql {
  const fields = names(Object.keys(headers[0]!))
  return sql`insert into ${name(kind.header.table)} (${fields}) select ${fields} from ${rowsOf(kind.header, headers)}`
}

/** What every line has from its document, and what begins as another of its own values. */
const derived = {
  dt_type1: 'hd_type1',
  dt_trandate: 'hd_trandate',
  dt_acc_no: 'hd_acc_no',
  dt_source: 'hd_source',
  dt_job: 'hd_job',
  dt_task: 'hd_task',
  dt_sys_last_mod_date: 'hd_sys_last_mod_date',
  dt_sys_last_mod_user: 'hd_sys_last_mod_user',
  dt_active: 'hd_active',
  dt_vatable: 'hd_active',
  dt_qty_out: 'dt_qty',
  dt_xprice: 'dt_price',
  dt_xrec_price: 'dt_rec_price',
  dt_xrepk_format: 'dt_repk_format',
  dt_xrepk_text: 'dt_repk_text',
}

/** `headers` are the rows of their documents. */
export function insertLines(kind: DocumentKind, lines: readonly ComposedLine[], headers: Sql): Sql {
  const own = names(Object.keys(lines[0]!))
  return sql`insert into ${name(kind.lines.table)} (${own}, ${names(Object.keys(derived))})
    select ${own}, ${names(Object.values(derived))} from ${rowsOf(kind.lines, lines)} join ${headers} on dt_transno = hd_transno and dt_type2 = hd_type2`
}

const rowsOf = (table: Table, rows: readonly object[]) => sql`json_populate_recordset(null::${name(table.table)}, ${JSON.stringify(rows)}::json) given`

/** Gives every document the next number of its series. */
async function numberDocuments(db: Db, documents: readonly NewDocument[]) {
  const lots = new Map<string, NewDocument[]>()
  for (const document of documents) lots.set(nameOf(document.series), [...(lots.get(nameOf(document.series)) ?? []), document])
  const taken = await takeNumbers(
    db,
    [...lots.values()].map((lot) => ({ ...lot[0]!.series, count: lot.length })),
  )
  for (const numbers of taken) {
    lots.get(nameOf(numbers))!.forEach(({ header, lines }, index) => {
      const number = numbers.first + index
      header.hd_transno = number
      header.hd_refno = writeReference(numbers, number)
      for (const line of lines) line.dt_transno = number
    })
  }
}

const nameOf = ({ doc, type, name: typeName }: Series) => [doc, type, typeName].join('|')

interface Numbers extends Series {
  first: number
  prefix: string
  digits: number
}

/** Raises counters by what is wanted of each. Their rows stay locked until the transaction ends, so no number is left out. */
export async function takeNumbers(db: Db, wanted: readonly (Series & { count: number })[]): Promise<Numbers[]> {
  const taken = await db.rows<Numbers>(sql`
    update bill_control set bilctrl_cur_no = bilctrl_cur_no + count from json_to_recordset(${JSON.stringify(wanted)}::json) as wanted (doc text, type text, name text, count integer)
    where bilctrl_doc = doc and bilctrl_type = type and bilctrl_name = name
    returning doc, type, name, bilctrl_cur_no - count + 1 as first, coalesce(bilctrl_prefix, '') as prefix, coalesce(bilctrl_digit, 0) as digits`)
  if (taken.length < wanted.length) throw new Error(`A counter is missing among ${wanted.map(nameOf).join(', ')}.`)
  return taken
}

export const writeReference = ({ prefix, digits }: Pick<Numbers, 'prefix' | 'digits'>, number: number): string => prefix + String(number).padStart(digits, '0')
