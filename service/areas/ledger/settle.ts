import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'

/** What one item has paid of another. */
export interface Settlement {
  paying: number
  paid: number
  amount: number
}

/** Lets items settle each other. Whoever asks has seen under the books' lock that they are open. */
export async function settleItems(db: Db, ledger: PartyLedger, settlements: readonly Settlement[]): Promise<void> {
  if (!settlements.length) return
  const given = sql`select * from json_to_recordset(${JSON.stringify(settlements)}::json)
    as given (paying integer, paid integer, amount numeric)`
  await db.run(settle(ledger, given))
}

/**
 * Lets creditors' open credits settle their open debts, the oldest first. Laid end to end, each credit pays the debts
 * that lie beside it.
 */
export async function settleCreditors(db: Db, creditors: readonly number[]): Promise<void> {
  if (!creditors.length) return
  const overlap = sql`least(credit.ends, debt.ends) - greatest(credit.ends - credit.size, debt.ends - debt.size)`
  const pairs = sql`with open as (
      select "APAR_TRANSNO" as no, apar_dbcr_no as party, apar_balance < 0 as is_credit, abs(apar_balance) as size,
        sum(abs(apar_balance)) over (
          partition by apar_dbcr_no, apar_balance < 0 order by apar_transdate, "APAR_TRANSNO") as ends
      from creditor_detail where apar_dbcr_no = any(${creditors}) and apar_balance <> 0)
    select credit.no as paying, debt.no as paid, ${overlap} as amount
    from open credit join open debt using (party) where credit.is_credit and not debt.is_credit and ${overlap} > 0`
  await db.run(settle('AP', pairs))
}

/**
 * Drops all settlements that an item is in, and opens again what they had settled. Answers them, that with the oldest
 * document first.
 */
export const unsettle = (db: Db, ledger: PartyLedger, item: number): Promise<Settlement[]> =>
  db.rows<Settlement>(sql`
    with dropped as (
      delete from settlements where stl_paying = ${item} or stl_paid = ${item}
      returning stl_paying as paying, stl_paid as paid, -stl_amount as amount),
    opened as (${moveBalances(ledger, sql`dropped`)})
    select paying, paid, -amount as amount
    from dropped join ${partyLedgers[ledger].items} on "APAR_TRANSNO" = paying + paid - ${item}
    order by apar_transdate, "APAR_TRANSNO"`)

function settle(ledger: PartyLedger, pairs: Sql): Sql {
  const itemOf = (no: Sql) => sql`lateral (
    select apar_dbcr_no, apar_transdate, apar_sysdate from ${partyLedgers[ledger].items}
    where "APAR_TRANSNO" = ${no} limit 1)`
  // Two items meet again when a change has opened more of both.
  return sql`with pairs as (${pairs}),
    stored as (
      insert into settlements (stl_paying, stl_paid, stl_amount, stl_ledger, stl_party, stl_transdate, stl_sysdate)
      select paying, paid, amount, ${ledger}::text, one.apar_dbcr_no,
        greatest(one.apar_transdate, other.apar_transdate), greatest(one.apar_sysdate, other.apar_sysdate)
      from pairs, ${itemOf(sql`paying`)} one, ${itemOf(sql`paid`)} other
      on conflict (stl_paying, stl_paid) do update set stl_amount = settlements.stl_amount + excluded.stl_amount)
    ${moveBalances(ledger, sql`pairs`)}`
}

const moveBalances = (ledger: PartyLedger, pairs: Sql) => sql`
  update ${partyLedgers[ledger].items} set apar_balance = apar_balance + amount
  from (
    select no, sum(amount) as amount
    from (select paying as no, amount from ${pairs} union all select paid, -amount from ${pairs}) sides
    group by no) moved
  where "APAR_TRANSNO" = no`
