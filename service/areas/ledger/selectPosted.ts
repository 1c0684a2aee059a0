import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'

/**
 * What a party's posting says of the accounts, the term and the salesman that held when it was made. Its document keeps
 * them when it is saved again.
 */
export interface Posted {
  party: number
  /** What it raises the party's balance by. */
  owed: number
  accountingDate: string
  date: string
  received: string | null
  /** The party's own account, and that on the other side. */
  control: number
  other: number
  term: number | null
  salesman: number | null
  /** From its date until it is due. */
  days: number
}

/** The posting of a number as one value; null when there is none. */
export const selectPosted = (ledger: PartyLedger, posting: Sql): Sql => sql`(
  select json_build_object('party', apar_dbcr_no, 'owed', apar_amount, 'accountingDate', apar_sysdate,
    'date', apar_transdate, 'received', apar_received, 'control', own.lg_acno, 'other', other.lg_acno,
    'term', apar_term, 'salesman', apar_salesman, 'days', apar_duedate - apar_transdate)
  from ${partyLedgers[ledger].items}
  join ledger_detail own on own.lg_transno = "APAR_TRANSNO" and own.lg_transeqno = 1
  join ledger_detail other on other.lg_transno = "APAR_TRANSNO" and other.lg_transeqno = 2
  where "APAR_TRANSNO" = ${posting})`
