import { beforeEach, expect, it } from 'vitest'
import { events } from '../../core/events.ts'
import { authorization } from '../../core/http.ts'
import { fakeBrowser } from '../../testing/fakeBrowser.ts'
import { salesOrderServices as cart } from './salesOrderServices.ts'

const item = (id: number, qty: number | string, unit = 'PCS') => ({ id, qty, unit, price: '2.50', repkQty: 1 })
const quantities = () => cart.getProducts().map(({ id, unit, qty }) => `${qty} ${unit} of ${id}`)

/** What the top menu shows. */
let badge = 0
events.on('kvTopMenu.NotificationNumberAdd', ({ NotificationCount }) => (badge += NotificationCount))
events.on('kvTopMenu.NotificationNumberDeduct', ({ NotificationCount }) => (badge -= NotificationCount))
events.on('kvTopMenu.NotificationNumberClear', () => (badge = 0))

beforeEach(() => {
  fakeBrowser(() => ({}))
  cart.clearProductList()
})

it('keeps one item for each product and unit, and the badge in step', () => {
  cart.addSingleProduct(item(1, '3'))
  cart.addSingleProduct(item(2, 2))
  cart.addSingleProduct(item(1, 1, 'CTN'))
  cart.addSingleProduct(item(1, 1))
  expect([quantities(), badge]).toEqual([['4 PCS of 1', '2 PCS of 2', '1 CTN of 1'], 7])
  cart.handleProduct(item(2, '5'))
  cart.handleProduct(item(3, 0))
  cart.deductProduct(item(1, 1, 'CTN'))
  expect([quantities(), badge, cart.getProductCount()]).toEqual([
    ['4 PCS of 1', '5 PCS of 2', '0 CTN of 1', '0 PCS of 3'],
    9,
    9,
  ])
  cart.deleteProduct(2, 'CTN')
  cart.deleteSingleProduct(1)
  expect([quantities(), badge]).toEqual([['5 PCS of 2', '0 PCS of 3'], 5])
})

it('is empty for whoever signs in next, and waits for its user', () => {
  authorization.holder = '7:ann'
  cart.addSingleProduct(item(1, 3))
  events.emit('routeChanged', '/Inventory/Transaction')
  expect(badge).toBe(3)
  events.emit('signedOut')
  authorization.holder = '7:ben'
  expect([quantities(), badge]).toEqual([[], 0])
  cart.addSingleProduct(item(2, 1))
  events.emit('signedOut')
  authorization.holder = '7:ann'
  expect(quantities()).toEqual(['3 PCS of 1'])
})
