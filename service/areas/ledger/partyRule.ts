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
 * balances stand: that would no longer be what its parties owe.
 */
export function partyRule(ledger: PartyLedger): SavingRule {
  const prefix = ledger === 'AR' ? 'dbtr_' : 'crdt_'
  const [account, creditNotes, key] = [`${prefix}acno`, `${prefix}acno_cn`, `${prefix}no`]
  return {
    workedOut: { [`${prefix}balance`]: partyBalanceToday(ledger) },
    lock: ({ db }, changed) => (changed && account in changed ? lockBooks(db) : undefined),
    async prepare({ db }, values, before) {
      const no = values[creditNotes]
      if (!no || no === before?.[creditNotes]) return
      if (await db.row(sql`select from accountmst where acct_no = ${no} and ${isControlAccount}`))
        throw badRequest('{{fields}}: The balances of debtors or creditors stand on this account.', [creditNotes])
    },
    async follow({ db }, after, before?: Row) {
      if (after && before && after[account] !== before[account])
        await db.run(gatherBalances(ledger, [after[key] as number]))
    },
  }
}
