import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { latinDigits } from '../../../common/rules/makeAlike.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { lockBooks } from './lockBooks.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import { referenceOf } from './referenceOf.ts'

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

/** A creditor's item that may settle others, or be settled. */
interface CreditorItem {
  no: number
  party: number
  /** What is open of it, below 0 for a credit. */
  left: number
  /** Of a debt its number, of a credit all that its references say. */
  reference: string
}

const creditorItem = sql`"APAR_TRANSNO" as no, apar_dbcr_no as party, apar_balance as left,
  case when apar_amount < 0 then concat_ws(', ', apar_refno1, apar_refno2) else ${referenceOf('AP')} end as reference`

/**
 * Lets creditors' open credits settle their open debts: first the bills whose numbers they bear, then the oldest. Whoever
 * holds back a bill until its broken goods are credited pays later ones meanwhile, and has to see which is open.
 */
export async function settleCreditors(db: Db, creditors: readonly number[]): Promise<void> {
  if (!creditors.length) return
  const items = await db.rows<CreditorItem>(sql`
    with open as (select *, bool_or(apar_balance < 0) over (partition by apar_dbcr_no) as "hasCredit"
      from creditor_detail where apar_dbcr_no = any(${creditors}) and apar_balance <> 0)
    select ${creditorItem} from open where "hasCredit" order by apar_transdate, "APAR_TRANSNO"`)
  const credits = items.filter(({ left }) => left < 0)
  const debts = items.filter(({ left }) => left > 0).map((debt) => ({ ...debt, isNamedBy: namerOf(debt) }))
  const settlements: Settlement[] = []
  for (const isNamed of [true, false])
    for (const credit of credits)
      for (const debt of debts) {
        if (!credit.left) break
        if (!debt.left || debt.party !== credit.party || (isNamed && !debt.isNamedBy(credit))) continue
        const amount = Math.min(-credit.left, debt.left)
        credit.left = toPlaces(exact(credit.left).plus(amount), 2)
        debt.left = toPlaces(exact(debt.left).minus(amount), 2)
        settlements.push({ paying: credit.no, paid: debt.no, amount })
      }
  await settleItems(db, 'AP', settlements)
}

/**
 * Older versions let credits settle the oldest bills, whatever number they bore. Each that names an open bill settles
 * anew, which may open the bill of another.
 */
export async function settleOlderCredits(db: Db): Promise<void> {
  await lockBooks(db)
  for (const { party } of await db.rows<{ party: number }>(sql`
    select distinct apar_dbcr_no as party from creditor_detail where apar_balance > 0`)) {
    const credits = await db.rows<CreditorItem>(sql`select ${creditorItem} from creditor_detail
      where apar_dbcr_no = ${party} and apar_amount < 0 and apar_active = 1 order by apar_transdate, "APAR_TRANSNO"`)
    for (;;) {
      const debts = await db.rows<CreditorItem>(sql`select ${creditorItem} from creditor_detail
        where apar_dbcr_no = ${party} and apar_balance > 0`)
      const namers = debts.map(namerOf)
      const place = credits.findIndex((credit) => namers.some((isNamedBy) => isNamedBy(credit)))
      if (place < 0) break
      const [credit] = credits.splice(place, 1)
      await unsettle(db, 'AP', credit!.no)
      await settleCreditors(db, [party])
    }
  }
}

/**
 * Tells which credits bear a bill's number, among others and whatever stands between its letters and figures: "RP-107" is
 * in "rp 107, 109", and "7" isn't in "CN-7".
 */
function namerOf({ reference }: CreditorItem): (credit: CreditorItem) => boolean {
  const parts = latinDigits(reference).match(/\p{L}[\p{L}\p{M}]*|\p{N}+/gu)
  if (!parts) return () => false
  const number = new RegExp(`(?<![\\p{L}\\p{N}-])${parts.join('[^\\p{L}\\p{N}]*')}(?![\\p{L}\\p{N}-])`, 'iu')
  return (credit) => number.test(latinDigits(credit.reference))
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
