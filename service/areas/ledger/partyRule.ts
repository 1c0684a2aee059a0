import { badRequest } from '../../core/appError.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { partyBalanceToday } from './balancesToday.ts'
import { isControlAccount } from './controlAccounts.ts'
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
    async follow({ db }, after, before?: Row) {
      const notes = after?.[creditNotes]
      const isChanged = notes !== before?.[creditNotes] || after?.[account] !== before?.[account]
      const isControl = sql`select from accountmst where acct_no = ${notes} and ${isControlAccount}`
      if (notes && isChanged && (await db.row(isControl)))
        throw badRequest('{{fields}}: The balances of debtors or creditors stand on this account.', [creditNotes])
      if (after && before && after[account] !== before[account])
        await db.run(gatherBalances(ledger, [after[key] as number]))
    },
  }
}
