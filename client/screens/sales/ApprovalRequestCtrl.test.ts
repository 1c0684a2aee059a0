/*
 * Tests the list of approval requests while others work on the same orders. An admin stores orders
 * that need approval, accounts decides on some of them on the screen, and the admin decides on one
 * and changes another meanwhile. Requests are compared from the end of the list, where the new
 * ones stand, and their order has to hold through every step.
 */
import { expect, it, vi } from 'vitest'
import { observeScreen } from '../../core/screen.ts'
import { addParty, stored, today } from '../../testing/bookkeeping.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ApprovalRequestCtrl from './ApprovalRequestCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

it('keeps each request in its place once it is decided, here or elsewhere, or asks anew', async () => {
  const admin = await real.test.signIn('admin')
  // With a limit of 1, a single piece at 50.05 is too much already, so every order asks for
  // approval.
  const debtor = await addParty(admin, 'Debtor', { dbtr_limit: 1 })
  // What is given as `more` comes last. An update passes the stored order there, whose own numbers
  // say which one is meant.
  const save = async (what: 'Create' | 'Update', quantity: number, more = {}) => {
    const ordHeader = { hd_type2: 'SO', hd_customer: debtor.no, hd_trandate: today(), ...more }
    const ordDetail = [{ dt_prdcode: 1, dt_qty: quantity, dt_price: 50.05 }]
    const [order] = await stored(admin.put(`/api/OrderHeader/SalesOrder/${what}`, { ordHeader, ordDetail }))
    return order
  }
  for (const quantity of [1, 2, 3]) await save('Create', quantity)
  const changed = await save('Create', 4)
  await save('Create', 5)

  await real.signIn('accounts')
  const path = '/Inventory/Transaction/ApprovalRequestList'
  const screen = observeScreen(new ApprovalRequestCtrl({ path, params: {}, keys: [] }))
  await screen.open()
  // The five requests of this test, by quantity from 1 to 5, whatever else was waiting before
  // them.
  const numbers = screen.requestList!.slice(-5).map(({ req_no }) => req_no)
  await stored(admin.put('/api/BillRequestApproval/updateApproveStatus', { req_no: numbers[2] }))
  // The fourth order is changed, so its request lapses and a sixth one comes in.
  await save('Update', 6, changed)
  await screen.deny(numbers[1]!)
  await screen.approve(numbers[0]!)
  // The admin was quicker with the third, so this approval must not mark it as approved here.
  await screen.approve(numbers[2]!)

  const shown = screen.requestList!.slice(-6)
  expect(shown.slice(0, 5).map(({ req_no }) => req_no)).toEqual(numbers)
  // Approved and denied here, decided elsewhere, changed, still waiting, and the new request of
  // the changed order.
  expect(shown.map(({ req_status }) => req_status)).toEqual(['APV', 'DNY', '', '', 'REQ', 'REQ'])

  // Whoever comes back to his page finds what was asked for meanwhile, below the rest.
  await save('Create', 7)
  await screen.renew()
  expect(screen.requestList!.slice(-7).map(({ req_status }) => req_status)).toEqual([
    ...shown.map(({ req_status }) => req_status),
    'REQ',
  ])

  // Two at once, and then the line is lost: whoever has decided sees that he has.
  real.intercept = (request, pass) => (request.method === 'PUT' ? pass() : [502, {}])
  // Decisions get through, but the list can't be fetched after them. Both marks therefore come
  // from the screen itself.
  await Promise.all([screen.approve(shown[4]!.req_no), screen.deny(shown[5]!.req_no)])
  expect(screen.requestList!.slice(-3).map(({ req_status }) => req_status)).toEqual(['APV', 'DNY', 'REQ'])
  // A renewal that fails leaves the list as it was.
  await screen.renew()
  expect(screen.requestList!.slice(-3).map(({ req_status }) => req_status)).toEqual(['APV', 'DNY', 'REQ'])
  screen.close()
})
