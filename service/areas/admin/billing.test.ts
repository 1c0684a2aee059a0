import { createHmac } from 'node:crypto'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import type { Bill } from '../../../common/actions/admin/billing.ts'
import { sql } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let admin: Caller
beforeAll(async () => {
  tested = await openTestService({
    CHECKOUT_URL: 'https://pay.example',
    CHECKOUT_MERCHANT: 'M1',
    CHECKOUT_SECRET: 'key',
  })
  admin = await tested.signIn('admin')
})
afterEach(() => vi.useRealTimers())
afterAll(() => tested.close())

const billInfo = async (caller = admin) => (await caller.get('/api/CheckoutMethod/GetBillInfo')).body.result
const config = async (caller = admin) => (await caller.get('/api/CheckoutMethod/GetPaypalIPNConfig')).body.result
const customOf = (comp: number, bills: Bill[]) =>
  btoa(JSON.stringify({ comp, bills: bills.map(({ cpm_no }) => ({ cpm: cpm_no })) }))
const notify = async (reference: string, custom: string, amount: string, key = 'key') => {
  const signature = createHmac('sha256', key).update(`${reference}|${custom}|${amount}`).digest('hex')
  return (await tested.anyone.post('/public/api/Checkout/Notice', { reference, custom, amount, signature })).status
}

test('only a signed notice of the exact sum pays bills, and only once', async () => {
  const [trading, other] = tested.service.companies.list('DEMO')
  // The demo may have been made before a month's last midnight.
  vi.setSystemTime(`${(await admin.get('/api/Company/1')).body.comp_regdate}T12:00+08:00`)
  const before = await billInfo()
  const bills = [before.latestBill, ...before.overdueBills.rows]
  expect(bills.map((bill) => bill.cpm_final_price)).toEqual([5, 7.5])
  const custom = customOf(trading!.id, bills)
  expect([
    await notify('A', custom, '12.50', 'guessed'),
    await notify('A', custom, '12.49'),
    await notify('A', customOf(other!.id, bills), '12.50'),
    await notify('A', 'nonsense', '12.50'),
  ]).toEqual([403, 400, 400, 400])
  expect(await billInfo()).toEqual(before)

  expect(await Promise.all([notify('A', custom, '12.50'), notify('A', custom, '12.50')])).toEqual([200, 200])
  expect(await notify('B', custom, '0')).toBe(400)
  expect(await billInfo()).toMatchObject({
    currentBill: { cpm_payment_status: 0 },
    latestBill: { cpm_payment_status: 1 },
    overdueBills: { count: 0 },
  })
  expect((await admin.post('/api/CompanyPaymentHistories', { cpmh_reference: 'A' })).body.data.count).toBe(2)
})

test('only a demo company has the page that pays without money', async () => {
  const { urlValidation, comp_id } = await config()
  const path = new URL(urlValidation).pathname
  const custom = customOf(comp_id, [(await billInfo()).currentBill])
  expect((await tested.anyone.post(path, { custom, amount_1: '0.01', agreed: '0.01' })).body).toContain('Pay now')
  expect((await tested.anyone.post('/checkout/guessed', { custom })).status).toBe(404)
  expect(await config(await tested.signIn('reader'))).toBeNull()
  expect((await (await tested.signIn('staff')).get('/api/CheckoutMethod/GetBillInfo')).status).toBe(403)

  const { settings, companies } = tested.service
  const { checkout } = settings
  companies.find(comp_id)!.custId = 'REAL'
  expect((await tested.anyone.post(path, { custom })).status).toBe(404)
  expect(await config()).toEqual({ merchantId: 'M1', urlValidation: 'https://pay.example', comp_id })
  settings.checkout = undefined
  expect([await config(), await notify('C', custom, '5', '')]).toEqual([null, 403])
  settings.checkout = checkout
  await companies.reload()
})

test('a month is billed at its highest count, by the clock of the company, and fixed once paid', async () => {
  const { id, schema } = tested.service.companies.list('DEMO')[0]!
  const users = await tested.service.database.transaction(schema, async (db) => {
    await db.run(sql`delete from company_payments`)
    await db.run(sql`update usermst set user_active = 0 where user_no > 5`)
    return db.rows<{ user_no: number }>(sql`select user_no from usermst where user_no in (6, 7) order by 1`)
  })
  vi.useFakeTimers({ toFake: ['Date'] })
  const at = async (moment: string, user: number, user_active: number) => {
    vi.setSystemTime(`${moment}+08:00`)
    expect((await admin.put(`/api/User/${users[user]!.user_no}`, { user_active })).status).toBe(200)
  }
  vi.setSystemTime('2024-12-15')
  expect((await billInfo()).currentBill).toBeNull()
  await at('2025-01-31T23:58', 0, 1)
  await at('2025-01-31T23:59', 1, 1) // seven for a minute of January
  await at('2025-02-01T00:01', 1, 0) // and for a minute of February; six all March
  await at('2025-04-10T12:00', 0, 0) // five, which are free, all May
  await at('2025-06-02T12:00', 0, 1)
  expect(await notify('June', customOf(id, [(await billInfo()).currentBill]), '2.5')).toBe(200)
  await at('2025-06-03T12:00', 1, 1)
  vi.setSystemTime('2025-07-01T00:00+08:00')

  const { currentBill, latestBill, overdueBills } = await billInfo()
  const bills: Bill[] = [currentBill, latestBill, ...overdueBills.rows]
  expect(bills.map((bill) => [bill.cpm_created_date, bill.cpm_unit, bill.cpm_final_price])).toEqual([
    ['2025-07-01', 2, 5],
    ['2025-06-01', 1, 2.5],
    ['2025-04-01', 1, 2.5],
    ['2025-03-01', 1, 2.5],
    ['2025-02-01', 2, 5],
    ['2025-01-01', 2, 5],
  ])
})
