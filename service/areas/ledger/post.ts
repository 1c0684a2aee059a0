/*
 * Turns postings into rows of the ledger, the party items and the stock, and keeps the running
 * balances in step. Postings that are to be replaced are cancelled first, then a single statement
 * numbers and stores the whole batch. Only with those numbers known can items be knocked off
 * against each other, which is the last step. Every step after the insert matches by place, so the
 * postings, their stored rows and the cancelled ones must stay in the same order.
 */
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { fixed, Slot, sql } from '../../database/sql.ts'
import { addToAccounts, addToParties, addToStock } from './balances.ts'
import { gatherAtEnd, isAstray } from './gatherBalances.ts'
import { lockBooks } from './lockBooks.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { Posting } from './posting.ts'
import { type Settlement, settleCreditors, settleItems } from './settle.ts'
import { type Cancelled, cancelPosting } from './takeBack.ts'

/** Writes postings into the books, however many, in a few statements. Answers their numbers in the same order. */
export async function post(db: Db, postings: readonly Posting[]): Promise<number[]> {
  if (!postings.length) return []
  // Holds one entry for each posting, undefined where nothing is replaced, because keepSettled
  // gets its former posting by place.
  const former: (Cancelled | undefined)[] = []
  for (const { replaces } of postings) former.push(replaces ? await cancelPosting(db, replaces) : undefined)

  // The array calls lockBooks before it starts the insert; keep it first.
  const [, stored] = await Promise.all([
    lockBooks(db),
    db.rows<{ no: number; isAstray: boolean }>(storePostings(JSON.stringify(postings))),
  ])
  const numbers = stored.map(({ no }) => no)
  // The statement answers false for "GL". Reading item!.party requires that the flag is set only
  // on a posting with an item.
  gatherAtEnd(
    db,
    postings.filter((_, place) => stored[place]!.isAstray).map(({ ledger, item }) => ({ ledger, party: item!.party })),
  )
  // Posting 812 that settles item 790 with 50 gives { paying: 812, paid: 790, amount: 50 }. These
  // pairs are settled in "AR" only.
  const settlements = postings.flatMap(
    ({ item }, place) =>
      item?.settles?.map(({ item: paid, amount }) => ({ paying: numbers[place]!, paid, amount })) ?? [],
  )
  // The former party counts too: when a bill moves from creditor 5 to creditor 7, both are settled
  // anew.
  const creditors = [
    ...postings.flatMap(({ ledger, item }) => (ledger === 'AP' && item ? item.party : [])),
    ...former.flatMap((one) => (one?.ledger === 'AP' ? one.party : [])),
  ]
  const kept = postings.flatMap((posting, place) => keepSettled(posting, numbers[place]!, former[place]))
  await Promise.all([settleItems(db, 'AR', settlements), settleItems(db, 'AP', kept), settleCreditors(db, creditors)])
  return numbers
}

/**
 * So far as a creditor's changed document still covers it, it settles the same as before, whatever was keyed since. A
 * credit that gets another number may be for another bill.
 */
function keepSettled(posting: Posting, no: number, former?: Cancelled): Settlement[] {
  const { ledger, date, amount, reference, reference2 = null, item } = posting
  // The product of the amounts is above 0 only if both have the same sign and neither is 0, so a
  // bill turned into a credit keeps nothing.
  const isAlike = former && former.party === item?.party && former.date === date && former.amount * amount > 0
  if (ledger !== 'AP' || !isAlike) return []
  // Only a credit is held to its references; a bill with a corrected reference keeps what was
  // settled. The default of null above lets a reference2 left out equal a stored null.
  if (item!.amount < 0 && (former.reference !== reference || former.reference2 !== reference2)) return []
  // The former number can stand on either side, as the paying credit or as the paid bill, so both
  // sides are renumbered.
  const renumber = (one: number) => (one === former.no ? no : one)
  let left = exact(amount).abs()
  // Earlier settlements are served first. With 100 left and 60, 70 and 20 settled before, they
  // keep 60, 40 and nothing.
  return former.settled.flatMap(({ paying, paid, amount: settled }) => {
    const kept = left.lt(settled) ? left : exact(settled)
    left = left.minus(kept)
    return kept.eq(0) ? [] : { paying: renumber(paying), paid: renumber(paid), amount: toPlaces(kept, 2) }
  })
}

/**
 * Builds the insert of one party ledger's items for use inside storePostings: it reads the rows of
 * "given" there, and addToParties works on the party and amount that it returns. A due date handed
 * in wins. Otherwise only an invoice that raises what is owed gets the days of its term, so a
 * credit is due on its own date.
 */
function insertItems(ledger: PartyLedger) {
  return sql`insert into ${partyLedgers[ledger].items} ("APAR_TRANSNO", "APAR_TYPE1", "APAR_TYPE2", apar_dbcr_no,
      apar_transdate, apar_sysdate, apar_received, apar_term, apar_salesman, apar_duedate, apar_refno1, apar_refno2,
      apar_desc1, apar_amount, apar_balance, apar_reason_no, apar_active, inv_link_transno, inv_link_type1,
      inv_link_type2, apar_sys_add_date, apar_sys_add_user)
    select no, ledger, type, party, date, "accountingDate", received, term, salesman,
      coalesce(due,
        date + case when type = 'INV' and owed > 0
          then coalesce((select term_days from termmst where term_no = term), 0) else 0 end),
      reference, reference2, description, owed, owed, reason, 1, hd_transno, hd_type1, hd_type2, now(), "userNo"
    from given where ledger = ${ledger} and party is not null
    returning apar_dbcr_no as party, apar_amount as amount`
}

/**
 * One JSON text carries the whole batch, so the statement stays the same for any number of
 * postings. "given" draws each number once, and headers, lines, items and moves share it. Parts of
 * one statement don't see each other's writes in the tables, so the balances are fed from what the
 * inserts return. A line of -40.25 is stored as credit 40.25 and returned as -40.25. The first
 * line alone names the party. Ordering by number gives the rows back in the order of the batch.
 */
const storePostings = fixed(
  'store postings',
  sql`with given as materialized (
    select nextval(pg_get_serial_sequence('ledger_header', 'hd_transno'))::integer as no, posting.*, bill.*, item.*
    from json_to_recordset(${new Slot(0)}::json) as posting (ledger text, type text, date date, "accountingDate" date,
      amount numeric, reference text, reference2 text, description text, "userNo" integer, creditor integer,
      "taxGroup" integer, bill json, lines json, item json, moves json)
    left join lateral json_to_record(posting.bill) as bill (hd_transno integer, hd_type1 text, hd_type2 text) on true
    left join lateral (
      select party, amount as owed, term, salesman, due, reason, received from json_to_record(posting.item)
        as item (party integer, amount numeric, term integer, salesman integer, due date, reason integer, received date)
    ) item on true),
  headers as (
    insert into ledger_header (hd_transno, hd_type1, hd_type2, hd_transdate, hd_sysdate, hd_month, hd_year, hd_amount,
      hd_refno1, hd_refno2, hd_desc1, hd_tax_group, hd_vat_dbcr, hd_active, inv_link_transno, inv_link_type1,
      inv_link_type2, hd_sys_add_date, hd_sys_add_user)
    select no, ledger, type, date, "accountingDate", extract(month from date), extract(year from date), amount,
      reference, reference2, description, "taxGroup", coalesce(party, creditor), 1, hd_transno, hd_type1, hd_type2,
      now(), "userNo" from given),
  lines as (
    insert into ledger_detail (lg_transno, lg_transeqno, lg_type1, lg_type2, lg_transdate, lg_sysdate, lg_month,
      lg_year, lg_acno, lg_debit, lg_credit, lg_rate, lg_debtor, lg_creditor, lg_refno1, lg_userdefine8, lg_active)
    select no, place, ledger, type, date, "accountingDate", extract(month from date), extract(year from date), account,
      greatest(debit, 0), greatest(-debit, 0), 1, case when place = 1 and ledger = 'AR' then party end,
      case when place = 1 and ledger = 'AP' then party end, reference, "taxGroups", 1
    from given, rows from (json_to_recordset(lines) as (account integer, amount numeric, "taxGroups" text))
      with ordinality as line (account, debit, "taxGroups", place)
    returning lg_acno as account, lg_debit - lg_credit as amount),
  moves as (
    insert into merc_movement (move_date, move_store_no, move_product_no, move_qty, move_posting, move_transno,
      move_type1, move_type2)
    select date, store, product, quantity, no, hd_transno, hd_type1, hd_type2
    from given, json_to_recordset(moves) as move (store integer, product integer, quantity numeric)
    returning move_store_no as store, move_product_no as product, move_date as day, move_qty as quantity),
  debtor_items as (${insertItems('AR')}),
  creditor_items as (${insertItems('AP')}),
  accounts as (${addToAccounts(sql`lines`)}),
  debtors as (${addToParties('AR', sql`debtor_items`)}),
  creditors as (${addToParties('AP', sql`creditor_items`)}),
  stock as (${addToStock(sql`moves`)})
  select no, case ledger
      when 'AR' then ${isAstray('AR', sql`party`, sql`(lines -> 0 ->> 'account')::integer`)}
      when 'AP' then ${isAstray('AP', sql`party`, sql`(lines -> 0 ->> 'account')::integer`)}
      else false end as "isAstray"
  from given order by no`,
)
