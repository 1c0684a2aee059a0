import { AppError } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { addToAccounts, addToParties, addToStock } from './balances.ts'
import { gatherAtEnd, isAstray } from './gatherBalances.ts'
import { lockBooks } from './lockBooks.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { BillKey, Posting } from './posting.ts'
import { type Settlement, settleCreditors, unsettle } from './settle.ts'

/** Takes a posting out of the books for good; 409 while a receipt has knocked it off. */
export async function takeBack(db: Db, posting: number): Promise<void> {
  const cancelled = await cancelPosting(db, posting)
  if (cancelled?.ledger === 'AP') await settleCreditors(db, [cancelled.party])
}

/** A posting that is out of the books. */
export interface Cancelled {
  no: number
  ledger: Posting['ledger']
  /** A creditor's items must then be settled anew, which waits until what takes its place is posted. */
  party: number
  date: string
  amount: number
  reference: string
  reference2: string | null
  /** What its item had settled, or what had settled it. */
  settled: Settlement[]
}

/** Marks a posting cancelled and undoes all that it did; nothing when it is so already. */
export async function cancelPosting(db: Db, posting: number): Promise<Cancelled | undefined> {
  const [, found] = await Promise.all([
    lockBooks(db),
    db.row<Omit<Cancelled, 'settled'> & { isAstray: boolean; receipt: string | null }>(sql`
      select hd_transno as no, hd_type1 as ledger, hd_vat_dbcr as party, hd_transdate as date, hd_amount as amount,
        hd_refno1 as reference, hd_refno2 as reference2,
        exists (
        select from ledger_detail where lg_transno = hd_transno and lg_transeqno = 1
          and (${isAstray('AR', sql`lg_debtor`, sql`lg_acno`)} or ${isAstray('AP', sql`lg_creditor`, sql`lg_acno`)})
      ) as "isAstray", (
        select apar_refno1 from settlements join debtor_detail on "APAR_TRANSNO" = stl_paying
        where stl_paid = hd_transno limit 1) as receipt
      from ledger_header where hd_transno = ${posting} and hd_active = 1`),
  ])
  if (!found) return undefined
  const { isAstray: isMoved, receipt, ...cancelled } = found
  const { ledger, party } = cancelled
  if (receipt !== null) throw knockedOff(receipt)
  if (isMoved) gatherAtEnd(db, [{ ledger, party }])
  const [settled] = await Promise.all([
    ledger === 'GL' ? [] : unsettle(db, ledger, posting),
    ledger === 'GL' ? 0 : db.run(cancelItem(ledger, posting)),
    db.run(sql`with
      header as (update ledger_header set hd_active = 9, hd_sys_last_mod_date = now() where hd_transno = ${posting}),
      lines as (
        update ledger_detail set lg_active = 9 where lg_transno = ${posting}
        returning lg_acno as account, lg_credit - lg_debit as amount),
      moves as (
        delete from merc_movement where move_posting = ${posting}
        returning move_store_no as store, move_product_no as product, move_date as day, -move_qty as quantity),
      stock as (${addToStock(sql`moves`)})
      ${addToAccounts(sql`lines`)}`),
  ])
  return { ...cancelled, settled }
}

const cancelItem = (ledger: PartyLedger, posting: number) => sql`
  with item as (
    update ${partyLedgers[ledger].items} set apar_active = 9, apar_balance = 0 where "APAR_TRANSNO" = ${posting}
    returning apar_dbcr_no as party, -apar_amount as amount)
  ${addToParties(ledger, sql`item`)}`

/** Reference of the receipt that has knocked a bill off; nothing when none has. */
export async function findReceipt(db: Db, { hd_transno, hd_type1, hd_type2 }: BillKey): Promise<string | null> {
  const found = await db.row<{ receipt: string }>(sql`
    select apar_refno1 as receipt from ledger_header bill
    join settlements on stl_paid = hd_transno join debtor_detail on "APAR_TRANSNO" = stl_paying
    where hd_active = 1 and (bill.inv_link_transno, bill.inv_link_type1, bill.inv_link_type2)
      = (${hd_transno}, ${hd_type1}, ${hd_type2}) limit 1`)
  return found?.receipt ?? null
}

const knockedOff = (receipt: string) =>
  new AppError(
    409,
    'knocked_off',
    'Receipt {{fields}} has knocked this document off. Release it there before changing it.',
    [receipt],
  )
