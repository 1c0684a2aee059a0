import { afterAll, beforeAll, expect, test } from 'vitest'
import { tableOf, tables } from '../../common/dictionary/dictionary.ts'
import type { Column, Table } from '../../common/dictionary/table.ts'
import type { Row } from '../core/call.ts'
import { asService } from '../areas/companies/equipCompany.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'
import { sql } from '../database/sql.ts'
import { whereConditions } from './conditions.ts'
import { insert } from './save.ts'

let service: TestService
let admin: Caller
let reader: Caller
let staff: Caller

beforeAll(async () => {
  service = await openTestService()
  ;[admin, reader, staff] = await Promise.all([
    service.signIn('admin'),
    service.signIn('reader'),
    service.signIn('staff'),
  ])
})
afterAll(() => service.close())

let counter = 0
const values: Partial<Record<Column['type'], (column: Column) => unknown>> = {
  code: () => `T${++counter}`,
  text: () => `Text ${++counter}`,
  email: () => `t${++counter}@kestrova.example`,
  integer: () => 50_000 + ++counter,
  decimal: () => 1.25,
  money: () => 10.5,
  date: () => '2026-12-26',
  dateTime: () => '2026-12-26T01:02:03.000Z',
  time: () => '08:30:00',
  choice: (column) => column.choices![0]![0],
  word: (column) => column.choices![0]![0],
}

/** A record with everything that must be filled; records that it refers to are made first. */
async function sampleOf(table: Table): Promise<Row> {
  const record: Row = {}
  for (const [name, column] of Object.entries(table.columns)) {
    if (!column.required && !(table.key.includes(name) && column.type !== 'serial')) continue
    record[name] = column.type === 'reference' ? await keyOfNew(column.to!) : values[column.type]?.(column)
  }
  if (table.writers === 'own') record[table.owner!] = 1 // admin himself
  if (table.entity === 'User') record.user_roles = '6' // a new one needs a role
  if (table.entity === 'WorkSchedule') record.ws_day_type1 = 254 // a work day needs its times
  if (table.entity === 'TimePattern') record.wpt_start_time_end = '17:30:00'
  if (table.entity === 'RoleComponentMap')
    Object.assign(record, { cp_tablename: 'bankmst', cp_fieldname: 'bank_officer' })
  // A tour can only have made a sale that is there.
  if (table.entity === 'TourSalesMapping') {
    const [bill] = await service.service.database.rows<Row>(sql`select hd_transno, hd_type1, hd_type2
      from company_1.bill_header where hd_doc = 'AR-BIL' and hd_active = 1 limit 1`)
    Object.assign(record, bill)
  }
  return record
}

async function keyOfNew(entity: string): Promise<unknown> {
  const table = tableOf(entity)!
  const sample = await sampleOf(table)
  const company = service.service.companies.list('DEMO')[0]!
  return (await asService(service.service, company, (call) => insert(call, table, sample)))[table.key.at(-1)!]
}

const pathOf = (table: Table, record: Row) =>
  `/api/${table.entity}/${table.key.map((key) => encodeURIComponent(String(record[key]))).join('/')}`

test.each(tables.filter(({ writers }) => writers !== 'calls').map((table) => [table.entity, table] as const))(
  '%s can be kept',
  async (entity, table) => {
    const sample = await sampleOf(table)
    const created = await admin.put(`/api/${entity}/`, sample)
    expect(created).toMatchObject({ status: 200, body: sample })
    const path = pathOf(table, created.body)
    expect(await admin.get(path)).toMatchObject({ status: 200, body: sample })

    const found = await admin.post(
      `/api/${entity}/`,
      Object.fromEntries(table.key.map((key) => [key, created.body[key]])),
    )
    expect(found.body.data).toMatchObject({ count: 1, rows: [{ [table.key[0]!]: expect.anything() }] })
    const options = await admin.get(
      `/api/SelectOptions/${entity}?limit=20&pk=${encodeURIComponent(created.body[table.key.at(-1)!])}`,
    )
    expect(options.body.data.map((row: Row) => row[table.key.at(-1)!])).toContain(created.body[table.key.at(-1)!])
    const exported = await admin.post(`/api/${entity}/Export`, { attributes: table.key.join(), limit: 1, offset: 5 })
    expect(exported.body.data.length).toBeGreaterThan(0)

    const free = Object.keys(table.columns).find(
      (name) =>
        table.columns[name]!.type === 'text' &&
        !table.columns[name]!.readOnly &&
        !table.key.includes(name) &&
        !table.unique?.flat().includes(name),
    )
    if (free) {
      expect((await admin.put(path, { [free]: 'Changed' })).body).toMatchObject({ ...sample, [free]: 'Changed' })
    }
    if (table.writers !== 'own') {
      expect((await reader.put(`/api/${entity}/`, sample)).status).toBe(403)
      expect((await reader.delete(path)).status).toBe(403)
    } else {
      for (const answer of [await staff.get(path), await staff.put(path, {}), await staff.delete(path)])
        expect([403, 404]).toContain(answer.status)
    }
    expect((await admin.delete(path)).status).toBe(200)
    expect((await admin.get(path)).status).toBe(404)
  },
)

test('Documents, ledgers and logs refuse the standard writes, secrets never leave', async () => {
  for (const table of tables.filter(({ writers }) => writers === 'calls')) {
    expect((await admin.put(`/api/${table.entity}/`, {})).status, table.entity).toBe(403)
  }
  for (const table of tables) {
    const secrets = Object.keys(table.columns).filter((name) => table.columns[name]!.type === 'secret')
    if (!secrets.length) continue
    const { status, body } = await admin.post(`/api/${table.entity}/`, { limit: 1 })
    if (status === 403) continue // nobody may read it at all
    for (const secret of secrets) expect(body.data.rows[0] ?? {}).not.toHaveProperty(secret)
    expect((await admin.post(`/api/${table.entity}/Export`, { attributes: secrets[0] })).status).toBe(400)
    const probe = encodeURIComponent(JSON.stringify({ $or: [{ [secrets[0]!]: { $like: 'a%' } }] }))
    for (const wish of [`attributes=${secrets[0]}`, `group=${secrets[0]}`, `where=${probe}`])
      expect((await admin.get(`/api/SelectOptions/${table.entity}?${wish}`)).status, wish).toBe(400)
    expect(() => whereConditions(table, { [secrets[0]!]: { $like: 'a%' } })).toThrow('can not be read')
  }
})

test('Who lacks the right is refused, whatever he calls', async () => {
  expect((await staff.post('/api/Bank/')).status).toBe(403)
  expect((await staff.put('/api/Bank/', { bank_code: 'X', bank_name: 'X' })).status).toBe(403)
  expect((await staff.get('/api/SelectOptions/Bank')).status).toBe(403)
  expect((await service.anyone.post('/api/Bank/')).status).toBe(401)
  expect(
    (await service.anyone.put('/public/api/UserResetPassword/', { user_email: 'x'.repeat(1_100_000) })).status,
  ).toBe(401)
  // He may pick an employee for a request, but not read about him.
  const [colleague] = (await staff.get('/api/SelectOptions/Employee?limit=1')).body.data
  expect(colleague).toMatchObject({ emp_code: expect.any(String), emp_deptid: expect.any(Number) })
  expect(Object.keys(colleague).filter((field) => /religion|race|salary|marital/.test(field))).toEqual([])
  for (const wish of [
    `where=${encodeURIComponent('{"emp_religionid":1}')}`,
    'attributes=emp_maxsalary',
    'orderColumn=emp_maxsalary',
  ]) {
    expect((await staff.get(`/api/SelectOptions/Employee?${wish}`)).status, wish).toBe(400)
  }
  // What people keep for themselves stays theirs, also when its key is named.
  const widgets = (await staff.get('/api/SelectOptions/UserWidgetMap?pk=1,2,4')).body.data
  expect(new Set(widgets.map((row: Row) => row.uwm_user_no)).size).toBe(1)
  expect((await service.anyone.get('/api/Unknown/1')).status).toBe(404)
})

test('Bad input is refused with the fields it is about and changes nothing', async () => {
  const before = (await admin.post('/api/Bank/')).body.data.count
  const cases: [Row, number, string[]][] = [
    [{ bank_name: 'No code' }, 400, ['bank_code']],
    [{ bank_code: 'B1', bank_name: '  ' }, 400, ['bank_name']],
    [{ bank_code: 'X'.repeat(21), bank_name: 'Long' }, 400, ['bank_code']],
    [{ bank_code: 'B1', bank_name: 'Nowhere', bank_country_no: 99_999 }, 400, ['bank_country_no']],
    [{ bank_code: 'B1', bank_name: 'Words', bank_sorting: 'first' }, 400, ['bank_sorting']],
  ]
  for (const [record, status, fields] of cases)
    expect(await admin.put('/api/Bank/', record)).toMatchObject({ status, body: { fields } })
  expect((await admin.post('/api/Bank/')).body.data.count).toBe(before)

  for (const fields of [
    { orderColumn: 'bank_code; drop table bankmst' },
    { orderColumn: 'bank_code', orderDirection: 'sideways' },
    { limit: 'many' },
  ]) {
    expect((await admin.post('/api/Bank/', fields)).status).toBe(400)
  }
  const where = (condition: Row) => `/api/SelectOptions/Bank?where=${encodeURIComponent(JSON.stringify(condition))}`
  for (const condition of [
    { 'bank_code = 1 or 1': 1 },
    { constructor: null },
    { bank_no: { constructor: 1 } },
    { $or: [] },
    { bank_name: 'a\0' },
  ]) {
    expect((await admin.get(where(condition))).status, JSON.stringify(condition)).toBe(400)
  }
  expect((await admin.post('/api/Bank/', { q: 'a\0' })).status).toBe(400)
  expect((await admin.post('/api/Bank/', { constructor: 'x', limit: 1 })).body.fields).toEqual(['constructor'])
  expect((await admin.put('/api/BulkCreate/Bank', [null])).status).toBe(400)
  expect((await admin.get('/api/User/Activation/Get/99999999999')).status).toBe(400)
  expect((await service.anyone.post('/oauth/token', { grant_type: 'client_credentials', client_id: 'x' })).status).toBe(
    400,
  )
  expect((await service.anyone.put('/oauth/token')).status).toBe(404)
  expect((await admin.post('/api/Bank/', { bank_name: "'; drop table bankmst; --" })).body.data).toEqual({
    rows: [],
    count: 0,
  })
})

test('A code is taken once, whatever its case, until its record is deleted', async () => {
  const bank = { bank_code: 'Dup', bank_name: 'First' }
  const { body } = await admin.put('/api/Bank/', bank)
  expect(await admin.put('/api/Bank/', { ...bank, bank_code: 'DUP' })).toMatchObject({
    status: 409,
    body: { error_description: 'Validation error', fields: ['bank_code'] },
  })
  await admin.delete(`/api/Bank/${body.bank_no}`)
  expect((await admin.put('/api/Bank/', bank)).status).toBe(200)
})

test('A write that is sent again is carried out once', async () => {
  const write = () =>
    admin.put('/api/Bank/', { bank_code: 'Once', bank_name: 'Once' }, { 'idempotency-key': 'one-and-the-same' })
  const answers = await Promise.all([write(), write(), write()])
  expect(answers.map(({ status }) => status)).toEqual([200, 200, 200])
  expect(new Set(answers.map(({ body }) => body.bank_no)).size).toBe(1)
})

test('Searches find what people type', async () => {
  for (const [code, name] of [
    ['SRC1', 'Harbour Savings 100%'],
    ['SRC2', 'ธนาคารกรุงไทย'],
    ['SRC3', '马来亚银行 Đông Á'],
  ])
    await admin.put('/api/Bank/', { bank_code: code, bank_name: name })
  const find = async (fields: Row) =>
    (await admin.post('/api/Bank/', fields)).body.data.rows.map((row: Row) => row.bank_code)
  expect(await find({ q: 'savings harb' })).toEqual(['SRC1'])
  expect(await find({ q: '0%' })).toEqual(['SRC1'])
  expect(await find({ q: 'กรุงไทย' })).toEqual(['SRC2'])
  expect(await find({ bank_name: '亚银' })).toEqual(['SRC3'])
  expect(await find({ bank_name: 'harbour SAV' })).toEqual(['SRC1'])
  expect(await find({ bank_name: 'đÔng á' })).toEqual(['SRC3'])
  expect(await find({ q: 'src', orderColumn: 'bank_code', orderDirection: 'DESC', limit: 2 })).toEqual(['SRC3', 'SRC2'])
  // Empty values come last either way.
  await admin.put('/api/Bank/', { bank_code: 'SRC4', bank_name: 'Coast', bank_country_no: 1 })
  for (const orderDirection of ['ASC', 'DESC'])
    expect((await find({ q: 'src', orderColumn: 'bank_country_no', orderDirection }))[0]).toBe('SRC4')
})

test("An instant that is sent for a date means the company's day; midnight of UTC is the day that it names", async () => {
  const cases: [sent: string, day: string][] = [
    // Midnight in Kuala Lumpur, as a browser there writes it.
    ['2026-11-30T16:00:00.000Z', '2026-12-01'],
    ['2026-12-01T00:00:00+08:00', '2026-12-01'],
    ['2026-12-01T15:59:59Z', '2026-12-01'],
    ['2026-12-01T00:00:00.000Z', '2026-12-01'],
    ['2026-12-01 23:30:00', '2026-12-01'],
    ['2026-12-1', '2026-12-01'],
  ]
  const { emp_id } = (await admin.put('/api/Employee/', { emp_code: 'NOON', emp_firstname: 'Noon' })).body
  for (const [emp_datejoined, day] of cases) {
    const { body } = await admin.put(`/api/Employee/${emp_id}`, { emp_datejoined })
    const found = (await admin.post('/api/Employee/', { emp_datejoined, emp_id })).body.data.count
    expect([emp_datejoined, body.emp_datejoined, found]).toEqual([emp_datejoined, day, 1])
  }
})
