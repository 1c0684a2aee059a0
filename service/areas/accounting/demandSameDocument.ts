import { showDay } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import { captionOf } from './shownTexts.ts'

/** What a receipt, a journal or an entry of the cash book is about. */
interface Matter {
  /** An expense has none. */
  party?: number
  amount: number
  /** Its date, or that of its cheque. */
  day: string
  /** The number on its paper: the supplier's, or that of the cheque. */
  number?: string | null
}

/** One that is stored. */
export interface Owned extends Matter {
  reference: string
  /** Code and name of its party, or the name of the account that pays. */
  owner: string
}

export const selectOwner = (ledger: PartyLedger, party: Sql): Sql =>
  sql`(select ${captionOf(ledger)} from ${partyLedgers[ledger].parties} where ${partyLedgers[ledger].column('no')} = ${party})`

/**
 * Asks before a stored document goes to another party or to a later day, or gets another number and another amount at
 * once. Its form stays open once it is saved again: whoever types the next bill or cheque over it would lose this one,
 * and see nothing but "Record saved.". So would whoever makes this month's rent or interest of the last one.
 */
export function demandSameDocument(call: Call, stored: Owned, typed: Matter): void {
  const { reference, owner, amount, day } = stored
  const isOtherPaper = typed.amount !== amount && (typed.number || null) !== (stored.number || null)
  if (typed.amount && amount && (typed.party !== stored.party || typed.day > day || isOtherPaper))
    demandYes(call, 'isCorrection', isStored, { reference, former: `${owner}, ${amount.toFixed(2)}, ${showDay(day)}` })
}

const isStored = '{{reference}} is stored already: {{former}}. Is this a correction of it, and nothing new?'
