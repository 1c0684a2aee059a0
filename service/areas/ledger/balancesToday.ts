import { type Sql, sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import { controlOf } from './gatherBalances.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'

/** The second day, which no company has passed, tells the planner how few they are. */
const isAhead = sql`apar_active = 1 and apar_sysdate > ${today} and apar_sysdate > now()::date - 2`

/** What a party owes or is owed today. The stored balance holds post-dated cheques already. */
export function partyBalanceToday(ledger: PartyLedger): Sql {
  const { items, column } = partyLedgers[ledger]
  return sql`${column('balance')} - coalesce((
    select sum(apar_amount) from ${items} where apar_dbcr_no = ${column('no')} and ${isAhead}), 0)`
}

/** The same of an account. A cheque stands against its party's balance, wherever that has moved since. */
export const accountBalanceToday = sql`acct_balance - coalesce((
  select sum(lg_debit - lg_credit)
  from debtor_detail join ledger_detail on lg_transno = "APAR_TRANSNO" left join debtormst on dbtr_no = lg_debtor
  where ${isAhead} and acct_no = case when dbtr_no is null then lg_acno else ${controlOf('AR')} end), 0)`
