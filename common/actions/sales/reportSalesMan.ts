import { action, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

export interface SalesManRow {
  slmn_no: number
  slmn_code: string
  slmn_name1: string
}

export interface SalesManDisplay {
  slmn_no: number
  /** Code and name. */
  display_name: string
}

const paging = { limit: 'count?', offset: 'count?', orderColumn: 'text?', orderDirection: 'text?' } as const

/** Salesmen as documents and reports ask for them. A user who sells for certain salesmen is offered only these. */
export const ReportSalesMan = {
  /**
   * Active ones, unless `where` asks for others by `slmn_flag`. `slmn_no` is the typed text. A single row is the
   * salesman of every document that the user writes.
   */
  getRow: action({
    method: 'GET',
    path: '/api/SalesMan/Search/Code/:slmn_no',
    right: 'signedIn',
    input: { ...selectRequest, slmn_no: 'text?' },
    reply: type<DataReply<SalesManRow>>(),
  }),
  getListing: action({
    method: 'GET',
    path: '/api/SalesManReport/Search/Code/:slmn_no',
    right: 'signedIn',
    input: { ...paging, slmn_no: 'text?' },
    reply: type<SearchReply<SalesManDisplay>>(),
  }),
  getSalesman: action({
    method: 'GET',
    path: '/api/SalesMan/Search/No/:slmn_no',
    right: 'signedIn',
    input: { slmn_no: 'integer' },
    reply: type<SearchReply<SalesManDisplay>>(),
  }),
  getDebtorSalesman: action({
    method: 'GET',
    path: '/api/SalesMan/debtor/:dbtr_no',
    right: 'signedIn',
    input: { dbtr_no: 'integer' },
    reply: type<DataReply<{ dbtr_salesman_no: number | null }>>(),
  }),
}
