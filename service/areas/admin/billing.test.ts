/*
 * Checks how the service bills a company for its active users and takes signed notices of payment.
 * The tests set a false clock, switch users on and off or send notices, then read the bills
 * through the routes and compare units, sums and credit. The first five users are free and each
 * further one costs 2.5 a month. Tests that count from nothing first empty both payment tables and
 * reset the users, since all of them share one service and its demo company.
 */
import { createHmac } from 'node:crypto'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import type { Bill } from '../../../common/actions/admin/billing.ts'
import { owedOf } from '../../../common/rules/owedOf.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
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
// The clock is false for the whole process, so a test that left it so would move the dates of the
// next one.
afterEach(() => vi.useRealTimers())
afterAll(() => tested.close())

const billInfo = async (caller = admin) => (await caller.get('/api/CheckoutMethod/GetBillInfo')).body.result
const config = async (caller = admin) => (await caller.get('/api/CheckoutMethod/GetPaypalIPNConfig')).body.result
/**
 * The text that travels with a payment and comes back in its notice: which company pays and for
 * which bills, as JSON in base64.
 */
const customOf = (comp: number, bills: Bill[] = []) =>
  btoa(JSON.stringify({ comp, bills: bills.map(({ cpm_no }) => ({ cpm: cpm_no })) }))
/**
 * Signs like the checkout does, with an HMAC over reference, custom and amount joined by bars. All
 * three must be sent exactly as signed, so the amount stays text: '2.5' and '2.50' have different
 * signatures. Another key gives a notice that must be refused.
 */
const notify = async (reference: string, custom: string, amount: string, key = 'key') => {
  const signature = createHmac('sha256', key).update(`${reference}|${custom}|${amount}`).digest('hex')
  return (await tested.anyone.post('/public/api/Checkout/Notice', { reference, custom, amount, signature })).status
}
const demo = () => tested.service.companies.list('DEMO')[0]!
const inDemo = <T>(work: (db: Db) => Promise<T>) => tested.service.database.transaction(demo().schema, work)

/** What is owed, in all and of each bill, the newest first, the credit, and the payments of the history, which the log must tell too, each once. */
async function readState() {
  const { currentBill, latestBill, overdueBills, credit } = await billInfo()
  // Without a bill for this month or an earlier one, currentBill or latestBill is null and drops
  // out here.
  const bills: Bill[] = [currentBill, latestBill, ...overdueBills.rows].filter(Boolean)
  // The status must agree with the sums at each step: 1 if a bill is paid in full, otherwise 0.
  for (const bill of bills) expect(bill.cpm_payment_status).toBe(bill.cpm_paid === bill.cpm_final_price ? 1 : 0)
  const payments: Row[] = (await admin.post('/api/CompanyPaymentHistories/', { limit: 100 })).body.data.rows
  const logged: Row[] = (await admin.post('/api/AuditHeader/', { module: 'CompanyPaymentHistories', limit: 100 })).body
    .data.rows
  const named = payments.map((row) => `${String(row.cpmh_reference)} : $${Number(row.cpmh_amount).toFixed(2)}`)
  expect(logged.map(({ remark }) => String(remark)).toSorted()).toEqual(named.toSorted())
  const paid = await inDemo((db) => db.row<{ sum: number }>(sql`select sum(cpm_paid) from company_payments`))
  // Adds in whole cents, as decimals such as 0.1 + 0.2 do not add up exactly. A sum over no bills
  // comes as null, which Number turns into 0.
  const sumOf = (amounts: unknown[]) => amounts.reduce((sum: number, cents) => sum + Math.round(Number(cents) * 100), 0)
  // No money may get lost or appear: all payments together equal what the bills have taken plus
  // the credit.
  expect(sumOf(payments.map((row) => row.cpmh_amount))).toBe(sumOf([paid!.sum, credit]))
  const owed = sumOf(bills.map((bill) => bill.cpm_final_price)) - sumOf(bills.map((bill) => bill.cpm_paid))
  return { owed: owed / 100, credit, payments: payments.length, open: bills.map((bill) => owedOf(bill).toNumber()) }
}

test('every signed payment is kept once and settles bills, whatever was owed when it came', async () => {
  const custom = customOf(demo().id)
  const users = await inDemo(async (db) => {
    await db.run(sql`truncate company_payments, company_payment_histories`)
    await db.run(sql`update usermst set user_active = 0 where user_no > 5`)
    return db.rows<{ user_no: number }>(sql`select user_no from usermst where user_no > 5 order by 1`)
  })
  // Just Date is replaced. With false timers too, whatever waits for one, in the service or its
  // database client, would hang.
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime('2025-03-10T12:00+08:00')
  const add = async () => {
    expect((await admin.put(`/api/User/${users.shift()!.user_no}`, { user_active: 1 })).status).toBe(200)
  }
  // Gives back a function, so that the notices go out when their step is reached and not while the
  // table is built. Those of one step are sent at the same moment, to show that two copies of a
  // notice can not both be kept.
  const tell =
    (...notices: [reference: string, amount: string][]) =>
    async () => {
      const told = await Promise.all(notices.map(([reference, amount]) => notify(reference, custom, amount)))
      expect(told).toEqual(notices.map(() => 200))
    }
  // Each step goes on from the one before. The second user brings the March bill to 5.00, of which
  // 3.01 is paid, so 1.99 is owed. B counts once, as 1.49 and 1.490 are equal, but C with -6.00 is
  // a new payment, because its amount differs. Those 6.00 first reopen the 4.50 paid on April and
  // then 1.50 of March. F settles the 1.50 of March first and leaves 0.01 of April open.
  const steps: [string, () => unknown, owed: number, credit: number, payments: number, open?: number[]][] = [
    ['a company without bills pays', tell(['A', '3.01']), 0, 3.01, 1],
    ['its first bill takes from the credit', add, 0, 0.51, 1],
    ['the paid bill owes what it grows by', add, 1.99, 0, 1],
    ['a notice of an earlier sum', tell(['B', '1.49']), 0.5, 0, 2],
    ['the same again', tell(['B', '1.490']), 0.5, 0, 2],
    ['two at one moment, one of them twice', tell(['C', '2.5'], ['D', '2.50'], ['C', '2.5']), 0, 4.5, 4],
    ['a payment of nothing', tell(['E', '0']), 0, 4.5, 5],
    ['the next month takes the credit', () => vi.setSystemTime('2025-04-01T00:01+08:00'), 0.5, 0, 5],
    ['money goes back: the newest bill opens first', tell(['C', '-6.00']), 6.5, 0, 6, [5, 1.5]],
    ['the oldest is settled first', tell(['F', '6.49']), 0.01, 0, 7, [0.01, 0]],
  ]
  for (const [what, act, owed, credit, payments, open] of steps) {
    await act()
    expect(await readState(), what).toMatchObject({ owed, credit, payments, ...(open && { open }) })
  }

  const log = vi.spyOn(console, 'error').mockReturnValue()
  // A wrong signature is 403. The others are signed well but lack a reference, a readable custom,
  // a known company or a numeric amount, which is 400. These four go to the log of the service,
  // since somebody may have paid; the first does not.
  expect([
    await notify('X', custom, '0.01', 'guessed'),
    await notify('', custom, '0.01'),
    await notify('X', 'nonsense', '0.01'),
    await notify('X', customOf(0), '0.01'),
    await notify('X', custom, '1 cent'),
  ]).toEqual([403, 400, 400, 400, 400])
  // What no company can be told from its own history is told by the service's log.
  expect(log.mock.calls.map(([line]) => /A signed payment .*"amount":"(.*?)"/.exec(line)?.[1])).toEqual([
    '0.01',
    '0.01',
    '0.01',
    '1 cent',
  ])
  log.mockRestore()
  expect(await readState()).toMatchObject({ owed: 0.01, credit: 0, payments: 7 })
})

test('a company of the last version owes nothing for its earlier months, and for this one what it has grown by', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime('2026-12-27T12:00+08:00')
  // Fills the number of active users up to 8, three above the free five, and gives three months a
  // paid bill for one user each. The former version kept the payment OLD as three rows of 2.5, one
  // for each bill, so a notice of 7.50 must be recognised as their sum and add no credit.
  const old = await openOldCompany(
    tested,
    sql`with users as (
        insert into usermst (user_login, user_login_name, user_active)
        select 'clerk' || number, 'Clerk ' || number, 1
        from generate_series((select count(*) from usermst where user_active = 1) + 1, 8) number),
      bills as (
        insert into company_payments (cpm_created_date, cpm_prdcode, cpm_prdname, cpm_unit, cpm_price_per_unit,
          cpm_final_price, cpm_payment_status, cpm_payment_date)
        select month, 'USERS', 'Users', 1, 2.5, 2.5, 1, '2026-12-01'
        from unnest(array['2026-10-01', '2026-11-01', '2026-12-01']::date[]) month returning cpm_no)
      insert into company_payment_histories (cpm_no, cpmh_reference, cpmh_amount, cpmh_sys_add_date)
      select cpm_no, 'OLD', 2.5, '2026-12-01 04:00Z' from bills`,
  )
  const { id } = old.company
  const caller = await old.signIn('admin')
  // The old notice comes again, as one that got no answer does.
  expect(await notify('OLD', customOf(id), '7.50')).toBe(200)
  // December grows to three users, 7.50, of which 2.50 is paid. November keeps its one user though
  // there are more now, so the 5 that follows settles everything.
  const info = await billInfo(caller)
  expect(info).toMatchObject({
    currentBill: { cpm_unit: 3, cpm_final_price: 7.5, cpm_paid: 2.5, cpm_payment_status: 0 },
    latestBill: { cpm_unit: 1, cpm_final_price: 2.5, cpm_paid: 2.5, cpm_payment_status: 1 },
    overdueBills: { count: 0 },
    credit: 0,
  })
  expect(await notify('NEW', customOf(id), '5')).toBe(200)
  expect(await billInfo(caller)).toMatchObject({ currentBill: { cpm_payment_status: 1 }, credit: 0 })
})

test('only a demo company has the page that pays without money', async () => {
  const { urlValidation, comp_id } = await config()
  const path = new URL(urlValidation).pathname
  // The demo company is sent to a page of the service itself, so its path is taken from the config
  // and not written here.
  const custom = customOf(comp_id, [(await billInfo()).currentBill])
  expect((await tested.anyone.post(path, { custom, amount_1: '0.01', agreed: '0.01' })).body).toContain('Pay now')
  expect((await tested.anyone.post('/checkout/guessed', { custom })).status).toBe(404)
  expect(await config(await tested.signIn('reader'))).toBeNull()
  expect((await (await tested.signIn('staff')).get('/api/CheckoutMethod/GetBillInfo')).status).toBe(403)

  const { settings, companies } = tested.service
  const { checkout } = settings
  // Under another custId the company is no demo: the page is gone, and the config names the
  // merchant and address of the settings.
  companies.find(comp_id)!.custId = 'REAL'
  expect((await tested.anyone.post(path, { custom })).status).toBe(404)
  expect(await config()).toEqual({ merchantId: 'M1', urlValidation: 'https://pay.example', comp_id })
  settings.checkout = undefined
  expect([await config(), await notify('C', custom, '5', '')]).toEqual([null, 403])
  // The settings and the companies belong to the shared service. Later tests look for DEMO again,
  // so both are put back.
  settings.checkout = checkout
  await companies.reload()
})

test('a month is billed at its highest count, by the clock of the company, and goes on growing once paid', async () => {
  const { id, schema } = tested.service.companies.list('DEMO')[0]!
  const users = await tested.service.database.transaction(schema, async (db) => {
    await db.run(sql`truncate company_payments, company_payment_histories`)
    await db.run(sql`update usermst set user_active = 0 where user_no > 5`)
    return db.rows<{ user_no: number }>(sql`select user_no from usermst where user_no in (6, 7) order by 1`)
  })
  vi.useFakeTimers({ toFake: ['Date'] })
  // Switches one of the two users on or off at a moment of the company's own clock, +08:00. One
  // minute past midnight on 1 February is still January in UTC, so a count by UTC would bill the
  // wrong month.
  const at = async (moment: string, user: number, user_active: number) => {
    vi.setSystemTime(`${moment}+08:00`)
    expect((await admin.put(`/api/User/${users[user]!.user_no}`, { user_active })).status).toBe(200)
  }
  vi.setSystemTime('2024-12-15')
  expect((await billInfo()).currentBill).toBeNull()
  await at('2025-01-31T23:58', 0, 1)
  await at('2025-01-31T23:59', 1, 1) // seven for a minute of January
  await at('2025-02-01T00:01', 1, 0) // and for a minute of February; six all March
  await at('2025-02-10T12:00', 0, 0)
  await at('2025-02-11T12:00', 0, 1) // after seven, who comes back as the sixth lowers nothing
  await at('2025-04-10T12:00', 0, 0) // five, which are free, all May
  await at('2025-06-02T12:00', 0, 1)
  // Pays June while it has one user. The seventh, a day later, must still raise that bill from 2.5
  // to 5.
  expect(await notify('June', customOf(id, [(await billInfo()).currentBill]), '2.5')).toBe(200)
  await at('2025-06-03T12:00', 1, 1)
  vi.setSystemTime('2025-07-01T00:00+08:00')

  const { currentBill, latestBill, overdueBills } = await billInfo()
  const bills: Bill[] = [currentBill, latestBill, ...overdueBills.rows]
  // May has no bill, as five users are free. February has two units for a single minute with seven
  // users, and April one for its first ten days.
  expect(bills.map((bill) => [bill.cpm_created_date, bill.cpm_unit, bill.cpm_final_price])).toEqual([
    ['2025-07-01', 2, 5],
    ['2025-06-01', 2, 5],
    ['2025-04-01', 1, 2.5],
    ['2025-03-01', 1, 2.5],
    ['2025-02-01', 2, 5],
    ['2025-01-01', 2, 5],
  ])
})

test('who has left costs nothing from the next month on, until he is back', async () => {
  const [user] = await inDemo(async (db) => {
    await db.run(sql`truncate company_payments, company_payment_histories`)
    await db.run(sql`update usermst set user_active = case when user_no <= 6 then 1 else 0 end`)
    return db.rows<{ user_emp_id: number }>(sql`select user_emp_id from usermst where user_no = 6`)
  })
  vi.useFakeTimers({ toFake: ['Date'] })
  const at = async (day: string, fields: Row) => {
    vi.setSystemTime(`${day}T12:00+08:00`)
    expect((await admin.put(`/api/Employee/${user!.user_emp_id}`, fields)).status).toBe(200)
  }
  // Reads the count of active users as it stands at noon of the given day.
  const countAt = async (day: string) => {
    vi.setSystemTime(`${day}T12:00+08:00`)
    await billInfo()
    return (await admin.get('/api/Billing/Usages')).body.usages.totalActiveUsers
  }
  // The last day is set ahead, in January. He still counts until the end of February, and from 1
  // March on he does not.
  await at('2025-01-10', { emp_dateresigned: '2025-02-28' })
  expect([await countAt('2025-01-31'), await countAt('2025-03-01')]).toEqual([6, 5])
  // The day of his return is ahead too: April stays free, and May is billed for a return on the
  // 20th.
  await at('2025-04-02', { emp_daterejoined: '2025-05-20' })
  expect(await countAt('2025-06-01')).toBe(6)
  await at('2025-08-31', { emp_active: 0 })
  expect(await countAt('2025-10-01')).toBe(5)
  await at('2025-11-30', { emp_active: 1 })

  const { currentBill, latestBill, overdueBills } = await billInfo()
  const bills: Bill[] = [currentBill, latestBill, ...overdueBills.rows]
  // March and April, then September and October, are missing, the months in which he was away from
  // start to end. July is billed though nothing happened in it. The slice takes the month out of a
  // date, '11' out of 2025-11-01.
  expect(bills.map((bill) => `${bill.cpm_created_date.slice(5, 7)} ${bill.cpm_unit}`)).toEqual(
    ['11', '08', '07', '06', '05', '02', '01'].map((month) => `${month} 1`),
  )
})
