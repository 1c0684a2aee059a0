import type { Period } from '../../routes/periodReports.ts'
import { reportRoutes } from '../../routes/reportRoutes.ts'
import { action, notOffered, type } from '../action.ts'
import { codeLookUp } from '../periodreports/codeLookUps.ts'
import { paging } from '../periodreports/periodReports.ts'
import type { DataReply, SearchReply } from '../replies.ts'

/** Stands in place of a store's number for all of them. */
export const wholeCompany = 9999

/** So many top sellers are answered at most. */
export const mostTopSellers = 100

/** The chart of the stock shows so many balances at most, the highest. */
export const mostBalances = 100

export interface TopSeller {
  prdt_no: number
  /** The product's present name. */
  dt_desc: string
  /** Base units, and their amount before tax. */
  qty_sales: number
  nett_sales: number
}

/** What one store has of one product. */
export interface StockRow {
  st_code: string
  prdt_no: number
  prdt_code: string
  prdt_name1: string
  prdt_bal: number
  /** Still to be delivered on confirmed sales orders. */
  so_qty: number
  /** The balance less that and the invoices that wait, with what is ordered from suppliers. */
  availability: number
}

/** A page of rows, with the sums and the bars of all that were found. */
export interface StockReply<Row, Bar> {
  data: SearchReply<Row>['data'] & { charts: Bar[] }
}

/** What products are searched by; at least one must be given, and all that are hold together. */
export const productFilter = {
  prdt_category: 'integer?',
  prdt_group: 'integer?',
  prdt_no: 'integer?',
  prdt_model: 'integer?',
  prdt_brand: 'integer?',
} as const

const { catalogue, stock } = reportRoutes

/** The best hundred of the current period, by quantity (`view_by` 0) or amount (1), with the company's day. */
const topSellers = (period: Period) =>
  action({
    method: 'GET',
    path: `/api/BillHeader/TopSelling/${period}/ByStore/ViewBy/:st_no/:view_by`,
    right: { routes: [reportRoutes.topSelling(period)] },
    input: { st_no: 'integer', view_by: 'integer', ...paging },
    reply: type<DataReply<TopSeller> & { today: string }>(),
  })

/** The reports' half of `ReportProduct`. */
export const productReports = {
  getTopSellingByDay: topSellers('Today'),
  getTopSellingByWeekly: topSellers('Weekly'),
  getTopSellingByMonthly: topSellers('Monthly'),
  getTopSellingByYearly: topSellers('Yearly'),
  getProductCatalog: action({
    method: 'POST',
    path: '/api/ProductCatalog/getProduct',
    isRead: true,
    right: { routes: [catalogue] },
    input: { ...productFilter, ...paging },
    reply: type<SearchReply<Pick<StockRow, 'prdt_no' | 'prdt_code' | 'prdt_name1'>>>(),
  }),
  /** One product with its picture, prices and the stock of all stores; no row when there is none. */
  getCatalog: action({
    method: 'GET',
    path: '/api/Product/ProductCatalog/:prdt_no',
    right: { routes: [catalogue] },
    input: { prdt_no: 'integer' },
    reply: type<DataReply<Record<string, unknown>>>(),
  }),
  /** The stock by store and product; the bars are the hundred products of which there is most. */
  search: action({
    method: 'POST',
    path: '/api/Product/StockBalance',
    isRead: true,
    right: { routes: [stock] },
    input: { ...productFilter, st_no: 'integer?', ...paging },
    reply: type<StockReply<StockRow, Pick<StockRow, 'prdt_no' | 'prdt_code' | 'prdt_bal'>>>(),
  }),
}

/** The reports' half of `ReportBillDetailBalance`. */
export const stockDetail = {
  /** The stock of one product by store. */
  getRow: action({
    method: 'GET',
    path: '/api/StockBalanceDetail/:product',
    right: { routes: [stock] },
    input: { product: 'integer', ...paging },
    reply:
      type<
        StockReply<{ st_code: string; balance: number; availability: number }, { st_code: string; balance: number }>
      >(),
  }),
}

const right = { routes: [catalogue, stock] }
export const ReportBrand = { getRow: codeLookUp('Brand', 'brnd_code', right) }
export const ReportCategory = { getRow: codeLookUp('Category', 'cate_code', right) }
export const ReportModel = { getRow: codeLookUp('Model', 'modl_code', right) }
export const ReportInventoryGroup = { getRow: notOffered('GET', '/api/InventoryGroup/Search/Code/:grpinv_code') }
