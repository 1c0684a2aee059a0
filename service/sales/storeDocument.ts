import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row } from '../core/call.ts'
import { name, names, raw, type Sql, sql } from '../database/sql.ts'
import { copyImage, logSave } from './audits.ts'
import type { Composed } from './composeDocument.ts'
import type { DocumentKind } from './documentKinds.ts'

/** The counter that gives a document its number. */
export interface Series {
  doc: string
  type: string
  name: string
}

/** Documents that wait for an approval are numbered here. */
export const temporarySeries: Series = { doc: 'TMP', type: 'M', name: 'TMP' }

export interface Numbered {
  hd_transno: number
  hd_refno: string
}

/**
 * Numbers and stores a new document with its audit image. All in one statement, since whoever saves in the same series waits
 * from here to the end of the transaction.
 */
export async function storeDocument(call: Call, kind: DocumentKind, series: Series, auditId: string, { header, lines }: Composed): Promise<Numbered> {
  const headerFields = ['hd_transno', 'hd_refno', ...Object.keys(header)]
  const lineFields = ['dt_transno', ...Object.keys(lines[0]!)]
  const stored = await call.db.row<Numbered>(sql`
    with counter as (${takeNumber(series)}),
    header as (
      insert into ${name(kind.header.table)} (${names(headerFields)})
      select number, reference, ${names(headerFields.slice(2))} from counter, ${rowsOf(kind.header, [header])} returning ${names(headerFields)}),
    lines as (
      insert into ${name(kind.lines.table)} (${names(lineFields)})
      select number, ${names(lineFields.slice(1))} from counter, ${rowsOf(kind.lines, lines)} returning ${names(lineFields)}),
    log as (${logSave(call, kind, auditId, 'Insert', 'After')}),
    header_image as (${copyImage(kind.headerAudit, auditId, 'After', headerFields, raw('header'))}),
    line_image as (${copyImage(kind.lineAudit, auditId, 'After', lineFields, raw('lines'))})
    select hd_transno, hd_refno from header`)
  if (!stored) throw new Error(`There is no counter ${series.doc} ${series.type} ${series.name}.`)
  return stored
}

/** Raises a counter; answers the new `number` and the `reference` made of it. */
export const takeNumber = ({ doc, type, name }: Series): Sql => sql`
  update bill_control set bilctrl_cur_no = bilctrl_cur_no + 1 where bilctrl_doc = ${doc} and bilctrl_type = ${type} and bilctrl_name = ${name}
  returning bilctrl_cur_no as number, coalesce(bilctrl_prefix, '') || lpad(bilctrl_cur_no::text, greatest(bilctrl_digit, length(bilctrl_cur_no::text)), '0') as reference`

/** Rows given as data, typed as those of a table. */
export const rowsOf = (table: Table, rows: readonly Row[]): Sql => sql`json_populate_recordset(null::${name(table.table)}, ${JSON.stringify(rows)}::json) given`
