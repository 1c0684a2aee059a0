/*
 * Loads one debtor by number and turns the flat row into the nested form that documents use.
 * readDebtor wraps the query of selectDebtor, which other statements can embed too, and hands the
 * row to toCustomer, which folds the joined tax, currency and term columns into objects of their
 * own.
 */
import type { DocumentDebtor } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { type Sql, sql } from '../../database/sql.ts'

export type Customer = DocumentDebtor & { dbtr_limit: number | null }

/**
 * A debtor with what new documents copy of him, also a deleted one: his documents must still open. Whoever no longer sells
 * is given none, and nothing goes to an address that is no longer in use.
 */
export async function readDebtor(db: Db, number: number): Promise<Customer | undefined> {
  // The joined numbers repeat names from debtor.* and have to come after it to take their place;
  // they are null when the join finds no usable row.
  const row = await db.row(sql`select debtor.*, slmn_no as dbtr_salesman_no, dlto_no as dbtr_to_address
    from (${selectDebtor(number, true)}) debtor
    left join salemanmst on slmn_no = dbtr_salesman_no and slmn_flag = 1 and slmn_sys_delete_flag = 0
    left join deltoadressmst on dlto_no = dbtr_to_address and dlto_active = 1 and dlto_sys_delete_flag = 0`)
  return row && toCustomer(row)
}

/**
 * The left joins keep a debtor whose tax group, currency or term can't be found.
 */
export const selectDebtor = (number: unknown, mayBeDeleted = false): Sql => sql`
  select dbtr_no, dbtr_code, dbtr_name1, dbtr_name2, dbtr_address1, dbtr_address2, dbtr_address3, dbtr_address4,
    dbtr_off_tel, dbtr_fax, dbtr_email, dbtr_attention, dbtr_area_no, dbtr_to_address, dbtr_salesman_no, dbtr_acno,
    dbtr_term, dbtr_currency, dbtr_vat_group, dbtr_source, dbtr_job, dbtr_task, dbtr_price_category, dbtr_limit,
    vat_no, vat_type, vat_rate, crcy_rate, term_code, term_name1
  from debtormst left join vatmst on vat_no = dbtr_vat_group left join currencymst on crcy_no = dbtr_currency
    left join termmst on term_no = dbtr_term
  where dbtr_no = ${number} ${mayBeDeleted ? sql`` : sql`and dbtr_sys_delete_flag = 0`}`

/**
 * A rate of 0 still gives a Currency, since only null counts as none, whereas a vat_no of 0 gives
 * no TaxGroup.
 */
export function toCustomer({ vat_no, vat_type, vat_rate, crcy_rate, term_code, term_name1, ...debtor }: Row): Customer {
  return {
    ...debtor,
    TaxGroup: vat_no ? { vat_no, vat_type, vat_rate } : null,
    Currency: crcy_rate === null ? null : { crcy_rate },
    Term: term_code ? { term_code, term_name1 } : null,
  } as unknown as Customer
}
