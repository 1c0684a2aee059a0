import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { Posting } from './posting.ts'
import type { Posted } from './selectPosted.ts'

/**
 * Whether a party's changed document does the same to his account as before, but for what a receipt settles. What has
 * knocked it off may go on holding it then.
 */
export const isPostedAlike = ({ date, accountingDate, reference, lines, item }: Posting, posted?: Posted | null) =>
  posted?.party === item!.party &&
  posted.owed === item!.amount &&
  posted.date === date &&
  posted.accountingDate === accountingDate &&
  posted.received === (item!.received ?? null) &&
  posted.reference === reference &&
  posted.lines[1]!.account === lines[1]!.account

/** In place of posting such documents anew their postings get what else was typed. Answers their numbers. */
export async function keepPosting(db: Db, postings: readonly Posting[]): Promise<number[]> {
  for (const { ledger, replaces, reference2 = null, description = null } of postings)
    await db.run(sql`
      with header as (
        update ledger_header set hd_refno2 = ${reference2}, hd_desc1 = ${description}, hd_sys_last_mod_date = now()
        where hd_transno = ${replaces})
      update ${partyLedgers[ledger as PartyLedger].items}
      set apar_refno2 = ${reference2}, apar_desc1 = ${description} where "APAR_TRANSNO" = ${replaces}`)
  return postings.map(({ replaces }) => replaces!)
}
