import { type Sql, sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from '../ledger/partyLedgers.ts'
import { streetDelivered } from '../sales/streetDelivered.ts'

/** A party's code and name as one text. */
export function captionOf(ledger: PartyLedger): Sql {
  const { column } = partyLedgers[ledger]
  return sql`concat_ws(' : ', ${column('code')}, ${column('name1')})`
}

const inSale = (told: Sql) => sql`(select ${told} from bill_header
  where hd_doc = 'AR-BIL' and (hd_transno, hd_type1, hd_type2) = (inv_link_transno, inv_link_type1, inv_link_type2))`

/** Whom a sale's paper names where that is somebody else than its debtor, as of those who share one. */
export const nameOnPaper = inSale(sql`nullif(nullif(hd_name1, ''), dbtr_name1)`)

/**
 * What an item is for; of a sale, whom its paper names, or else to which of a landlord's houses it went, and the
 * customer's own reference, such as a building site. Of the eighty orders that a month's invoice may name the first ones
 * tell which it is.
 */
export const descriptionOf = (ledger: PartyLedger): Sql =>
  ledger === 'AP'
    ? sql`apar_desc1`
    : sql`nullif(concat_ws(', ', coalesce(nullif(apar_desc1, ''), ${nameOnPaper}, ${inSale(streetDelivered)}),
        case when inv_link_transno is not null then nullif(regexp_replace(apar_refno2, '^(.{60}).{2,}$', '\\1…'), '') end), '')`

/** A description in one line; a longer one would fill the question that tells it. */
export const briefOf = (text: Sql): Sql => sql`left(regexp_replace(coalesce(${text}, ''), '\\s+', ' ', 'g'), 40)`

/** An entry as a question names it: "REC000010 (04/03/2027, deposit bridles)". */
export const entryText = (reference: Sql, date: Sql, description: Sql): Sql =>
  sql`concat(${reference}, ' (', concat_ws(', ', to_char(${date}, 'DD/MM/YYYY'), nullif(${briefOf(description)}, '')), ')')`

/** Code and name of a salesman by his number. */
export const salesmanOf = (no: Sql): Sql =>
  sql`(select concat_ws(' : ', slmn_code, slmn_name1) from salemanmst where slmn_no = ${no})`

/** The code of a term by its number. */
export const termOf = (no: Sql): Sql => sql`(select term_code from termmst where term_no = ${no})`

/** An amount as lists write it: "1,234.50". */
export const moneyText = (amount: Sql): Sql => sql`to_char(${amount}, 'FM999,999,999,999,990.00')`
