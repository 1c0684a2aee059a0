import { showDay } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import type { Party } from '../ledger/partyPosting.ts'
import { captionOf } from './shownTexts.ts'

/** A stored receipt or journal, and whose it is. */
export interface Owned {
  reference: string
  date: string
  amount: number
  party: number
  /** His code and name. */
  owner: string
}

export const selectOwner = (ledger: PartyLedger, party: Sql): Sql =>
  sql`(select ${captionOf(ledger)} from ${partyLedgers[ledger].parties} where ${partyLedgers[ledger].column('no')} = ${party})`

/**
 * Asks before a stored document goes to another party. Its form stays open once it is saved again, or couldn't be
 * printed: whoever types the next customer's money over it would lose this one's, and see nothing but "Record saved.".
 */
export function demandSameParty(call: Call, stored: Owned, { no }: Party, amount: number): void {
  const { reference, date, owner } = stored
  if (amount && stored.amount && stored.party !== no)
    demandYes(call, 'isCorrection', belongs, { reference, date: showDay(date), owner })
}

const belongs = '{{reference}} of {{date}} belongs to {{owner}}. Is this a correction of it, and nothing new?'
