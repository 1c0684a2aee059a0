import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'

/** Adds rows of `account` and `amount` to the accounts' balances, with one update for each account. */
export const addToAccounts = (lines: Sql): Sql => sql`
  update accountmst set acct_balance = coalesce(acct_balance, 0) + amount
  from (select account, sum(amount) as amount from ${lines} group by account) added where acct_no = account`

/** Adds rows of `party` and `amount` to what the parties owe or are owed. */
export function addToParties(ledger: PartyLedger, items: Sql): Sql {
  const { parties, column } = partyLedgers[ledger]
  return sql`update ${parties} set ${column('balance')} = coalesce(${column('balance')}, 0) + amount
    from (select party, sum(amount) as amount from ${items} group by party) added
    where ${column('no')} = party and ${column('no')} = any(array(select party from ${items}))`
}

/**
 * Adds rows of `store`, `product`, `day` and `quantity` to the stock at the end of their days and of all later ones. A
 * day that has no row yet begins with the stock of the last before it.
 */
export const addToStock = (moves: Sql): Sql => sql`
  insert into summary_prdt_movement_by_store (summst_store_no, summst_prdt_no, summst_date, summst_prdt_stock)
  select store, product, day, sum(sum(quantity)) over (partition by store, product order by day) + coalesce((
    select summst_prdt_stock from summary_prdt_movement_by_store
    where summst_store_no = store and summst_prdt_no = product and summst_date <= day
    order by summst_date desc limit 1), 0)
  from (
    select store, product, day, quantity from ${moves}
    union all
    select store, product, unnest(array(
      select summst_date from summary_prdt_movement_by_store
      where summst_store_no = store and summst_prdt_no = product and summst_date > first)), 0
    from (select store, product, min(day) as first from ${moves} group by store, product) moved) days
  group by store, product, day
  on conflict (summst_store_no, summst_prdt_no, summst_date)
    do update set summst_prdt_stock = excluded.summst_prdt_stock`
