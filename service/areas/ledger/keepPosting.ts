import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { Posting, PostingLine } from './posting.ts'
import type { Posted } from './selectPosted.ts'

/**
 * Whether a party's changed document does the same to ledger, stock, due date and salesman as its posting, but for what a
 * receipt settles. What has knocked it off may go on holding it then. What a creditor's credit settles may stand in
 * "Ref No. 2", too.
 */
export const isPostedAlike = (
  { ledger, date, accountingDate, reference, reference2 = null, lines, item, moves }: Posting,
  posted?: Posted | null,
) =>
  Boolean(posted?.isActive) &&
  areAlike(
    [posted!.party, posted!.owed, posted!.salesman, posted!.date, posted!.accountingDate, posted!.received],
    [item!.party, item!.amount, item!.salesman, date, accountingDate, item!.received ?? null],
  ) &&
  posted!.reference === reference &&
  (ledger === 'AR' || posted!.reference2 === reference2) &&
  areAlike(posted!.lines.map(toFigures), lines.map(toFigures)) &&
  areAlike(posted!.moves, moves ?? [])

const areAlike = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

const toFigures = ({ account, amount }: PostingLine) => [account, amount]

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
