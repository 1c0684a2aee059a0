import type { Action, Field, Resource } from '../../common/actions/action.ts'
import { tableOf, tables } from '../../common/dictionary/dictionary.ts'
import { labelOf } from '../../common/dictionary/labels.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { labelIn } from '../../common/dictionary/words/labelIn.ts'
import { areas } from '../areas/areas.ts'
import type { Language } from '../core/mailTexts.ts'

/**
 * Texts for what a refusal names, by name: of a field its label in the caller's language, of anything else, such as a
 * person or a document, the name itself. A field that no screen shows has none. `entity`: whose record was refused.
 */
export function labelFields(names: readonly string[], language: Language, entity = ''): Record<string, string> {
  const texts = names.flatMap((name) => {
    const text = textOf(name, language, tableOf(entity))
    return text ? [[name, text] as const] : []
  })
  return Object.fromEntries(texts)
}

function textOf(name: string, language: Language, table: Table | undefined): string | undefined {
  // Fields of a record in a list come with its place: "bills.1.details.0.dt_qty".
  const path = name.replace(/\.\d+(?=\.|$)/g, '')
  const field = path.split('.').at(-1)!
  const english =
    own.get(path) ?? own.get(field) ?? (table && field in table.columns ? labelOf(table, field) : columns.get(field))
  // The number of a record tells its user nothing.
  if (english && /^(No\.?|Id)$/i.test(english)) return undefined
  if (english) return labelIn(language, english, path) ?? english
  if (sent.has(field)) return areWordsKnown(toWords(field)) ? labelIn(language, toWords(field)) : undefined
  return name.replace(/\b(\d{4})-(\d\d)-(\d\d)\b/g, '$3/$2/$1')
}

/** Labels of fields whose name says something else, or too little. */
const own = new Map(
  Object.entries({
    'bills.hd_customer': 'Creditor',
    bill_discount_by_percent: 'Bill Discount%',
    company: 'Business name (Legal name)',
    day: 'Date',
    dateto: 'Date To',
    dt_percent: 'Disc (%)',
    dt_price: 'Unit Price',
    dt_price_net: 'Discount Amount',
    email: 'E-mail address (Administrator)',
    employees: 'Employee',
    file: 'File',
    hd_customer: 'Debtor',
    hd_discount: 'Bill Discount',
    account_no: 'Bank Account',
    region: 'Server Location',
    store_no: 'Store',
    workDate: 'Date',
  }),
)

/** Whether the word lists of all languages have a text. */
const areWordsKnown = (text: string) => (['th', 'zh'] as const).every((language) => labelIn(language, text))

/** Label of each column, where several tables have it that of the table which says most about it. */
const columns = new Map(
  tables
    .flatMap((table) =>
      Object.entries(table.columns).map(([name, { label }]) => ({
        name,
        label: labelOf(table, name),
        weight: label ? 2 : name.startsWith(table.prefix) ? 1 : 0,
      })),
    )
    .toSorted((one, other) => one.weight - other.weight)
    .map(({ name, label }) => [name, label]),
)

/** Names of all fields that calls take. */
const sent = new Set(
  areas.flatMap(({ resources }) =>
    Object.values<Resource>(resources).flatMap((actions) =>
      Object.values(actions).flatMap(({ input }: Action) => namesIn(input ?? {})),
    ),
  ),
)

function namesIn(field: Field): string[] {
  if (typeof field === 'string') return []
  if (Array.isArray(field)) return namesIn(field[0])
  return Object.entries(field).flatMap(([name, value]) => [name, ...namesIn(value)])
}

/** "dateFrom" and "date_from" as "Date From". */
const toWords = (name: string) =>
  name
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .split(/[ _]+/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ')
