import type { Row } from '../../core/call.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { partyBalanceToday } from './balancesToday.ts'
import { gatherBalances } from './gatherBalances.ts'
import { lockBooks } from './lockBooks.ts'
import type { PartyLedger } from './partyLedgers.ts'

/** A debtor or creditor who gets another account takes his balance along. */
export function partyRule(ledger: PartyLedger): SavingRule {
  const prefix = ledger === 'AR' ? 'dbtr_' : 'crdt_'
  const [account, key] = [`${prefix}acno`, `${prefix}no`]
  return {
    workedOut: { [`${prefix}balance`]: partyBalanceToday(ledger) },
    lock: ({ db }, changed) => (changed && account in changed ? lockBooks(db) : undefined),
    async follow({ db }, after, before?: Row) {
      if (after && before && after[account] !== before[account])
        await db.run(gatherBalances(ledger, [after[key] as number]))
    },
  }
}
