import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Told } from '../../../common/actions/replies.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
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
  const [account, creditNotes, key, source] = [`${prefix}acno`, `${prefix}acno_cn`, `${prefix}no`, `${prefix}source`]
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
      if (!before) return
      if (isMoved) await db.run(gatherBalances(ledger, [after[key] as number]))
      if (after[source] && after[source] !== before[source]) return tellSource(db, ledger, after[key], after[source])
    },
  }
}

/**
 * Documents keep the source of their day. Whoever enters later who has sent a customer, such as an architect who is paid
 * by that, would take the report of this month for all that he has bought.
 */
async function tellSource(db: Db, ledger: PartyLedger, party: unknown, source: unknown): Promise<readonly Told[]> {
  const stored = await db.row(sql`select from bill_header
    where hd_doc = ${`${ledger}-BIL`} and hd_customer = ${party} and hd_source is distinct from ${source} limit 1`)
  return stored ? [{ text: countsFromNow }] : []
}

const countsFromNow = 'Invoices saved so far do not count for this source. It counts from the next one on.'
