import { raw, type Sql } from '../../database/sql.ts'
import { type DocumentKind, salesBill, salesOrder } from './documentKinds.ts'

/** A kind of document that a salesman writes for a debtor, and that may have to wait for an approval. */
export interface SaleKind {
  document: DocumentKind
  /** Its English name, and the client path of its entry, which its key completes. */
  title: string
  path: string
  /** Tells its headers from the others of their table. */
  isOwn: Sql
  /** Only types with this mark in `bilctrl_userdefine1` are its own, and its headers bear it in `hd_bilctrl_type`. */
  mark?: string
  /** No more than is in stock may be sold. */
  needsStock: boolean
  /** A change leaves its date as it is. */
  keepsDate: boolean
}

export const orderSale: SaleKind = {
  document: salesOrder,
  title: 'Sales Order',
  path: '/Inventory/Transaction/SalesOrder',
  isOwn: raw(`hd_doc = 'AR-ORD'`),
  needsStock: true,
  keepsDate: false,
}

export const invoiceSale: SaleKind = {
  document: salesBill,
  title: 'Tax Invoice',
  path: '/Inventory/Transaction/TaxInvoice',
  isOwn: raw(`hd_doc = 'AR-BIL' and hd_bilctrl_type = 'I'`),
  mark: 'I',
  needsStock: false,
  keepsDate: true,
}

/** The kind of a class such as "AR-ORD". */
export const saleKindOf = (doc: string): SaleKind => (doc === salesBill.doc ? invoiceSale : orderSale)
