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
  /** The number of a debt, or all that a credit's references say. */
  references: string[]
}

const creditorItem = sql`"APAR_TRANSNO" as no, apar_dbcr_no as party, apar_balance as left, array_remove(
  case when apar_amount < 0 then array[apar_refno1, apar_refno2] else array[${referenceOf('AP')}] end, null) as references`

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
  const debts = new Map<string, CreditorItem[]>()
  for (const debt of items.filter(({ left }) => left > 0))
    for (const key of [numberOf(debt), `${debt.party}`]) {
      const alike = debts.get(key)
      if (alike) alike.push(debt)
      else debts.set(key, [debt])
    }
  const settlements: Settlement[] = []
  const settle = (credit: CreditorItem, key: string) => {
    for (const debt of debts.get(key) ?? []) {
      if (!credit.left) return
      if (!debt.left) continue
      const amount = Math.min(-credit.left, debt.left)
      credit.left = toPlaces(exact(credit.left).plus(amount), 2)
      debt.left = toPlaces(exact(debt.left).minus(amount), 2)
      settlements.push({ paying: credit.no, paid: debt.no, amount })
    }
  }
  for (const credit of credits) for (const number of numbersIn(credit)) settle(credit, number)
  for (const credit of credits) settle(credit, `${credit.party}`)
  await settleItems(db, 'AP', settlements)
}

/**
 * Older versions let credits settle the oldest bills, whatever number they bore. Creditors of whom such a credit names a
 * bill that is open are settled anew.
 */
export async function settleOlderCredits(db: Db): Promise<void> {
  await lockBooks(db)
  const items = await db.rows<CreditorItem>(sql`select ${creditorItem} from creditor_detail
    where apar_active = 1 and apar_dbcr_no in (select apar_dbcr_no from creditor_detail where apar_balance > 0)`)
  const known = new Map(items.map((item) => [item.no, item]))
  const open = new Set(items.filter(({ left }) => left > 0).map(numberOf))
  const creditors = new Set<number>()
  for (const { paying, paid } of await db.rows<Settlement>(
    sql`select stl_paying as paying, stl_paid as paid from settlements where stl_ledger = 'AP'`,
  )) {
    const credit = known.get(paying)
    const named = credit ? numbersIn(credit) : []
    if (named.some((number) => open.has(number)) && !named.includes(numberOf(known.get(paid)!)))
      creditors.add(credit!.party)
  }
  const isTheirs = sql`= any(${[...creditors]})`
  await db.run(sql`delete from settlements where stl_ledger = 'AP' and stl_party ${isTheirs}`)
  await db.run(
    sql`update creditor_detail set apar_balance = apar_amount where apar_active = 1 and apar_dbcr_no ${isTheirs}`,
  )
  await settleCreditors(db, [...creditors])
}

/** A bill's number, among those of its creditor. */
const numberOf = ({ party, references: [number = ''] }: CreditorItem) => `${party} ${signsOf(number)}`

/**
 * The numbers of bills that a credit may bear: "RP-107" and "RP-109" in "Transfer RP-107, rp 109". One without letters
 * stands by itself, or in a list such as "501,502": "Jan 2027" and "PV 2027" don't mean a bill "2027", nor does
 * "1,200.00" mean a bill "1".
 */
function numbersIn({ party, references }: CreditorItem): string[] {
  const parts = references.flatMap((text) => text.split(/[;+&]|,(?!\d{3}(?:,\d{3})*\.\d)/))
  const words = parts.flatMap((part) => part.split(/\s+/)).filter((word) => /\p{L}/u.test(word))
  const numbers = new Set([...parts, ...words].map(signsOf))
  numbers.delete('')
  return [...numbers].map((number) => `${party} ${number}`)
}

/** The letters and figures of a number, however it is written: "RP-107" is "rp 107". */
const signsOf = (number: string) => latinDigits(number.toLowerCase()).replace(/[^\p{L}\p{M}\p{N}]/gu, '')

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
