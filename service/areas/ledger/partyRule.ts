import type { Row } from '../../core/call.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { gatherBalances } from './gatherBalances.ts'
import { lockBooks } from './lockBooks.ts'
import type { PartyLedger } from './partyLedgers.ts'

/** A debtor or creditor who gets another account takes his balance along. */
export function partyRule(ledger: PartyLedger): SavingRule {
  const [account, key] = ledger === 'AR' ? ['dbtr_acno', 'dbtr_no'] : ['crdt_acno', 'crdt_no']
  return {
    lock: ({ db }, changed) => (changed && account in changed ? lockBooks(db) : undefined),
    async follow({ db }, after, before?: Row) {
      if (after && before && after[account] !== before[account])
        await db.run(gatherBalances(ledger, [after[key] as number]))
    },
  }
}
