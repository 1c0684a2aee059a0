import { type Party, readParties } from '../../areas/ledger/partyPosting.ts'
import { type PartyLedger, partyLedgers } from '../../areas/ledger/partyLedgers.ts'
import { type Chart, readChart } from '../../areas/ledger/readChart.ts'
import type { Saving } from '../../areas/accounting/saving.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { Chance } from '../sales/chance.ts'
import type { OpenItem } from './planPayments.ts'

/** All that the demo's accounts clerk has at hand. */
export interface Bookkeeper {
  db: Db
  today: string
  chart: Chart
  chance: Chance
  /** Without the customer of the tills. */
  debtors: Party[]
  creditors: Party[]
  /** Her save on the morning of a day. */
  on: (day: string) => Saving
  readOpenItems: (ledger: PartyLedger) => Promise<OpenItem[]>
}

/** Sits the clerk down at the books. */
export async function callBookkeeper(db: Db, today: string): Promise<Bookkeeper> {
  const { userNo } = (await db.row<{ userNo: number }>(
    sql`select user_no as "userNo" from usermst where user_login = 'accounts'`,
  ))!
  const now = new Date().toISOString()
  return {
    db,
    today,
    chart: await readChart(db),
    chance: new Chance(7),
    debtors: (await readParties(db, 'AR')).slice(1),
    creditors: await readParties(db, 'AP'),
    on: (day) => ({ userNo, accountingDate: day, at: day === today ? now : `${day}T02:30:00.000Z` }),
    readOpenItems: (ledger) =>
      db.rows<OpenItem>(sql`
        select "APAR_TRANSNO" as no, apar_dbcr_no as party, apar_refno1 as reference, apar_transdate as date,
          apar_duedate as due, apar_balance as open
        from ${partyLedgers[ledger].items} where apar_balance <> 0 order by 1`),
  }
}
