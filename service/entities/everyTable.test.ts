import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { tables, tableOf } from '../../common/dictionary/dictionary.ts'
import type { Column, ColumnType, Table } from '../../common/dictionary/table.ts'
import type { Row } from '../core/call.ts'
import { join, name, names, sql } from '../database/sql.ts'
import { type Caller, type TestService, openTestService } from '../testing/openTestService.ts'

let test: TestService
let admin: Caller

beforeAll(async () => {
  test = await openTestService()
  admin = await test.signIn('admin')
})
afterAll(() => test.close())

const kept = tables.filter((table) => table.modules && (table.writers ?? 'routes') === 'routes')

describe('every kind of master record', () => {
  it.each(kept.map((table) => [table.entity, table] as const))('%s is created, found, changed, exported and deleted', async (entity, table) => {
    const record = await sampleOf(table)
    const created = await admin.put(`/api/${entity}/`, record)
    expect(created).toMatchObject({ status: 200, body: comparable(table, record) })

    const address = `/api/${entity}/${table.key.map((key) => encodeURIComponent(created.body[key])).join('/')}`
    const keys = Object.fromEntries(table.key.map((key) => [key, created.body[key]]))
    expect(await admin.get(address)).toMatchObject({ status: 200, body: keys })
    expect((await admin.post(`/api/${entity}/`, keys)).body.data.count).toBe(1)
    expect((await admin.post(`/api/${entity}/Export`, { ...keys, attributes: table.list!.join() })).body.data).toHaveLength(1)
    expect((await admin.get(`/api/SelectOptions/${entity}?limit=20&pk=${encodeURIComponent(created.body[table.key.at(-1)!])}`)).status).toBe(200)

    const text = Object.keys(table.columns).find((name) => table.columns[name]!.type === 'text' && !table.columns[name]!.readOnly && !table.key.includes(name))
    if (text) expect(await admin.put(address, { [text]: 'changed' })).toMatchObject({ status: 200, body: { ...keys, [text]: 'changed' } })
    expect((await admin.delete(address)).status).toBe(200)
    expect((await admin.get(address)).status).toBe(404)
  })
})

let number = 700

/** A record with what its form asks for, references to records that exist. */
async function sampleOf(table: Table): Promise<Row> {
  number++
  const needed = Object.entries(table.columns).filter(
    ([name, column]) => column.type !== 'serial' && !column.readOnly && (column.required || table.key.includes(name)),
  )
  const values = await Promise.all(
    needed.map(async ([name, column]) => [name, column.type === 'reference' ? await keyOfSome(column.to!) : samples[column.type]?.(column)] as const),
  )
  return Object.fromEntries(values)
}

async function keyOfSome(entity: string): Promise<unknown> {
  const table = tableOf(entity)!
  const key = table.key.at(-1)!
  const [known] = (await admin.get(`/api/SelectOptions/${entity}?limit=1`)).body.data as Row[]
  if (known) return known[key]
  const record = await sampleOf(table)
  if (table.writers !== 'calls') return (await admin.put(`/api/${entity}/`, record)).body[key]
  const [laidIn] = await test.service.database.rows<Row>(
    sql`insert into ${name('company_1')}.${name(table.table)} (${names(Object.keys(record))}) values (${join(Object.values(record).map((value) => sql`${value}`))}) returning ${name(key)}`,
  )
  return laidIn![key]
}

const samples: Partial<Record<ColumnType, (column: Column) => unknown>> = {
  integer: () => number,
  decimal: () => 1.25,
  money: () => 10.5,
  code: () => `T${number}`,
  text: () => `Text ${number}`,
  note: () => 'Note',
  email: () => `t${number}@example.com`,
  phone: () => '03-5550 0118',
  flag: () => 1,
  date: () => '2026-03-01',
  time: () => '08:30:00',
  choice: ({ choices }) => choices![0]![0],
  word: ({ choices }) => choices![0]![0],
}

const comparable = (table: Table, record: Row) => Object.fromEntries(Object.entries(record).filter(([name]) => table.columns[name]!.type !== 'secret'))
