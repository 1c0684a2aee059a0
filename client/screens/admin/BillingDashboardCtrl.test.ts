/*
 * Runs the billing screen against the real service while the checkout call is replaced by a spy,
 * so the form that would be posted can be read. Signed payment notices are sent in between, and
 * after each one the screen is opened afresh to compare the form's lines with the amount owed.
 */
import { createHmac } from 'node:crypto'
import { expect, it, vi } from 'vitest'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import BillingDashboardCtrl from './BillingDashboardCtrl.ts'
import { checkoutMethodService } from './checkoutMethodService.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
/**
 * The checkout key given here must be the one that signs the notices below.
 */
const real = withRealService({ CHECKOUT_URL: 'https://pay.example', CHECKOUT_MERCHANT: 'M1', CHECKOUT_SECRET: 'key' })

it('asks for what is still owed, and shows what was paid beyond it', async () => {
  await real.signIn('admin')
  const { anyone, service } = real.test
  const custom = btoa(JSON.stringify({ comp: service.companies.list('DEMO')[0]!.id }))
  const pay = async (reference: string, amount: string) => {
    const signature = createHmac('sha256', 'key').update(`${reference}|${custom}|${amount}`).digest('hex')
    const notice = { reference, custom, amount, signature }
    expect((await anyone.post('/public/api/Checkout/Notice', notice)).status).toBe(200)
  }
  const post = vi.spyOn(checkoutMethodService, 'checkoutPaypal').mockReturnValue(true)
  const look = async () => {
    const screen = observeScreen(new BillingDashboardCtrl({ path: '/Billing/Dashboard', params: {}, keys: [] }))
    await screen.open()
    // Calls of an earlier look are dropped, so that calls[0] is the one made by this pay().
    post.mockClear()
    screen.pay()
    // With nothing owed pay() returns before the checkout, so the form falls back to an empty one
    // with no lines and a sum of 0.
    const form = post.mock.calls[0]?.[0] ?? {}
    const lines = Object.keys(form).filter((name) => name.startsWith('amount_'))
    const asked = lines.map((name) => Number(form[name]) * Number(form[name.replace('amount', 'quantity')]))
    const sum = asked.reduce((total, one) => total + one, 0)
    expect(sum).toBeCloseTo(screen.outstandingAmount, 5)
    return { owed: screen.outstandingAmount, lines: lines.length, credit: screen.billInfo!.credit }
  }
  const before = await look()
  expect(before).toMatchObject({ credit: 0 })
  // The oldest bill is of 7.50.
  await pay('A', '8.01')
  // 8.01 settles the 7.50, which takes one line away, and the other 0.51 lowers what is left.
  expect(await look()).toEqual({ owed: before.owed - 8.01, lines: before.lines - 1, credit: 0 })
  await pay('B', String(before.owed))
  // Only before.owed - 8.01 was still open, so paying before.owed leaves 8.01 over as credit.
  expect(await look()).toEqual({ owed: 0, lines: 0, credit: 8.01 })
})
