import type { ActionInput } from '../../../common/actions/action.ts'
import { type DocumentHeader, InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { type Delivering, InventTaxInvoice } from '../../../common/actions/sales/inventTaxInvoice.ts'
import type { PricedProduct } from '../../../common/rules/makeLine.ts'
import type { SentLine, StoredLine } from '../../../common/rules/storedLines.ts'
import { askOver } from '../../core/askBetween.ts'
import type { RequestId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { type ReceiptStyle, salesOrderReceipt, taxInvoiceReceipt } from './receipts/receiptStyles.ts'

export type SentHeader = ActionInput<typeof InventSalesOrder.create>['ordHeader']
/** What a save answers. */
export type Saved = readonly [DocumentHeader & Delivering, readonly StoredLine[]]
export type DocumentKey = Pick<DocumentHeader, 'hd_transno' | 'hd_type1' | 'hd_type2' | 'hd_customer'>

/** What tells one kind of sales document from another. All of them share their screens. */
export interface EntryKind {
  /** Begins the names of its screens, pages and files. */
  name: string
  title: string
  /** Route of a new one. A stored one is found beneath it by its key, the list at the same path with "Listing". */
  path: string
  /** Class, as `hd_doc` has it. */
  doc: string
  /** Entity of the headers. */
  entity: string
  /** Resource that offers the document types, and which of them. */
  model: string
  types: Record<string, unknown>
  /** Fields of the groups "DEBTOR" and "GENERAL", in their order. Without a field for it, the date is that of the first save. */
  debtorFields: readonly DocumentField[]
  generalFields: readonly DocumentField[]
  /** The document type can't be chosen. */
  isTypeLocked: (state: { isStored: boolean; hasRepacking: boolean }) => boolean
  /** The one type that says for all documents whether prices may be changed; without it each type says so itself. */
  priceType?: string
  /** Heading of the lines' amounts. */
  amountTitle: string
  /** Lines show what is in stock, and more than that can't be saved. */
  hasStock: boolean
  /** Stored lines show how much of them is delivered. */
  hasDeliveries: boolean
  /** Products cost what the debtor paid last. */
  hasLastPrices: boolean
  /** Lines take a remark. */
  hasRemarks: boolean
  /** A new one begins with what the cart holds. */
  hasCart: boolean
  /** A changed one that is saved as a PDF is shown again, in place of a new one. */
  staysAfterPdf: boolean
  /** Number of the setting that sorts stored lines by their sort key. */
  sortSetting: number
  receipt: ReceiptStyle
  readHeader: (key: DocumentKey) => Promise<DocumentHeader>
  readLines: (key: DocumentKey) => Promise<{ data: StoredLine[]; products: PricedProduct[] }>
  /** True once invoices have delivered a part. */
  isTakenOver: (key: DocumentKey) => Promise<boolean>
  create: (header: SentHeader, lines: SentLine[], id: RequestId) => Promise<Saved>
  update: (
    header: SentHeader & Pick<DocumentHeader, 'hd_transno' | 'hd_type1' | 'hd_match_id'>,
    lines: SentLine[],
    id: RequestId,
  ) => Promise<Saved>
}

export type DocumentField =
  | 'hd_trandate'
  | 'hd_type2'
  | 'hd_customer'
  | 'address'
  | 'email'
  | 'phone'
  | 'delivery'
  | 'term'
  | 'hd_yourno'
  | 'hd_salesman'
  | 'hd_remark'
  | 'hd_userdefine3'

const orders = resource(InventSalesOrder)
const invoices = resource(InventTaxInvoice)
const headerKey = ({ hd_transno, hd_type1, hd_type2, hd_customer }: DocumentKey) => ({
  hd_transno: String(hd_transno),
  hd_type1,
  hd_type2,
  hd_customer: String(hd_customer),
})
const lineKey = ({ hd_transno, hd_type1, hd_type2 }: DocumentKey) => ({
  dt_transno: hd_transno,
  dt_type1: hd_type1,
  dt_type2: hd_type2,
})

const salesOrder: EntryKind = {
  name: 'SalesOrder',
  title: 'Sales Order',
  path: '/Inventory/Transaction/SalesOrder',
  doc: 'AR-ORD',
  entity: 'OrderHeader',
  model: 'InventSalesOrder',
  types: { bilctrl_doc: 'AR-ORD' },
  debtorFields: ['hd_trandate', 'hd_type2', 'hd_customer', 'address', 'email', 'phone', 'delivery', 'term'],
  generalFields: ['hd_yourno', 'hd_salesman', 'hd_remark', 'hd_userdefine3'],
  isTypeLocked: ({ isStored, hasRepacking }) => isStored || hasRepacking,
  amountTitle: 'Amount',
  hasStock: true,
  hasDeliveries: true,
  hasLastPrices: true,
  hasRemarks: true,
  hasCart: true,
  staysAfterPdf: false,
  sortSetting: 20004,
  receipt: salesOrderReceipt,
  readHeader: (key) => orders.getOrderHeader(headerKey(key)),
  readLines: (key) => orders.getOrderDetail(lineKey(key)),
  async isTakenOver(key) {
    const [sums] = (await orders.checkPartialImport(lineKey(key))).data
    return sums !== undefined && sums.sback !== sums.sqty
  },
  create: (ordHeader, ordDetail, id) => askOver({ ordHeader, ordDetail }, (order) => orders.create(order, id)),
  update: (ordHeader, ordDetail, id) => askOver({ ordHeader, ordDetail }, (order) => orders.update(order, id)),
}

const taxInvoice: EntryKind = {
  name: 'TaxInvoice',
  title: 'Tax Invoice',
  path: '/Inventory/Transaction/TaxInvoice',
  doc: 'AR-BIL',
  entity: 'BillHeader',
  model: 'InventTaxInvoice',
  types: { bilctrl_doc: 'AR-BIL', bilctrl_userdefine1: 'I' },
  debtorFields: ['hd_type2', 'hd_customer', 'address', 'email', 'phone', 'delivery'],
  generalFields: ['hd_yourno', 'hd_salesman'],
  isTypeLocked: ({ isStored }) => isStored,
  priceType: 'INV',
  amountTitle: 'Price',
  hasStock: false,
  hasDeliveries: false,
  hasLastPrices: false,
  hasRemarks: false,
  hasCart: false,
  staysAfterPdf: true,
  sortSetting: 20005,
  receipt: taxInvoiceReceipt,
  readHeader: (key) => invoices.getBillHeader(headerKey(key)),
  readLines: (key) => invoices.getBillDetail(lineKey(key)),
  isTakenOver: async () => false,
  create: (billHeader, billDetail, id) =>
    askOver({ billHeader, billDetail }, (invoice) => invoices.create(invoice, id)),
  update: (billHeader, billDetail, id) =>
    askOver({ billHeader, billDetail }, (invoice) => invoices.update(invoice, id)),
}

/** Every kind of document that is entered by a debtor and lines, by its name. */
export const entryKinds: Readonly<Record<string, EntryKind>> = { SalesOrder: salesOrder, TaxInvoice: taxInvoice }
