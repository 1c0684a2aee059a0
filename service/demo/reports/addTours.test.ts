import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

test('tours of four agencies and eight guides have shopped, and only the reader has an outlet', async () => {
  const [accounts, reader] = await Promise.all(
    ['accounts', 'reader'].map((login) => service.signIn(login, 'Kestrova Retail')),
  )
  const { data } = (await accounts!.get('/api/BillHeader/TourAgencySales/2000-01-01/2999-12-31/0/0')).body
  expect(['agency', 'tourguide'].map((field) => new Set(data.map((row: Row) => row[field])).size)).toEqual([4, 8])
  const outlets = await Promise.all([accounts!, reader!].map((user) => user.get('/api/MappingValue/Store')))
  expect(outlets.map(({ body }) => body.data.map((row: Row) => row.st_code))).toEqual([['MLK', 'PNG', 'SRJ'], ['SRJ']])
})

test.each(['Kestrova Trading', 'Kestrova Retail'])(
  '%s has bought on the day it was made, and awaits no goods that no user could have ordered',
  async (name) => {
    const accounts = await service.signIn('accounts', name)
    const { comp_regdate } = (await (await service.signIn('admin', name)).get('/api/Company/1')).body
    expect(
      (await accounts.get(`/api/BillDetail/Purchase/ByDate/Transaction/${comp_regdate}`)).body.data.count,
    ).toBeGreaterThan(0)
    for (const { st_no } of (await accounts.post('/api/Store/')).body.data.rows) {
      const { rows } = (await accounts.post('/api/Product/StockBalance', { st_no, limit: 1000 })).body.data
      expect(rows.length).toBeGreaterThan(0)
      expect(rows.some((row: Record<string, number>) => row.availability! > row.prdt_bal! - row.so_qty!)).toBe(false)
    }
  },
)
