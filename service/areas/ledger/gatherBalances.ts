import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import { addToAccounts } from './balances.ts'
import { lockBooks } from './lockBooks.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { Posting } from './posting.ts'
import { standardAccounts } from '../../../common/rules/standardAccounts.ts'

/** The account on which a party's whole balance stands: that of his record, else the company's. */
export function controlOf(ledger: PartyLedger): Sql {
  const code = ledger === 'AR' ? standardAccounts.debtors : standardAccounts.creditors
  return sql`coalesce(${partyLedgers[ledger].column('acno')},
    (select acct_no from accountmst where acct_code = ${code} and acct_sys_delete_flag = 0))`
}

/**
 * Moves what parties' documents have left on other accounts to their own, by a posting for each such account; of all
 * parties when none are given. A post-dated cheque moves on its own day, so that the ledger of any day tells what stood
 * where. Run once more it finds nothing left. Whoever runs it holds the books' lock.
 */
export function gatherBalances(ledger: PartyLedger, parties?: readonly number[]): Sql {
  const { parties: table, column, named } = partyLedgers[ledger]
  const codeOf = (account: Sql) => sql`(select acct_code from accountmst where acct_no = ${account})`
  return sql`with astray as materialized (
      select nextval(pg_get_serial_sequence('ledger_header', 'hd_transno'))::integer as no, astray.*
      from (
        select ${column('no')} as party, ${column('code')} as code, own, lg_acno as former,
          greatest(lg_sysdate, ${today}) as day, sum(lg_debit - lg_credit) as amount
        from ledger_detail join (select *, ${controlOf(ledger)} as own from ${table}) parties on ${column('no')} = ${named}
        where lg_active = 1 and ${named} <> 0 and ${parties ? sql`${named} = any(${parties})` : sql`true`}
          and lg_acno <> own
        group by ${column('no')}, ${column('code')}, own, lg_acno, day having sum(lg_debit - lg_credit) <> 0) astray),
    headers as (
      insert into ledger_header (hd_transno, hd_type1, hd_type2, hd_transdate, hd_sysdate, hd_month, hd_year, hd_amount,
        hd_refno1, hd_desc1, hd_vat_dbcr, hd_active, hd_sys_add_date)
      select no, ${ledger}::text, ${movedBalance}::text, day, day, extract(month from day), extract(year from day),
        amount, code, concat(${codeOf(sql`former`)}, ' → ', ${codeOf(sql`own`)}), party, 1, now() from astray),
    lines as (
      insert into ledger_detail (lg_transno, lg_transeqno, lg_type1, lg_type2, lg_transdate, lg_sysdate, lg_month,
        lg_year, lg_acno, lg_debit, lg_credit, lg_rate, ${named}, lg_refno1, lg_active)
      select no, place, ${ledger}::text, ${movedBalance}::text, day, day, extract(month from day),
        extract(year from day), account, greatest(debit, 0), greatest(-debit, 0), 1, party, code, 1
      from astray, lateral (values (1, own, amount), (2, former, -amount)) as line (place, account, debit)
      returning lg_acno as account, lg_debit - lg_credit as amount)
    ${addToAccounts(sql`lines`)}`
}

/** Whether an account isn't the one on which the party's balance stands; false when no party is given. */
export const isAstray = (ledger: PartyLedger, party: Sql, account: Sql): Sql => sql`exists (
  select from ${partyLedgers[ledger].parties}
  where ${partyLedgers[ledger].column('no')} = ${party} and ${controlOf(ledger)} <> ${account})`

/**
 * Lets the balances of parties be gathered with the commit: what a document saved again takes from a former account it
 * usually puts back there.
 */
export function gatherAtEnd(db: Db, astray: readonly { ledger: Posting['ledger']; party: number }[]): void {
  for (const one of ['AR', 'AP'] as const) {
    const parties = new Set(astray.filter(({ ledger }) => ledger === one).map(({ party }) => party))
    if (parties.size) db.atEnd(gatherBalances(one, [...parties]))
  }
}

/** Older versions left a party's balance behind when he got another account. */
export async function gatherOlder(db: Db): Promise<void> {
  await lockBooks(db)
  for (const ledger of ['AR', 'AP'] as const) await db.run(gatherBalances(ledger))
}

/** Type of the postings that move a party's balance from one account to another. They belong to no document. */
export const movedBalance = 'MOV'
