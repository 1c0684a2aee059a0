import { raw, type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'

/** Whose documents are aged, on which day and by which of their dates. */
export interface Aging {
  ledger: PartyLedger
  /** His number, or the column of an outer query that holds it. */
  party: number | Sql
  day: string
  today: string
  /** Documents count from their document date on, not from their accounting date. */
  byDocumentDate: boolean
  /** They are aged by their due date, not by the one from which they count. */
  byDueDate: boolean
}

/** The oldest bucket, which also takes all that is older. */
export const lastBucket = 6

/** Months since the year 0, so that the difference of two is an age. */
export const monthOf = (day: string): number => Number(day.slice(0, 4)) * 12 + Number(day.slice(5, 7)) - 1

/**
 * A party's items that were open on a day, each with its `total`, its `pdc_amount` and its `bucket`. The day is reached
 * from the present by taking back the settlements that count only later, so the settled past is never read.
 */
export function selectOpenOn(aging: Aging): Sql {
  const { ledger, party, day, byDocumentDate, byDueDate } = aging
  const date = byDocumentDate ? 'transdate' : 'sysdate'
  const age = raw(byDueDate ? 'apar_duedate' : `apar_${date}`)
  return sql`with open as (
      select no, sum(amount) as total, sum(pdc) as pdc_amount from (
        select "APAR_TRANSNO", apar_balance, 0 from ${partyLedgers[ledger].items}
        where apar_dbcr_no = ${party} and apar_balance <> 0
        union all
        select * from (${selectTakenBack(aging)}) taken_back) parts (no, amount, pdc)
      group by no having sum(amount) <> 0)
    select item.*, total, pdc_amount, least(${lastBucket}, greatest(0,
      ${monthOf(day)} - extract(year from ${age}) * 12 - extract(month from ${age}) + 1))::integer as bucket
    from open, ${itemOf(ledger)} where ${raw(`apar_${date}`)} <= ${day}::date`
}

/**
 * How much more of a party's items was open on a day than is today, and what of that post-dated cheques were to pay. What
 * a receipt paid with the help of another credit, such as a post-dated cheque, is open until that has come, too.
 */
export function selectTakenBack({ ledger, party, day, today, byDocumentDate }: Omit<Aging, 'byDueDate'>): Sql {
  return sql`with ahead as (
      select stl_paying, stl_paid, stl_amount from settlements
      where stl_ledger = ${ledger} and stl_party = ${party}
        and ${raw(byDocumentDate ? 'stl_transdate' : 'stl_sysdate')} > ${day}::date),
    later as (
      select * from ahead union
      select stl_paying, stl_paid, stl_amount from settlements
      where stl_paying in (select stl_paying from ahead where stl_amount < 0)),
    cheques as (
      select "APAR_TRANSNO" from ${partyLedgers[ledger].items}
      where apar_dbcr_no = ${party} and apar_transdate > ${day}::date
        and apar_received is not null and least(apar_received, ${today}::date) <= ${day}::date),
    by_cheque as (
      select stl_paying from later where stl_paying in (select * from cheques) or stl_paid in (select * from cheques)),
    taken_back as (
      select *, case when stl_paying in (select * from by_cheque) then stl_amount else 0 end as pdc from later)
    select no, sum(amount) as amount, sum(pdc) as pdc from (
      select stl_paid, stl_amount, pdc from taken_back
      union all
      select stl_paying, -stl_amount, -pdc from taken_back) sides (no, amount, pdc)
    group by no`
}

/** What a receipt can knock off: the debtor's open items and those that it holds itself, but not its own leftover. */
export const selectToKnockOff = (party: number, receipt: number): Sql => sql`
  with own as (select ra_posting from middle_receipt_ack where ra_no = ${receipt}),
  open as (
    select no, sum(amount) as total, bool_or(is_held) as is_held from (
      select "APAR_TRANSNO", apar_balance, false from debtor_detail
      where apar_dbcr_no = ${party} and apar_balance <> 0 and "APAR_TRANSNO" not in (select * from own)
      union all
      select stl_paid, stl_amount, true from settlements
      where stl_paying = (select * from own) and stl_party = ${party}) parts (no, amount, is_held)
    group by no)
  select item.*, total, 0 as pdc_amount, is_held from open, ${itemOf('AR')}`

/** The limit keeps the database from reading all items for a join. */
const itemOf = (ledger: PartyLedger) =>
  sql`lateral (select * from ${partyLedgers[ledger].items} where "APAR_TRANSNO" = no limit 1) item`
