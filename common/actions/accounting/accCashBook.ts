import type { ReferenceCounter } from '../../rules/generateCashBookRefNo.ts'
import { action, type Shape, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'
import { type PartyName, accountingRoutes as routes } from './accountingRoutes.ts'

type Row = Record<string, unknown>

export interface StoredReceipt {
  ra_no: number
  ra_type: number
  ra_status: number
  ra_dbcr_no: number
  ra_receipt_date: string
  ra_receipt_amount: number
  ra_cheque_date: string | null
  ra_cheque_refno2: string | null
  ra_description: string | null
  ra_reason: string | null
  ra_picture: string | null
  ra_reserve: string | null
  ra_reserve_reference: string | null
  ra_post_ref: string | null
  ra_user: number | null
  /** Of who keyed it: accounts staff may not look users up. */
  user_login_name: string | null
  ra_sys_last_mod_date: string | null
}

/** A row of the middle ledger: a journal, or an entry of the cash book. */
export interface KeyedHeader {
  hd_transno: number
  hd_type1: string
  hd_type2: string
  hd_transdate: string
  hd_amount: number
  hd_refno1: string | null
  hd_refno2: string | null
  hd_desc1: string | null
  hd_vat_dbcr: number | null
  hd_active: number
  hd_sys_last_mod_date: string | null
  /** Comes only with a document that is asked for by its number. */
  hd_picture?: string | null
}

export interface CashEntry extends KeyedHeader {
  /** A completed entry has one. */
  hd_posting: number | null
  hd_bank_acc: number
  hd_expenses_acc: number | null
  hd_tax_group: number | null
  /** The tax that the amount holds. */
  hd_vat_amt: number
}

export interface StoredJournal extends KeyedHeader {
  /** English name of its type. */
  hd_document: string
  hd_has_sst: number
}

const accounts = (kind: string, ...shownBy: string[]) =>
  action({
    method: 'GET',
    path: `/api/Account/${kind}AccCode/`,
    right: { routes: [routes.cashBook, ...shownBy] },
    input: { ...selectRequest, acct_name1: 'text?' },
    reply: type<DataReply<{ acct_no: number; acct_code: string; acct_name1: string }>>(),
  })

const save = <const Input extends Shape, Stored = Row>(
  path: string,
  entries: string[],
  input: Input,
  reply?: Stored[],
) => {
  // The address begins with the table.
  const writes = [path.split('/')[2]!]
  return action({ method: 'PUT', path, writes, list: true, right: { routes: entries, write: true }, input, reply })
}

/**
 * Amounts travel as they were typed. A change sends back when its document was saved last, so that nobody overwrites
 * what somebody else has changed meanwhile.
 */
const header = {
  hd_sys_last_mod_date: 'text?',
  hd_type2: 'text',
  hd_transdate: 'date',
  hd_amount: 'text',
  hd_refno1: 'text?',
  hd_refno2: 'text?',
  hd_desc1: 'text?',
  hd_vat_dbcr: 'integer?',
} as const

const midLgHeader = {
  ...header,
  hd_tax_group: 'integer?',
  hd_bank_acc: 'integer',
  hd_expenses_acc: 'integer?',
  hd_picture: 'exact?',
} as const

const journal = {
  ...header,
  hd_type1: 'text',
  hd_vat_dbcr: 'integer',
  hd_has_sst: 'flag?',
  hd_picture: 'exact?',
  /** The reference is one that the screen took from the counter. */
  isCustomRefNo1: 'flag?',
} as const

const receipt = {
  ra_type: 'integer',
  ra_cheque_refno2: 'text?',
  ra_receipt_date: 'date',
  ra_cheque_date: 'date?',
  ra_dbcr_no: 'integer',
  ra_receipt_amount: 'text',
  ra_description: 'text?',
  ra_reason: 'text?',
  ra_picture: 'exact?',
  /** Alone says what is settled. */
  ra_reserve: 'text?',
} as const

const saveJournal = (party: PartyName) =>
  save(`/api/MiddleLedgerHeader/${party}Journal/New`, [routes[party].journal], journal)

const updateJournal = (party: PartyName) =>
  save(`/api/MiddleLedgerHeader/${party}Journal/Update`, [routes[party].journal], { hd_transno: 'integer', ...journal })

const searchJournal = (party: PartyName) =>
  action({
    method: 'GET',
    path: `/api/${party}JournalListing/`,
    right: { routes: [routes[party].journal, routes[party].journals] },
    input: {
      hd_transno: 'integer?',
      hd_type1: 'text?',
      hd_type2: 'text?',
      hd_vat_dbcr: 'integer?',
      hd_transdate: 'date?',
      hd_refno1: 'text?',
      hd_refno2: 'text?',
      hd_desc1: 'text?',
    },
    reply: type<DataReply<StoredJournal>>(),
  })

const searchClaims = (path: string, listing: string) =>
  action({
    method: 'GET',
    path,
    right: { routes: [listing] },
    input: { dbtr_no: 'integer?', date: 'date?', reference: 'text?' },
    reply: type<DataReply<Row>>(),
  })

const numbered = { routes: [routes.cashBook, routes.Debtor.journal, routes.Creditor.journal] }

/** What accounts staff key: cash book, journals, claims and receipts. Every save posts. */
export const AccCashBook = {
  getBankAccCode: accounts('Bank', routes.receipt),
  getCashAccCode: accounts('Cash', routes.receipt),
  getExpensesAccCode: accounts('Expenses'),
  create: save('/api/LedgerHeader/CashBook/Create', [routes.cashBook], {
    lgHeader: { ...header, hd_tax_group: 'integer' },
    cashbookDetail: { middleTransno: 'integer?', bankcashAcc: 'integer', expensesAcc: 'integer' },
    notesValues: 'record?',
  }),
  createMiddle: save('/api/MiddleLedgerHeader/CashBook/Create', [routes.cashBook], { midLgHeader }),
  updateMiddle: save('/api/MiddleLedgerHeader/CashBook/Update', [routes.cashBook], {
    midLgHeader,
    cashbookDetail: { middleTransno: 'integer' },
  }),
  /** Stands at the address of the table's own search, and answers that too. */
  getMiddleLedgerHeader: action({
    method: 'POST',
    path: '/api/MiddleLedgerHeader/',
    right: { routes: [routes.cashBook, routes.incomplete] },
    input: { hd_transno: 'integer?' },
    isOpen: true,
    reply: type<SearchReply<CashEntry>>(),
  }),
  getRefnoBatch: action({
    method: 'GET',
    path: '/api/RefnoBatchControl/Refno/:refctrl_class/:refctrl_code/:refctrl_type1/:refctrl_type2',
    right: numbered,
    input: { refctrl_class: 'text', refctrl_code: 'text', refctrl_type1: 'text', refctrl_type2: 'text' },
    reply: type<{ data: Row }>(),
  }),
  getRefno: action({
    method: 'GET',
    path: '/api//RefNoStat/Refno/:sref_type1/:sref_type2',
    right: numbered,
    input: { sref_type1: 'text', sref_type2: 'text' },
    reply: type<{ data: ReferenceCounter }>(),
  }),
  saveReceiptAcknowledge: save('/api/MiddleReceiptAck/Create/New', [routes.receipt], receipt, type<StoredReceipt[]>()),
  /** Stands at the address of the table's own search, and answers that too. */
  getMiddleReceiptAck: action({
    method: 'POST',
    path: '/api/MiddleReceiptAck/',
    right: { routes: [routes.receipt, routes.receipts] },
    input: { ra_no: 'integer?' },
    isOpen: true,
    reply: type<SearchReply<StoredReceipt>>(),
  }),
  updateReceiptAcknowledge: save(
    '/api/MiddleReceiptAck/Update',
    [routes.receipt],
    { ra_no: 'integer', ra_sys_last_mod_date: 'text?', ...receipt },
    type<StoredReceipt[]>(),
  ),
  searchClaimMemo: searchClaims('/api/ClaimMemoListing/', routes.claimMemos),
  searchDirectRefund: searchClaims('/api/DirectRefundListing/', routes.creditNotes),
  /**
   * What a debtor's return of so many pieces is credited with, and one piece of each invoice that has sold them; without a
   * debtor, at the product's list price. What no invoice has sold him goes by the price of the day.
   */
  getReturnTerms: action({
    method: 'GET',
    path: '/api/MiddleClaimMemo/ReturnTerms/:cm_product_no',
    right: { routes: [routes.claimMemo] },
    input: { cm_product_no: 'integer', cm_debtor: 'integer?', cm_qty: 'text?' },
    reply: type<{ unit: string; prices: readonly number[]; amount: number; isSold: boolean }>(),
  }),
  saveClaimMemo: save('/api/MiddleClaimMemo/Create/New', [routes.claimMemo, routes.creditNote], {
    cm_type: 'text',
    cm_debtor: 'integer',
    cm_qty: 'text?',
    cm_product_no: 'integer?',
    cm_amount: 'text?',
    cm_reason: 'integer',
    cm_remark: 'text',
    cm_picture: 'exact?',
  }),
  saveDebtorJournal: saveJournal('Debtor'),
  searchDebtorJournal: searchJournal('Debtor'),
  updateDebtorJournal: updateJournal('Debtor'),
  saveCreditorJournal: saveJournal('Creditor'),
  searchCreditorJournal: searchJournal('Creditor'),
  updateCreditorJournal: updateJournal('Creditor'),
}
