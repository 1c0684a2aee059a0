/*
 * Declares the look-ups by which reports find stores, debtors and products. One builder puts the
 * same field name into the path and the optional input, so "st_code" gives
 * "/api/Store/Search/Code/:st_code". Debtors and products are tied to report routes, stores only
 * to being signed in.
 */
import { reportRoutes } from '../../routes/reportRoutes.ts'
import { accountingRoutes } from '../accounting/accountingRoutes.ts'
import { action, type Right, sharing, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'
import { weekDates } from './periodReports.ts'

/** Records to choose from in the search of reports: number, code and name of those that the typed text is found in. */
export const codeLookUp = (entity: string, code: string, right: Right) =>
  action({
    method: 'GET',
    path: `/api/${entity}/Search/Code/:${code}`,
    right,
    input: { ...selectRequest, [code]: 'text?' },
    reply: type<DataReply<Record<string, unknown>>>(),
  })

const { Debtor, Creditor, claimMemos, creditNotes } = accountingRoutes
const { catalogue, stock } = reportRoutes
/**
 * Two kinds times four periods make eight routes, from "/Reports/Sales/Salesman/Today" to
 * "/Reports/Order/Salesman/Yearly".
 */
const ofSalesmen = ['Sales', 'Order'].flatMap((kind) =>
  ['Today', 'Weekly', 'Monthly', 'Yearly'].map((period) => `/Reports/${kind}/Salesman/${period}`),
)

export const ReportStore = {
  getRow: codeLookUp('Store', 'st_code', 'signedIn'),
  search: sharing('POST', '/api/Store/'),
}
/**
 * Takes in all values of Debtor, so a route added there opens this look-up too.
 */
export const ReportDebtor = {
  getRow: codeLookUp('Debtor', 'dbtr_code', {
    routes: [...ofSalesmen, ...Object.values(Debtor), claimMemos, creditNotes],
  }),
}
export const ReportProduct = {
  getList: codeLookUp('Product', 'prdt_code', {
    routes: [...ofSalesmen, Debtor.products, Creditor.products, catalogue, stock],
  }),
  getTopSellingWeeklyByPeriod: weekDates,
}
