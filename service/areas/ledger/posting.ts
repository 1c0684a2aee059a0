import type { PartyLedger } from './partyLedgers.ts'

/** All that one document does to the books. Amounts are whole cents. */
export interface Posting {
  /** "GL" cash book, "AR" debtors, "AP" creditors. */
  ledger: 'GL' | PartyLedger
  /** "INV" for every bill but the till's, "POS"; else the type of the journal or the cash book. */
  type: string
  date: string
  accountingDate: string
  amount: number
  reference: string
  reference2?: string | null
  description?: string | null
  userNo: number
  /** On the cash book's entries: the creditor noted, and the tax code. */
  creditor?: number | null
  taxGroup?: number | null
  bill?: BillKey
  /** They add up to 0. The first carries the whole amount and makes the item; the second carries the net. */
  lines: readonly PostingLine[]
  item?: Item
  moves?: readonly Move[]
  /** The posting that this one takes the place of. */
  replaces?: number | null
}

export interface BillKey {
  hd_transno: number
  hd_type1: string
  hd_type2: string
}

export interface PostingLine {
  account: number
  /** A debit is positive. */
  amount: number
  /** On a bill's line: the tax groups that had this account, with commas. */
  taxGroups?: string | null
}

/** What a posting adds to a party's account. */
export interface Item {
  party: number
  /** Positive raises what is owed. */
  amount: number
  term: number | null
  salesman: number | null
  /** Day on which it is due; that of its term when absent. */
  due?: string | null
  reason?: number | null
  /** Day on which a post-dated cheque was handed in. */
  received?: string | null
  /** A debtor's items that it knocks off, each with what it takes of it; a credit is negative. */
  settles?: readonly Settled[]
}

export interface Settled {
  item: number
  amount: number
}

export interface Move {
  store: number
  product: number
  /** Base units, positive into the store. */
  quantity: number
}
