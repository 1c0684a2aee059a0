import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { tableOf, tables } from './dictionary.ts'
import { formOf, unreadFieldsOf } from './formOf.ts'

it('puts the twins of the fields that count into the last panel, and loses none', () => {
  const debtor = tableOf('Debtor')!
  const form = Object.values(formOf(debtor))
  expect(form.at(-1)).toEqual(expect.arrayContaining(['dbtr_tax', 'dbtr_flag', 'dbtr_disc4', 'dbtr_currency']))
  expect(form.slice(0, -1).flat()).toEqual(expect.arrayContaining(['dbtr_vat_group', 'dbtr_acc_active']))
  expect(form.flat().toSorted()).toEqual(Object.values(debtor.groups!).flat().toSorted())
})

/** Documents copy these, but no figure follows from them. */
const copied = ['dbtr_currency', 'crdt_currency']

it('calls no field unread that a rule, a screen or a listing reads', () => {
  const code = ['service/areas', 'client/screens', 'client/partials', 'common/rules'].flatMap((name) => {
    const folder = join(import.meta.dirname, '../..', name)
    return readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.tsx?$/.test(file) && !/\.test\.|standard|sample/.test(file))
      .map((file) => readFileSync(join(folder, file), 'utf8'))
  })
  const words = new Set(code.join(' ').match(/\w+/g))
  // What debtors and creditors have alike is read under its name without their prefixes.
  const alike = new Set(Array.from(code.join(' ').matchAll(/column\('(\w+)'\)/g), ([, name]) => name))
  const read = tables.flatMap((table) =>
    unreadFieldsOf(table).filter(
      (field) =>
        (words.has(field) && !copied.includes(field)) ||
        (/^(Debtor|Creditor)$/.test(table.entity) && alike.has(field.slice(table.prefix.length))) ||
        table.columns[field]!.required ||
        table.list?.includes(field),
    ),
  )
  expect(read).toEqual([])
})
