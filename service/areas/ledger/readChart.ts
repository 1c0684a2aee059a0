import { standardAccounts } from '../../../common/rules/standardAccounts.ts'
import type { Db } from '../../database/database.ts'
import { fixed, sql } from '../../database/sql.ts'

/** Where a company's amounts go. */
export interface Chart {
  standard: Record<keyof typeof standardAccounts, number>
  /** Accounts of the tax groups that have one, by their numbers. */
  ofTaxGroup: Readonly<Record<number, number | undefined>>
  /** Accounts of the sales bills' types that have one, by their names. */
  ofBillType: Readonly<Record<string, number | undefined>>
  timeZone: string
}

/** Reads the accounts that postings need. */
export const readChart = async (db: Db): Promise<Chart> => (await db.row<Chart>(selectChart()))!

const selectChart = fixed(
  'select chart',
  sql`select
    (select json_object_agg(key, acct_no) from json_each_text(${JSON.stringify(standardAccounts)}::json)
      join accountmst on acct_code = value and acct_sys_delete_flag = 0) as standard,
    (select coalesce(json_object_agg(vat_no, vat_acno), '{}') from vatmst where vat_acno is not null) as "ofTaxGroup",
    (select coalesce(json_object_agg(bilctrl_name, bilctrl_gl_acc), '{}') from bill_control
      where bilctrl_doc = 'AR-BIL' and bilctrl_gl_acc is not null) as "ofBillType",
    (select time_zone from kestrova.companies where schema = current_schema()) as "timeZone"`,
)
