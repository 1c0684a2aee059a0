import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { countryAt } from '../../../common/rules/countryAt.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Language } from '../../core/mailTexts.ts'
import { sql } from '../../database/sql.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { tellOfUpdate } from '../access/tellOfUpdate.ts'
import { standardRecords } from './standardRecords.ts'
import { translateName } from './standard/words.ts'

/** What differs between the countries in which a company registers. */
interface Country {
  currency: string
  /** Percent of the tax on a whole bill. */
  billTax: string
  /**
   * Tax code of expenses that suppliers tax; exempt where nothing of that can be claimed back, so that all of it is an
   * expense. Null where the company has to make its own: the cash book then asks for one rather than book a wrong tax.
   */
  expenseTax: string | null
}

const countries: Readonly<Record<string, Country>> = {
  MY: { currency: 'MYR', billTax: '8', expenseTax: 'EP' },
  TH: { currency: 'THB', billTax: '7', expenseTax: 'VI7' },
  SG: { currency: 'SGD', billTax: '9', expenseTax: null },
  BN: { currency: 'BND', billTax: '0', expenseTax: 'EP' },
  CN: { currency: 'CNY', billTax: '13', expenseTax: null },
  ID: { currency: 'IDR', billTax: '11', expenseTax: null },
  VN: { currency: 'VND', billTax: '10', expenseTax: null },
}

/** What the chart of accounts, and older versions, give such expenses, with its rate. */
const suppliersTaxes: Readonly<Record<string, number>> = { TX: 6, TX8: 8 }

/** Currencies that only the companies of their country start with. */
const ownCurrencies = rowsOf('crcy_code crcy_name1 crcy_rate', [
  ['BND', 'Brunei Dollar', '3.25'],
  ['IDR', 'Indonesian Rupiah', '0.00027'],
  ['VND', 'Vietnamese Dong', '0.00017'],
])

/** The standard records as a company of that time zone and language starts with them. */
export function localRecords(timeZone: string, language: Language): Records[] {
  const { currency, billTax, expenseTax } = countries[countryAt(timeZone)]!
  const isOwn = ({ crcy_code }: Row) => crcy_code === currency
  const added = ownCurrencies.filter(isOwn)
  const currencies = [...standardRecords.flatMap(({ Currency = [] }) => Currency), ...added]
  const ownRate = Number(currencies.find(isOwn)!.crcy_rate)
  const settings: Readonly<Record<string, string>> = {
    INV_AR_BILL_TAX_DEFAULT: billTax,
    credit_limit: '1',
    dbtr_price_category: '1',
  }
  const inCountry = (row: Row): Row => {
    if (row.crcy_rate) return { ...row, crcy_rate: shorten(Number(row.crcy_rate) / ownRate) }
    if ((row.acct_input_tax as string) in suppliersTaxes)
      return { ...row, acct_input_tax: expenseTax, acct_vatable: Number(expenseTax !== null) }
    const own = row.glob_name && settings[row.glob_name as string]
    return own ? { ...row, glob_var_value: own } : row
  }
  return standardRecords.map((records) =>
    Object.fromEntries(
      Object.entries(records).map(([entity, rows]) => [
        entity,
        [...rows, ...(entity === 'Currency' ? added : [])].map((row) => inLanguage(entity, inCountry(row), language)),
      ]),
    ),
  )
}

/**
 * Older versions claimed Malaysia's taxes on expenses back in every country, where no one gives them back. One that has
 * another rate by now is the company's own.
 */
export async function mendExpenseTaxes(call: Call): Promise<void> {
  const { expenseTax } = countries[countryAt(call.session.company.timeZone)]!
  const count = await call.db.run(sql`
    update accountmst set acct_input_tax = own.no, acct_vatable = (own.no is not null)::integer
    from vatmst, json_each_text(${JSON.stringify(suppliersTaxes)}::json) as taxes,
      (select min(vat_no) as no from vatmst where vat_code = ${expenseTax} and vat_sys_delete_flag = 0) own
    where vat_no = acct_input_tax and vat_code = key and vat_rate = value::numeric`)
  if (count) await tellOfUpdate(call, '/Accounting/Master/AccountListing', haveOthers, { count })
}

const haveOthers =
  'Expense accounts that have another tax code since this update: {{count}}. They claimed back a tax that is not given back in your country. Please check them.'

/** Three digits are enough to begin with, and the column has room for eight decimals. */
const shorten = (rate: number) => String(Number(rate.toPrecision(3)))

/** Names are translated; the English one becomes the second, where a record has room for it. */
export function inLanguage(entity: string, row: Row, language: Language): Row {
  // Widgets are named in each user's language.
  if (language === 'en' || entity === 'QelWidget') return row
  const { prefix, columns } = tableOf(entity)!
  const local = { ...row }
  for (const field of ['name1', 'name', 'desc', 'note', 'display_name'].map((part) => prefix + part)) {
    const name = translateName(entity, row[field], language)
    if (!name) continue
    local[field] = name
    if (field.endsWith('name1') && `${prefix}name2` in columns) local[`${prefix}name2`] ??= row[field]
  }
  return local
}
