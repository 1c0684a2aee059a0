/*
 * Declares the report calls on debtors and creditors. Three builders put the party's name into
 * both the address and the right, so the two sides stay alike, and each exported resource calls
 * them with its own party. Nothing is sent from here: the results are plain data.
 */
import { action, type } from '../action.ts'
import { codeLookUp } from '../periodreports/codeLookUps.ts'
import type { DataReply, SearchReply } from '../replies.ts'
import { type PartyName, accountingRoutes as routes } from './accountingRoutes.ts'

type Row = Record<string, unknown>

/**
 * Both are optional whichever party is asked for, so a request that names neither still fits.
 */
const either = { dbtr_no: 'integer?', crdt_no: 'integer?' } as const

const productPurchased = (party: PartyName) =>
  action({
    method: 'POST',
    path: `/api/${party}/Search/${party}ProductPurchased`,
    right: { routes: [routes[party].products] },
    input: {
      ...either,
      prdt_no: 'integer?',
      st_no: 'integer?',
      hd_refno: 'text?',
      date_from: 'date?',
      date_to: 'date?',
      prdt_category: 'integer?',
    },
    reply: type<DataReply<Row>>(),
  })

/**
 * Unlike the product search, this one requires both dates.
 */
const transactionListing = (party: PartyName) =>
  action({
    method: 'POST',
    path: `/api/${party}/Search/${party}TransactionListing`,
    right: { routes: [routes[party].transactions] },
    input: {
      ...either,
      /** 1 invoices, 2 receipts or payments, 3 debit notes, 4 credit notes, 5 all. */
      doc_type: 'integer?',
      APAR_REFNO1: 'text?',
      date_from: 'date',
      date_to: 'date',
      limit: 'integer?',
      offset: 'integer?',
    },
    reply: type<SearchReply>(),
  })

/**
 * Without input or isOpen, whatever fields a caller sends are dropped before the handler runs.
 */
const agingListing = (party: PartyName) =>
  action({
    method: 'POST',
    path: `/api/${party}/Search/${party}AgingListing`,
    right: { routes: [routes[party].agingList] },
    reply: type<DataReply<Row>>(),
  })

/** Its look-up by code is declared with those of the other reports. */
export const ReportDebtor = {
  searchDebtorProductPurchased: productPurchased('Debtor'),
  searchDebtorTransactionListing: transactionListing('Debtor'),
  searchDebtorAgingListing: agingListing('Debtor'),
}

/**
 * Object.values hands getRow all six creditor routes, and holding one is enough; a route added to
 * routes.Creditor widens this right too.
 */
export const ReportCreditor = {
  getRow: codeLookUp('Creditor', 'crdt_code', { routes: Object.values(routes.Creditor) }),
  searchCreditorProductPurchased: productPurchased('Creditor'),
  searchCreditorTransactionListing: transactionListing('Creditor'),
  searchCreditorAgingListing: agingListing('Creditor'),
  getCreditorByCrdtNo: action({
    method: 'GET',
    path: '/api/Creditor/Search/no/:crdt_no',
    right: { routes: [routes.Creditor.aging] },
    input: { crdt_no: 'integer' },
    reply: type<DataReply<Row>>(),
  }),
}
