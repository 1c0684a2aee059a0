import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Row } from '../../core/call.ts'
import type { Language } from '../../core/mailTexts.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { standardRecords } from './standardRecords.ts'
import { translateName } from './standard/words.ts'

/** What differs between the countries in which a company registers. */
interface Country {
  code: string
  currency: string
  /** Percent of the tax on a whole bill. */
  billTax: string
}

const malaysia: Country = { code: 'MY', currency: 'MYR', billTax: '8' }
const countries = new Map<string, Country>([['Asia/Bangkok', { code: 'TH', currency: 'THB', billTax: '7' }]])

export const countryOf = (timeZone: string): Country => countries.get(timeZone) ?? malaysia

/** The standard records as a company of that time zone and language starts with them. */
export function localRecords(timeZone: string, language: Language): Records[] {
  const { currency, billTax } = countryOf(timeZone)
  const currencies = standardRecords.flatMap(({ Currency = [] }) => Currency)
  const ownRate = Number(currencies.find(({ crcy_code }) => crcy_code === currency)!.crcy_rate)
  const settings: Readonly<Record<string, string>> = {
    INV_AR_BILL_TAX_DEFAULT: billTax,
    credit_limit: '1',
    dbtr_price_category: '1',
  }
  const inCountry = (row: Row): Row => {
    if (row.crcy_rate) return { ...row, crcy_rate: (Number(row.crcy_rate) / ownRate).toPrecision(3) }
    const own = row.glob_name && settings[row.glob_name as string]
    return own ? { ...row, glob_var_value: own } : row
  }
  return standardRecords.map((records) =>
    Object.fromEntries(
      Object.entries(records).map(([entity, rows]) => [
        entity,
        rows.map((row) => inLanguage(entity, inCountry(row), language)),
      ]),
    ),
  )
}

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
