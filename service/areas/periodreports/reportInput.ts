import type { Row } from '../../core/call.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'

/** Business dates from the first on and before the second. */
export type Span = readonly [from: string, before: string]

/** What a report call sends: whom it is about, when, and the page of the answer. */
export interface ReportInput extends Row {
  prdt_no?: number
  hour?: number
  hd_trandate?: string
  week?: number
  year?: number
  week_number?: number
  month_number?: number
  year_number?: number
  bilctrl_doc?: string
  pos_sales_only?: number
  limit?: number
  offset?: number
  orderColumn?: string
  orderDirection?: string
}

/**
 * Column of a document that each field asks for; figures name the member's own key, documents that of the row clicked.
 */
const columns: Readonly<Record<string, string>> = {
  st_no: 'store',
  hd_store: 'store',
  srce_no: 'source',
  hd_source: 'source',
  slmn_no: 'salesman',
  hd_salesman: 'salesman',
  dbtr_no: 'customer',
  hd_customer: 'customer',
}

/** Conditions on headers ("hd_") or lines ("dt_"): alive, of the span, and of whoever was asked for. */
export function conditionsOf(prefix: 'hd_' | 'dt_', input: ReportInput, [from, before]: Span): Sql[] {
  const column = (end: string) => name(prefix + end)
  return [
    sql`${column('active')} = 1`,
    sql`${column('trandate')} >= ${from} and ${column('trandate')} < ${before}`,
    // In the sums of the days 0 stands for documents without a member.
    ...membersOf(input).map(([end, key]) => (key ? sql`${column(end)} = ${key}` : raw('false'))),
    ...(input.pos_sales_only ? [sql`${column('type2')} = 'POS'`] : []),
  ]
}

/** Whom a call is about: ends of the columns with their keys. */
export const membersOf = (input: ReportInput): [string, unknown][] =>
  Object.entries(columns).flatMap(([field, end]) =>
    input[field] === undefined ? [] : [[end, input[field]] as [string, unknown]],
  )
