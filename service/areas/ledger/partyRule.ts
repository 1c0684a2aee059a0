import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Row } from '../../core/call.ts'
import { demandSame } from '../../entities/demandSame.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { partyBalanceToday } from './balancesToday.ts'
import { demandBalanceAccount, refuseControl } from './controlAccounts.ts'
import { demandOther } from './demandOther.ts'
import { gatherBalances } from './gatherBalances.ts'
import { lockBooks } from './lockBooks.ts'
import type { PartyLedger } from './partyLedgers.ts'

/**
 * A debtor or creditor who gets another account takes his balance along. His credit notes may not go to one on which
 * balances stand: it would no longer show what its parties owe.
 */
export function partyRule(ledger: PartyLedger): SavingRule {
  const prefix = ledger === 'AR' ? 'dbtr_' : 'crdt_'
  const [account, creditNotes, key] = [`${prefix}acno`, `${prefix}acno_cn`, `${prefix}no`]
  return {
    workedOut: { [`${prefix}balance`]: partyBalanceToday(ledger) },
    lock: ({ db }, changed) => (changed && account in changed ? lockBooks(db) : undefined),
    async follow(call, after, before?: Row) {
      const { db } = call
      if (!after) return
      const table = tableOf(ledger === 'AR' ? 'Debtor' : 'Creditor')!
      if (before) demandSame(call, table, after, before)
      else await demandOther(call, table, after)
      const isMoved = after[account] !== before?.[account]
      if (isMoved || after[creditNotes] !== before?.[creditNotes]) await refuseControl(db, after, creditNotes)
      if (isMoved) await demandBalanceAccount(db, after, account)
      if (before && isMoved) await db.run(gatherBalances(ledger, [after[key] as number]))
    },
  }
}
