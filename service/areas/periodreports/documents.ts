import { derivedColumns } from '../../database/keepSums.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import type { DocumentKind } from '../sales/documentKinds.ts'
import { conditionsOf, type ReportInput, type Span } from './reportInput.ts'

/** What a table's rows are worth. */
export interface Amounts {
  /** With and without all taxes. */
  gross: Sql
  nett: Sql
  quantity: Sql
}

export const documentAmounts: Amounts = {
  gross: raw('hd_amount'),
  nett: raw('hd_amount - coalesce(hd_vat_amt, 0) - coalesce(hd_xtax, 0) - coalesce(hd_round, 0)'),
  quantity: raw('null::numeric'),
}

/**
 * After all discounts, so that a bill's lines add up to its nett amount. Its rounding, and a tax on all of it, are no
 * line's.
 */
export const lineAmounts: Amounts = {
  gross: raw(`${derivedColumns.dt_nett} + coalesce(dt_gross_vat_amount, 0)`),
  nett: raw(derivedColumns.dt_nett),
  quantity: raw(derivedColumns.dt_sold),
}

/**
 * The documents that a report is about, each with its amounts as `gross` and `nett`: the whole document's, or those of
 * the product asked for, with its `qty`.
 */
export function selectDocuments(kind: DocumentKind, input: ReportInput, span: Span): Sql {
  const { header, lines, doc, side } = kind
  const isThese = allOf([sql`hd_doc = ${doc} and hd_sys_delete_flag = 0`, ...conditionsOf('hd_', input, span)])
  if (input.prdt_no === undefined) {
    const { gross, nett, quantity } = documentAmounts
    return sql`
      select *, ${gross} as gross, ${nett} as nett, ${quantity} as qty from ${name(header.table)} where ${isThese}`
  }
  const { gross, nett, quantity } = lineAmounts
  const isLine = allOf([sql`dt_prdcode = ${input.prdt_no} and dt_type1 = ${side}`, ...conditionsOf('dt_', input, span)])
  return sql`
    select * from (
      select dt_transno, dt_type2, sum(${gross}) as gross, sum(${nett}) as nett, sum(${quantity}) as qty
      from ${name(lines.table)} where ${isLine} group by dt_transno, dt_type2) part
    join ${name(header.table)} on hd_transno = dt_transno and hd_type1 = ${side} and hd_type2 = dt_type2
    where ${isThese}`
}
