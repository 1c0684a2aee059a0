import { afterEach, expect, it, vi } from 'vitest'
import { fakeBrowser } from '../testing/fakeBrowser.ts'

afterEach(() => vi.unstubAllGlobals())

/** The modules as a new start of the application finds them. */
async function start(holder: string) {
  vi.resetModules()
  const [{ cart }, { events }, { authorization }] = await Promise.all([
    import('./cart.ts'),
    import('./events.ts'),
    import('./http.ts'),
  ])
  Object.assign(authorization, { issuer: 'http://service.test', holder })
  return { cart, events }
}

it('outlasts a new start for its user alone, and ends with his session though no order was opened since', async () => {
  fakeBrowser(() => ({}))
  const items = [{ id: 1, qty: 3, unit: 'PCS', price: '2.50', repkQty: 1 }]
  const { cart } = await start('7:ann')
  cart.set(items)
  expect((await start('7:ben')).cart.get()).toEqual([])
  const again = await start('7:ann')
  expect(again.cart.get()).toEqual(items)
  const { order } = again.cart
  again.events.emit('signedOut')
  // An answer to the last user's order is none to the next one's.
  expect(again.cart.order).not.toBe(order)
  expect((await start('7:ann')).cart.get()).toEqual([])
})
