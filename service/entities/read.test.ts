/*
 * Calls listings, searches and exports as the admin, against one service that all tests share and
 * that is closed after the last. A test that needs exact rows therefore fills its table itself.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Caller, type TestService, openTestService } from '../testing/openTestService.ts'
import type { Row } from '../core/call.ts'

let test: TestService
let admin: Caller

beforeAll(async () => {
  test = await openTestService()
  admin = await test.signIn('admin')
})
afterAll(() => test.close())

it('lists documents from the newest, unless the list is sorted by hand', async () => {
  await test.service.database.script(`delete from company_1.middle_receipt_ack;
    insert into company_1.middle_receipt_ack (ra_receipt_date, ra_receipt_amount)
    values ('2026-03-01', 3), ('2026-03-09', 1), ('2026-03-05', 2)`)
  const daysOf = async (fields = {}) => {
    const { rows } = (await admin.post('/api/MiddleReceiptAck/', fields)).body.data
    // Dates in lists arrive as midnight UTC, so characters 8 and 9 of 2026-03-09T00:00:00.000Z
    // give 09.
    return rows.map((row: { ra_receipt_date: string }) => row.ra_receipt_date.slice(8, 10))
  }
  expect(await daysOf()).toEqual(['09', '05', '01'])
  // Amounts 1, 2, 3 ascend; the table's descending default ends once a column is named.
  expect(await daysOf({ orderColumn: 'ra_receipt_amount' })).toEqual(['09', '05', '01'])
  expect(await daysOf({ orderColumn: 'ra_receipt_date' })).toEqual(['01', '05', '09'])
})

it('refuses more keys than the database takes, in one field or in several', async () => {
  const keys = (count: number) => Array<number>(count).fill(1).join(',')
  const search = async (fields: Row) => (await admin.post('/api/Bank/', fields)).status
  expect(await search({ bank_no: keys(60_000) })).toBe(200)
  // Repeated keys count too: all 70,000 are 1.
  expect(await search({ bank_no: keys(70_000) })).toBe(400)
  // Each list would pass alone; together they make 80,000.
  expect(await search({ bank_no: keys(40_000), bank_country_no: keys(40_000) })).toBe(400)
})

it('is not held up by a search for megabytes of text', async () => {
  // An underscore is a wildcard in LIKE patterns; the timeout catches slow matching.
  expect((await admin.post('/api/Product/', { prdt_name1: '_'.repeat(20_000_000) })).status).toBe(200)
  expect((await admin.post('/api/Product/', { q: `${'.'.repeat(500_000)}x` })).status).toBe(200)
}, 60_000)

it('exports a column once, however often it is asked for', async () => {
  // PostgreSQL selects at most 1664 columns, so 2000 repeats must be merged first.
  const { status, body } = await admin.post('/api/Bank/Export', { attributes: Array(2000).fill('bank_code').join(',') })
  expect([status, Object.keys(body.data[0])]).toEqual([200, ['bank_code']])
})
