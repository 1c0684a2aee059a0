import { beginningOf, type Period, type PeriodReport } from '../../routes/periodReports.ts'
import { pathFields } from '../../rules/pathFields.ts'
import { type Action, action, type Shape, sharing, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'

/** Figures of an hour, day, week, month or year; with the fields that the next level asks by. */
export interface PeriodRow {
  /** Amounts without and with all taxes. */
  nett_sales: number
  gross_sales: number
  /** Units of the product, in reports by product. */
  qty?: number
  /** Hour in UTC and at the company's place, two digits. */
  add_hour?: string
  hour?: string
  hd_trandate?: string
  week_day?: string
  /** First and last day of the week. */
  start_week?: string
  end_week?: string
  week_display?: string
  week_number?: number
  month_name?: string
  month_number?: number
  year_number?: number
  [field: string]: unknown
}

/** A document behind a figure, with what the page of its lines shows of it. */
export interface ReportedDocument {
  document: string
  hd_trandate: string
  hd_name1: string | null
  dbtr_name1: string | null
  /** The debtor's name, after his code where another is called the same. */
  customer: string
  /** In reports by product, amounts of that product alone. */
  hd_amount: number
  nett_sales: number
  st_name1: string | null
  srce_name1: string | null
  slmn_name1: string | null
  inv_link_transno: number
  inv_link_type1: string
  inv_link_type2: string
  dbtr_code: string | null
  lg_refno1: string
  slmn_display: string | null
}

/** Every reply of a report tells the company's day, which a device abroad can't know. */
export interface FiguresReply extends SearchReply<PeriodRow> {
  today: string
}

export interface DocumentsReply extends DataReply<ReportedDocument> {
  /** Number of all documents, not only those of the page. */
  count: number
  today: string
}

/** Lines of an order, and the amounts of its header. */
export interface OrderReply extends SearchReply<{ dt_desc: string | null; dt_qty: number; dt_price: number | null }> {
  hd_vat_amt: number
  hd_xtax: number
  hd_round: number
  hd_amount: number
}

type Calls = Readonly<Record<string, readonly [name: string, path: string]>>

/** Name and path of each call by whom it is about; "*" stands for the period. */
const figures: Calls = {
  Store: ['getSalesBy*', 'ByStore/:st_no/:hd_type1/:bilctrl_doc/:pos_sales_only'],
  Source: ['getSalesBySourceBy*', 'BySource/:srce_no/:hd_type1/:bilctrl_doc/:pos_sales_only'],
  Company: ['getSalesByCompanyBy*', 'ByCompany/:hd_type1/:bilctrl_doc'],
  Salesman: ['getSalesBySalesManBy*', 'BySalesMan/:slmn_no/:pos_sales_only'],
  SalesmanByDebtor: ['getSalesBySalesManBy*ByDebtor', 'BySalesMan/ByDebtor/:slmn_no/:dbtr_no'],
  SalesmanByProduct: ['getSalesBySalesManBy*ByProduct', 'BySalesMan/ByProduct/:slmn_no/:prdt_no'],
  SalesmanByDebtorByProduct: [
    'getSalesBySalesManBy*ByDebtorByProduct',
    'BySalesMan/ByDebtor/ByProduct/:slmn_no/:dbtr_no/:prdt_no',
  ],
}

const weekdays: Calls = {
  Store: ['getSalesByWeeklyDetail', 'ByStore/Detail/:st_no/:week/:year/:hd_type1/:bilctrl_doc/:pos_sales_only'],
  Source: [
    'getSalesBySourceByWeeklyDetail',
    'BySource/Detail/:srce_no/:week/:year/:hd_type1/:bilctrl_doc/:pos_sales_only',
  ],
  Company: ['getSalesByCompanyByWeeklyDetail', 'ByCompany/Detail/:week/:year/:hd_type1/:bilctrl_doc'],
  Salesman: ['getSalesBySalesManByWeeklyDetail', 'BySalesMan/Detail/:slmn_no/:week/:year/:pos_sales_only'],
}

/** The documents of an hour of today, and of a day or, in a salesman's narrower reports, of a whole week. */
const documents: Readonly<Record<'Today' | 'Weekly', Calls>> = {
  Today: {
    Store: ['getSalesByStoreByDayDetail', 'Store/Detail/:hd_store/:hour/:pos_sales_only'],
    Source: ['getSalesBySourceByDayDetail', 'Source/Detail/:hd_source/:hour/:pos_sales_only'],
    Company: ['getSalesByCompanyByDayDetail', 'ByCompanys/Detail/:hour'],
    Salesman: ['getSalesBySalesmanByDayDetail', 'Salesman/Detail/:hd_salesman/:hour/:pos_sales_only'],
    SalesmanByDebtor: [
      'getSalesBySalesmanByDebtorByDayDetail',
      'Salesman/ByDebtor/Detail/:hd_salesman/:hd_customer/:hour',
    ],
    SalesmanByProduct: [
      'getSalesBySalesmanByProductByDayDetail',
      'Salesman/ByProduct/Detail/:hd_salesman/:prdt_no/:hour',
    ],
    SalesmanByDebtorByProduct: [
      'getSalesBySalesmanByDebtorByProductByDayDetail',
      'Salesman/ByDebtor/ByProduct/Detail/:hd_salesman/:hd_customer/:prdt_no/:hour',
    ],
  },
  Weekly: {
    Store: ['getSalesByStoreByWeeklyDetailDrill', 'ByStoreDetail/Drill/:hd_trandate/:hd_store/:pos_sales_only'],
    Source: ['getSalesBySourceByWeeklyDetailDrill', 'BySourceDetail/Drill/:hd_trandate/:hd_source/:pos_sales_only'],
    Company: ['getSalesByCompanyByWeeklyDetailDrill', 'ByCompany/DetailDrill/:hd_trandate'],
    Salesman: ['getSalesBySalesmanByWeekDetail', 'Salesman/Detail/:hd_trandate/:hd_salesman/:pos_sales_only'],
    SalesmanByDebtor: [
      'getSalesBySalesmanByDebtorByWeekDetail',
      'Salesman/ByDebtor/Detail/:year_number/:week_number/:hd_salesman/:hd_customer',
    ],
    SalesmanByProduct: [
      'getSalesBySalesmanByProductByWeekDetail',
      'Salesman/ByProduct/Detail/:year_number/:week_number/:hd_salesman/:prdt_no',
    ],
    SalesmanByDebtorByProduct: [
      'getSalesBySalesmanByDebtorByProductByWeekDetail',
      'Salesman/ByDebtorByProduct/Detail/:year_number/:week_number/:hd_salesman/:hd_customer/:prdt_no',
    ],
  },
}

/** Documents of a month are asked for like those of a day or week. */
const monthly: Calls = mapCalls(
  documents.Weekly,
  (name) => name.replace('Week', 'Month'),
  (path) => path.replace(':hd_trandate', ':year_number/:month_number').replace('week_number', 'month_number'),
)

function mapCalls(calls: Calls, toName: (name: string) => string, toPath: (path: string) => string): Calls {
  return Object.fromEntries(Object.entries(calls).map(([who, [name, path]]) => [who, [toName(name), toPath(path)]]))
}

/** Order calls whose paths are not those of the sales. */
const orderPaths: Readonly<Record<string, string>> = {
  getOrderByCompanyByDay: '/api/OrdHeader/Order/Today/ByCompany/:hd_type1/:bilctrl_doc',
  getOrderByCompanyByWeeklyDetailDrill: '/api/OrderHeader/Order/Weekly/ByCompanyDetail/Drill/:hd_trandate',
  getSalesBySalesManByDay: '/api/OrderHeader/Order/Today/Salesman/BySalesMan/:slmn_no',
  getSalesBySalesManByWeekly: '/api/OrderHeader/Order/Weekly/Salesman/BySalesMan/:slmn_no',
  getSalesBySalesManByMonthly: '/api/OrderHeader/Order/Monthly/Saleman/BySalesMan/:slmn_no',
  getSalesBySalesManByYearly: '/api/OrderHeader/Order/Yearly/Salesman/BySalesMan/:slmn_no',
}

/** What a call is about. Calls of the sales serve the purchases too. */
export type ReportSubject = Pick<PeriodReport, 'group' | 'period' | 'level' | 'cut'>

export interface ReportCall extends ReportSubject {
  name: string
  action: Action
}

/** What a grid sends beside its search. */
export const paging = { limit: 'count?', offset: 'count?', orderColumn: 'text?', orderDirection: 'text?' } as const
const periods: readonly Period[] = ['Today', 'Weekly', 'Monthly', 'Yearly']
export const salesCalls = buildCalls('Sales')
export const orderCalls = buildCalls('Order')

function buildCalls(kind: 'Sales' | 'Order'): ReportCall[] {
  return [
    ...periods.flatMap((period) => callsOf(kind, 'figures', period, figures)),
    ...callsOf(kind, 'weekdays', 'Weekly', weekdays),
    ...callsOf(kind, 'documents', 'Today', documents.Today),
    ...callsOf(kind, 'documents', 'Weekly', documents.Weekly),
    ...callsOf(kind, 'documents', 'Monthly', monthly),
  ]
}

function callsOf(kind: 'Sales' | 'Order', level: ReportCall['level'], period: Period, calls: Calls): ReportCall[] {
  return Object.entries(calls).map(([who, [salesName, salesPath]]) => {
    const [, group, cut] = /^(Store|Source|Company|Salesman)(.*)$/.exec(who) as unknown as [
      string,
      PeriodReport['group'],
      string,
    ]
    const written = salesName.replace('*', period === 'Today' ? (cut ? 'Daily' : 'Day') : period)
    const isOrder = kind === 'Order'
    const name = isOrder && period !== 'Yearly' ? written.replace('SalesByCompany', 'OrderByCompany') : written
    const path = isOrder
      ? (orderPaths[name] ?? `/api/OrderHeader/Order/${period}/${salesPath.replace('/:pos_sales_only', '')}`)
      : `/api/BillHeader/Sales/${period}/${salesPath}`
    const kinds = isOrder ? (['Order'] as const) : (['Sales', 'Purchase'] as const)
    const right = { routes: kinds.map((one) => beginningOf({ kind: one, group, period })) }
    return {
      name,
      group,
      period,
      level,
      cut,
      // The hours may have been read on the day before.
      action: { method: 'GET', path, right, input: { hd_trandate: 'date?', ...inputOf(path), ...paging } },
    }
  })
}

/** Keys are numbers and always there; the kind of document and the choice of bills from the till may be left out. */
function inputOf(path: string): Shape {
  const fields = pathFields(path)
  return {
    ...Object.fromEntries(fields.map((field) => [field, field === 'hd_trandate' ? 'date' : 'integer'])),
    hd_type1: 'text?',
    bilctrl_doc: 'text?',
    pos_sales_only: 'flag?',
  }
}

const resourceOf = (calls: readonly ReportCall[]): Readonly<Record<string, Action<any, any>>> =>
  Object.fromEntries(calls.map(({ name, action: declared }) => [name, declared]))

/** First and last day of a week as texts; of the current week when none is named. */
export const weekDates = action({
  method: 'GET',
  path: '/api/BillHeader/Weekly/Get/Date/Period/:week/:year/:hd_type1/:bilctrl_doc',
  right: 'signedIn',
  input: { week: 'integer?', year: 'integer?', hd_type1: 'text?', bilctrl_doc: 'text?' },
  reply: type<DataReply<{ fromdate: string; todate: string }>>(),
})

/** A purchase as its listing shows it, with its key. */
export interface Purchase {
  hd_refno: string
  hd_trandate: string
  hd_amount: number
  crdt_code: string | null
  crdt_name1: string | null
  /** His name, after his code where another is called the same. */
  supplier: string
  hd_transno: number
  hd_type1: string
  hd_type2: string
}

const purchaseListing = {
  method: 'GET',
  right: {
    routes: (['Store', 'Source', 'Company'] as const).flatMap((group) =>
      periods.map((period) => beginningOf({ kind: 'Purchase', group, period })),
    ),
  },
  reply: type<SearchReply<Purchase>>(),
} as const

/** The purchases of the whole company in a month, or on a day. */
export const purchaseListings = {
  getPurchaseTransactionByMonth: action({
    ...purchaseListing,
    path: '/api/BillDetail/Purchase/Monthly/Transaction/:hd_type1/:month/:year',
    input: { hd_type1: 'text', month: 'integer', year: 'integer', ...paging },
  }),
  getPurchaseTransactionByDate: action({
    ...purchaseListing,
    path: '/api/BillDetail/Purchase/ByDate/Transaction/:hd_trandate',
    input: { hd_trandate: 'date', ...paging },
  }),
}

export const ReportSales = { ...resourceOf(salesCalls), ...purchaseListings, getSalesWeeklyByPeriod: weekDates }

export const ReportOrder = {
  ...resourceOf(orderCalls),
  ...purchaseListings,
  getSalesWeeklyByPeriod: weekDates,
  getOrderWeeklyByPeriod: { ...weekDates, path: weekDates.path.replace('BillHeader', 'OrderHeader') },
  /** Lines of an order and the amounts of its header, in one reply. */
  getOrderDetailRow: action({
    method: 'GET',
    path: '/api/OrderHeader/:inv_link_transno/:inv_link_type1/:inv_link_type2',
    right: { routes: ['/Reports/DebtorReports/DebtorAging'] },
    input: {
      inv_link_transno: 'integer',
      inv_link_type1: 'text',
      inv_link_type2: 'text',
      limit: 'count?',
      offset: 'count?',
    },
    reply: type<OrderReply>(),
  }),
  getOrderHeaderRow: sharing('GET', '/api/OrderHeader/:hd_transno/:hd_type1/:hd_type2'),
}
