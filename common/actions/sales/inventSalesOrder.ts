import type { LineTax, PricedProduct } from '../../rules/makeLine.ts'
import type { StoredLine } from '../../rules/storedLines.ts'
import { accountingRoutes } from '../accounting/accountingRoutes.ts'
import { action, notOffered, type } from '../action.ts'
import type { DataReply, Noticed } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

/** Head of a stored sales document. Names and addresses are its own copies. */
export interface DocumentHeader {
  hd_doc: string
  hd_transno: number
  hd_type1: string
  hd_type2: string
  hd_refno: string
  hd_trandate: string
  hd_customer: number
  hd_yourno: string | null
  hd_remark: string | null
  /** Reason of an order. */
  hd_userdefine3: string | null
  hd_idocstat_code: string
  /** 1 counts, 0 waits for an approval, 9 is cancelled. */
  hd_active: number
  hd_salesman: number | null
  hd_store: number | null
  hd_source: number | null
  hd_delto: number | null
  hd_area: number | null
  hd_name1: string | null
  hd_name2: string | null
  hd_add1: string | null
  hd_add2: string | null
  hd_add3: string | null
  hd_add4: string | null
  hd_o_tel: string | null
  hd_o_fax: string | null
  hd_attention: string | null
  hd_gross: number
  hd_percent: number
  hd_discount: number
  hd_vat_percent: number | null
  hd_vat_amt: number
  hd_percent_tax: number
  hd_tax: number
  hd_round: number
  hd_amount: number
  /** Of an order: nothing is left to deliver. */
  hd_order_done?: number
  /** Of an order: what is left to deliver is worth this. */
  hd_undelivered?: number
  /** Of an invoice that is opened: the receipt that holds it. Until that releases it, nothing of it can be changed. */
  knockedOffBy?: string | null
  /** Of one that is opened: its own payment term, whatever its debtor has today. */
  Term?: DocumentDebtor['Term']
  /** Sent back with a change, so that nobody overwrites what somebody else has changed meanwhile. */
  hd_match_id: string | null
  hd_sys_add_date: string
}

/** A debtor with what documents copy of him. */
export interface DocumentDebtor {
  dbtr_no: number
  dbtr_code: string
  dbtr_name1: string
  dbtr_name2: string | null
  dbtr_term: number | null
  dbtr_area_no: number | null
  dbtr_address1: string | null
  dbtr_address2: string | null
  dbtr_address3: string | null
  dbtr_address4: string | null
  dbtr_off_tel: string | null
  dbtr_fax: string | null
  dbtr_email: string | null
  dbtr_attention: string | null
  dbtr_currency: number | null
  dbtr_acno: number | null
  dbtr_vat_group: number | null
  dbtr_to_address: number | null
  dbtr_salesman_no: number | null
  dbtr_source: number | null
  dbtr_job: number | null
  dbtr_task: number | null
  dbtr_price_category: number | null
  TaxGroup: LineTax | null
  Currency: { crcy_rate: number } | null
  Term: { term_code: string; term_name1: string } | null
}

export interface DocumentType {
  bilctrl_name: string
  bilctrl_desc: string
  bilctrl_type: string
  bilctrl_source: number | null
  /** 1 keeps prices from being changed. */
  bilctrl_price_change: number
  /** 1 gives the second name of a product no line. */
  bilctrl_inv_ignorename2: number
}

/** Answer of a check. `status` 1 means that it failed; `Error` says why. */
export interface CheckReply {
  body: { status: number; Error?: string; workflow_active?: string }
}

const order = '/Inventory/Transaction/SalesOrder'
const invoice = '/Inventory/Transaction/TaxInvoice'
const till = '/MobilePOS/MobilePosEntry'
const readers = [order, `${order}Listing`, `${order}BackorderList`]
const { claimMemo, creditNote, receipt, receipts, Debtor } = accountingRoutes
const entries = { routes: [order, invoice, till] }
const documents = [...readers, invoice, `${invoice}Listing`]
const screens = { routes: [...documents, till] }

/** Screens that need any debtor. A till only reads the one to whom its store sells. */
export const debtorReaders = [order, invoice, claimMemo, receipt, receipts, Debtor.aging]

/** What a screen may say of a document. Number, status, taxes and totals are the service's to find. */
export const sentHeader = {
  hd_type2: 'text',
  hd_customer: 'integer',
  hd_trandate: 'date',
  hd_yourno: 'text?',
  hd_remark: 'text?',
  hd_userdefine3: 'text?',
  hd_salesman: 'integer?',
  hd_delto: 'integer?',
  hd_area: 'integer?',
  hd_name1: 'text?',
  hd_name2: 'text?',
  hd_add1: 'text?',
  hd_add2: 'text?',
  hd_add3: 'text?',
  hd_add4: 'text?',
  hd_o_tel: 'text?',
  hd_o_fax: 'text?',
  hd_attention: 'text?',
  bill_discount_by_percent: 'number?',
  /** The total that the screen shows. A save that comes to another one is refused; without it none is. */
  bill_amt: 'number?',
} as const

/** A change names the document, and the form of it that its user has seen. */
export const changedHeader = { ...sentHeader, hd_transno: 'integer', hd_type1: 'text', hd_match_id: 'text?' } as const

export const sentLine = {
  dt_prdcode: 'integer',
  dt_desc: 'text?',
  dt_unit: 'text?',
  dt_qty: 'number',
  dt_price: 'number?',
  dt_price_net: 'number?',
  dt_percent: 'number?',
  foc: 'flag?',
  promotion: 'flag?',
  /** The line's amount after its discount. Without it the line is worth quantity times price less that discount. */
  promotion_price: 'number?',
  dt_repk_format: 'text?',
  dt_repk_text: 'text?',
  dt_userdefine1: 'text?',
  dt_match_id: 'text?',
} as const

/** What the calls that save a document on the screen of this route, and so in these tables, have in common. */
export const savedOn = (route: string, writes: readonly string[]) =>
  ({
    method: 'PUT',
    writes,
    right: { routes: [route], write: true },
    list: true,
    reply: type<[DocumentHeader & Noticed, StoredLine[]]>(),
  }) as const
const documentKey = { dt_transno: 'integer', dt_type1: 'text', dt_type2: 'text' } as const

/** The call that reads the header of one of these documents. */
export const readHeaderAt = (path: string, routes: readonly string[]) =>
  action({
    method: 'GET',
    path: `${path}/:hd_transno/:hd_type1/:hd_type2/:hd_customer`,
    right: { routes },
    input: { hd_transno: 'text', hd_type1: 'text', hd_type2: 'text', hd_customer: 'text' },
    reply: type<DocumentHeader>(),
  })

/** The call for its lines with every product in them, priced for its debtor, so that a long one opens with one call. */
export const readLinesAt = (path: string, routes: readonly string[]) =>
  action({
    method: 'GET',
    path: `${path}/:dt_transno/:dt_type1/:dt_type2`,
    right: { routes },
    input: documentKey,
    reply: type<{ data: StoredLine[]; products: PricedProduct[] }>(),
  })

/**
 * Sales orders, with the look-ups and checks that all sales documents share. Saving also keeps the audit log and asks
 * for approvals.
 */
export const InventSalesOrder = {
  create: action({
    ...savedOn(order, ['OrderHeader', 'OrderDetail']),
    path: '/api/OrderHeader/SalesOrder/Create',
    input: { ordHeader: sentHeader, ordDetail: [sentLine] },
  }),
  update: action({
    ...savedOn(order, ['OrderHeader', 'OrderDetail']),
    path: '/api/OrderHeader/SalesOrder/Update',
    input: { ordHeader: changedHeader, ordDetail: [sentLine] },
  }),
  getOrderHeader: readHeaderAt('/api/OrderHeader', readers),
  getOrderDetail: readLinesAt('/api/OrderDetailInfo', readers),
  /** Saving keeps the log itself. */
  generateAuditLog: notOffered('PUT', '/api/AuditLog/create'),
  /** `sback` differs from `sqty` once part of the order was taken over. */
  checkPartialImport: action({
    method: 'GET',
    path: '/api/CheckPartialImport/:dt_type1/:dt_type2/:dt_transno',
    right: { routes: readers },
    input: documentKey,
    reply: type<DataReply<{ sqty: number; sback: number }>>(),
  }),
  /**
   * `prdt_no` may also be a barcode or a code. One that was `scanned` is taken for a number only where no product has
   * it. The prices are those of `bill_date`, else of today.
   */
  getProduct: action({
    method: 'GET',
    path: '/api/Product/WithTaxGroup/:prdt_no/:dbtr_no',
    right: { routes: [...entries.routes, claimMemo] },
    input: { prdt_no: 'text', dbtr_no: 'integer', index: 'integer?', bill_date: 'date?', scanned: 'flag?' },
    reply: type<PricedProduct>(),
  }),
  getProductWithoutDebtor: action({
    method: 'GET',
    path: '/api/Product/WithTaxGroup/:prdt_no',
    right: { routes: [...entries.routes, claimMemo] },
    input: { prdt_no: 'text', index: 'integer?' },
    reply: type<PricedProduct>(),
  }),
  /** What is no longer sold has `prdt_active` 0: it can only come back. With `scanned` the text is a barcode or a code, though it may look like a number. */
  getPOSProduct: action({
    method: 'GET',
    path: '/api/POSProduct/WithTaxGroup/:prdt_no/:dbtr_no',
    right: entries,
    input: { prdt_no: 'text', dbtr_no: 'integer', scanned: 'flag?' },
    reply: type<PricedProduct>(),
  }),
  getProductByBarcode: notOffered('GET', '/api/Product/searchBarcode/:prdt_barcode'),
  getDebtor: action({
    method: 'GET',
    path: '/api/Debtor/WithTaxGroup/:dbtr_no',
    right: { routes: [...debtorReaders, till] },
    input: { dbtr_no: 'integer' },
    reply: type<DocumentDebtor>(),
  }),
  /** Active debtors, unless `where` asks for others by `dbtr_acc_active`. */
  getSelectOptions: action({
    method: 'GET',
    path: '/api/InventorySelectOptions/Debtor',
    right: { routes: [...documents, claimMemo, creditNote, receipt, Debtor.journal] },
    input: { ...selectRequest, dbtr_code: 'text?' },
    reply: type<DataReply<{ dbtr_no: number; dbtr_code: string; dbtr_name1: string }>>(),
  }),
  /** The same of products and `prdt_active`. `prdt_no` is the typed text: part of a code, a name or a barcode. */
  getProductOptions: action({
    method: 'GET',
    path: '/api/InventorySelectProductOptions/Product',
    right: { routes: [...screens.routes, claimMemo] },
    input: { ...selectRequest, prdt_no: 'text?' },
    reply: type<DataReply<{ prdt_no: number; prdt_code: string; prdt_name1: string }>>(),
  }),
  getBillCtrlDocList: action({
    method: 'GET',
    path: '/api/BillControl/getBillCtrlDocumentList',
    right: screens,
    input: { ...selectRequest, bilctrl_desc: 'text?' },
    reply: type<DataReply<DocumentType>>(),
  }),
  /** Number given last in a series. Documents get theirs while they are saved. */
  getCurrentRunningNo: action({
    method: 'GET',
    path: '/api/BillControl/:bilctrl_doc/:bilctrl_name/:bilctrl_type',
    right: entries,
    input: { bilctrl_doc: 'text', bilctrl_name: 'text', bilctrl_type: 'text' },
    reply: type<{ bilctrl_cur_no: number; bilctrl_digit: number; bilctrl_userdefine1: string | null }>(),
  }),
  /** The state in which documents of a type begin. */
  getDocStatusCode: action({
    method: 'GET',
    path: '/api/InventoryDocumentStatus/:idocstat_type1/:idocstat_type2',
    right: entries,
    input: { idocstat_type1: 'text', idocstat_type2: 'text' },
    reply: type<{ idocstat_id: number; idocstat_code: string }>(),
  }),
  /**
   * `bil_type` is the class, `doc_type` the document type, and `sold` what an invoice charges for, in base units by
   * product. Which orders it delivers depends on its reference, `hd_yourno`, on its address, `hd_delto`, and on the
   * `prices` of a base unit.
   */
  checkCreditLimit: action({
    method: 'GET',
    path: '/api/checkCreditLimit/:rate/:debtor_no/:bil_date/:bill_amt/:bil_type/:doc_type/:transno/:idocstat_code',
    right: entries,
    input: {
      rate: 'number',
      debtor_no: 'integer',
      bil_date: 'date',
      bill_amt: 'number',
      bil_type: 'text',
      doc_type: 'text',
      transno: 'integer',
      idocstat_code: 'text?',
      sold: 'record?',
      prices: 'record?',
      hd_delto: 'integer?',
      hd_yourno: 'text?',
    },
    reply: type<CheckReply>(),
  }),
  /**
   * Here `doc_type` is the class and `bil_type` the document type. `prdt_price` is the price before any discount,
   * `repk_no` 0 for the base unit.
   */
  checkPrdtMinPrice: action({
    method: 'GET',
    path: '/api/checkPrdtMinPrice/:prdt_no/:doc_type/:bil_type/:prdt_price/:debtor_no/:bill_date/:repk_no',
    right: entries,
    input: {
      prdt_no: 'integer',
      doc_type: 'text',
      bil_type: 'text',
      prdt_price: 'number',
      debtor_no: 'integer',
      bill_date: 'date',
      repk_no: 'integer?',
    },
    reply: type<{ body: { over_price_status: number; Error?: string } }>(),
  }),
}
