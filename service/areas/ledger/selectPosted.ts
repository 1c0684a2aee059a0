import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { Move, PostingLine } from './posting.ts'

/**
 * What a party's posting says of the accounts, the term and the salesman that held when it was made. Its document keeps
 * them when it is saved again.
 */
export interface Posted {
  no: number
  /** It is in the books; otherwise it was taken back. */
  isActive: boolean
  party: number
  /** What it raises the party's balance by. */
  owed: number
  reference: string
  reference2: string | null
  accountingDate: string
  date: string
  received: string | null
  /** The party's own account stands first, then that on the other side. */
  lines: PostingLine[]
  moves: Move[]
  term: number | null
  salesman: number | null
  /** From its date until it is due. */
  days: number
}

/** The posting of a number as one value, cancelled or not; null when there is none. */
export const selectPosted = (ledger: PartyLedger, posting: Sql): Sql => sql`(
  select json_build_object('no', "APAR_TRANSNO", 'isActive', apar_active = 1, 'party', apar_dbcr_no, 'owed', apar_amount,
    'reference', apar_refno1, 'reference2', apar_refno2, 'accountingDate', apar_sysdate, 'date', apar_transdate,
    'received', apar_received, 'term', apar_term, 'salesman', apar_salesman, 'days', apar_duedate - apar_transdate, 'lines', (
      select json_agg(json_build_object('account', lg_acno, 'amount', lg_debit - lg_credit,
        'taxGroups', lg_userdefine8) order by lg_transeqno)
      from ledger_detail where lg_transno = "APAR_TRANSNO"), 'moves', (
      select coalesce(json_agg(json_build_object('store', move_store_no, 'product', move_product_no,
        'quantity', move_qty) order by move_no), '[]')
      from merc_movement where move_posting = "APAR_TRANSNO"))
  from ${partyLedgers[ledger].items} where "APAR_TRANSNO" = ${posting})`
