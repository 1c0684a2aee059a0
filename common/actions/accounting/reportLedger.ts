import type { KnockedOff } from '../../rules/knockOff.ts'
import { action, type } from '../action.ts'
import { accountingRoutes as routes } from './accountingRoutes.ts'

type Buckets<Name extends string, Value> = Record<`${Name}${0 | 1 | 2 | 3 | 4 | 5 | 6}`, Value>

/** Seven buckets, the month of the aging date first, and the party's facts under the names of his columns. */
export type AgingSummaryRow = Buckets<'month', number> &
  Buckets<'lable_m', string> &
  Buckets<'req_m', string> & { to_date: string; total: number; [fact: string]: string | number | null }

export interface AgingDocumentRow extends KnockedOff {
  lg_refno1: string
  /** What it is for, or whom it names. */
  apar_desc1: string | null
  lg_transdate: string
  lg_sysdate: string
  duedate: string
  /** From today to the due date. */
  days_left: number
  term_code: string | null
  /** What post-dated cheques will pay of it. */
  pdc_amount: number
  /** "1" when the receipt that asks holds it. */
  lg_userdefine7: string
  lg_active: number
}

export interface AgingMonthReply {
  data: {
    rows: AgingDocumentRow[]
    count: number
    /** Every document, not only those of the page. */
    charts: { lg_refno1: string; total: number }[]
    aggr: { total: number; pdc_amount: number }
  }
}

const summary = { to_date: 'date', use_document_date: 'flag?', target_due: 'flag?' } as const

/** The segments of a month detail's address; one that isn't given reads "undefined". */
export const monthKeys = [
  'year',
  'month',
  'day',
  'chart_year',
  'chart_month',
  'target_due',
  'use_document_date',
] as const

const monthPath = monthKeys.map((key) => `:${key}`).join('/')
const month = {
  ...(Object.fromEntries(monthKeys.map((key) => [key, 'text'])) as Record<(typeof monthKeys)[number], 'text'>),
  limit: 'integer?',
  offset: 'integer?',
  orderColumn: 'text?',
  orderDirection: 'text?',
} as const

/** What parties owe or are owed, by age. */
export const ReportLedger = {
  search: action({
    method: 'POST',
    path: '/api/LedgerDetail/Search/Debtor',
    right: { routes: [routes.Debtor.aging] },
    input: { debtor: 'integer', ...summary },
    reply: type<{ data: [AgingSummaryRow, { unpost_amount: number }] }>(),
  }),
  /** With `knockOff` all that a receipt can settle, every total positive; `ra_no` adds what that receipt holds. */
  getRow: action({
    method: 'GET',
    path: `/api/LedgerDetail/Get/RefnoByMonth/:debtor/${monthPath}`,
    right: { routes: [routes.Debtor.aging, routes.receipt] },
    input: { debtor: 'integer', ...month, knockOff: 'flag?', ra_no: 'integer?' },
    reply: type<AgingMonthReply>(),
  }),
  searchCreditor: action({
    method: 'POST',
    path: '/api/LedgerDetail/Search/Creditor',
    right: { routes: [routes.Creditor.aging] },
    input: { creditor: 'integer', ...summary },
    reply: type<{ data: [AgingSummaryRow, { unpost_amount: number }] }>(),
  }),
  getRowCreditor: action({
    method: 'GET',
    path: `/api/LedgerDetail/Get/RefnoByMonthCreditor/:creditor/${monthPath}`,
    right: { routes: [routes.Creditor.aging] },
    input: { creditor: 'integer', ...month },
    reply: type<AgingMonthReply>(),
  }),
}
