/*
 * Runs the product list and its slides against a real service with a database, where replies are
 * intercepted only to make a request fail. Four products of one brand are stored once; each test
 * then opens a fresh list of that brand. The cart is shared between the tests, so it is emptied
 * after each. Together they follow products from paging and searching, through renewed stock and
 * prices, to their quantities in the cart.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { openShop, sql } from '../../../testing/openShop.ts'
import { notices } from '../../../core/notices.ts'
import { findScreen, registerModules } from '../../../core/registry.ts'
import { root } from '../../../core/root.ts'
import { observeScreen } from '../../../core/screen.ts'
import { withRealService } from '../../../testing/withRealService.ts'
import { salesOrderServices as cart } from '../salesOrderServices.ts'
import ProductDetailModalCtrl from './ProductDetailModalCtrl.ts'
import ProductListCtrl from './ProductListCtrl.ts'
import type ProductOrderModalCtrl from './ProductOrderModalCtrl.ts'

vi.mock('idb-keyval', () => import('../../../testing/memoryKeyval.ts'))

const real = withRealService()
const nowhere = { path: '', params: {}, keys: [] }
let brand: number
let screen: ProductListCtrl

beforeAll(async () => {
  const shop = openShop(real.test)
  brand = await shop.insert('brandmst', 'brnd_no', { brnd_code: 'ZZ', brnd_name1: 'Own' })
  const products = [
    ['Salt &amp; <b>Pepper', 10],
    ['Rice', 0.0345],
    ['Brown Rice', 10],
    ['Tea', 10],
  ] as const
  for (const [place, [prdt_name1, prdt_price]] of products.entries())
    await shop.addProduct({ prdt_brand: brand, prdt_code: `ZZ-${place}`, prdt_name1, prdt_price, carton: 110 })
  // Two products a page: the four fill two pages exactly, so a third, empty one has to be read
  // before the list knows that it has ended.
  await shop.rows(sql`update qel_setting set qelt_action_value = '2' where qelt_no = 25`)
})
beforeEach(async () => {
  await real.signIn('sales')
  // Only the brand narrows the list, so other products in the database don't count. The keys stand
  // in the order of the path's values.
  const params = { grpinv_no: '0', cate_no: '0', brnd_no: String(brand), modl_no: '0', color_no: '0' }
  const path = `/Inventory/Transaction/CartOrder/ListOfProducts/${Object.values(params).join('/')}`
  screen = observeScreen(new ProductListCtrl({ path, params, keys: Object.keys(params) }))
  await screen.open()
})
afterEach(() => cart.clearProductList())

const names = () => screen.shown.map(({ name1 }) => name1)
const held = () => cart.getProducts().map(({ qty, unit, price }) => `${qty} ${unit} ${price}`)

it('asks for a failed page again, and adds none twice', async () => {
  // A failed page leaves the count of loaded pages as it was, so the next call asks for the same
  // page.
  real.intercept = () => [400, { error_description: 'Not now.' }]
  await screen.loadProductPage()
  expect([notices.current?.text, names()]).toEqual(['Not now.', ['Salt & <b>Pepper', 'Rice']])
  real.intercept = undefined
  // The first call sets the state to "loading" before it waits, so the second finds nothing to do.
  await Promise.all([screen.loadProductPage(), screen.loadProductPage()])
  expect([screen.state, names().slice(2)]).toEqual(['ready', ['Brown Rice', 'Tea']])
  await screen.loadProductPage()
  expect([screen.state, names().length]).toEqual(['ended', 4])
  screen.searchFor('RICE')
  expect(names()).toEqual(['Rice', 'Brown Rice'])
  screen.search.type = 2
  screen.searchFor('zz-3')
  expect(names()).toEqual(['Tea'])
})

it('searches the pages that are still to come, until something fits or all are read', async () => {
  // Neither loaded product fits, so ten pages are asked for at once, 2 to 11. The last of them is
  // empty, hence "ended". The full stop is dropped before names are compared.
  screen.searchFor('Tea.')
  await expect.poll(() => names()).toEqual(['Tea'])
  expect(screen.state).toBe('ended')
  screen.searchFor('coffee')
  await expect.poll(() => screen.state).toBe('ended')
  expect([names(), screen.entries.length]).toEqual([[], 4])
})

it('reads again how much there is, and at what price, once that was read a minute ago', async () => {
  const told = () => screen.entries.map(({ avail_qty, offer }) => `${avail_qty} ${offer.unit} ${offer.price}`)
  await screen.loadProductPage()
  const [salt, rice, brown] = screen.entries
  // Rice stands in another unit here, which shows that reading again replaces the product but
  // keeps the chosen unit and its price.
  rice!.chosen = { unit: 'CTN', price: '110.00', repkQty: 110 }
  const before = ['50 PCS 10.00', '50 CTN 110.00', '50 PCS 10.00', '50 PCS 10.00']
  const admin = await real.test.signIn('admin')
  for (const { product } of [salt!, rice!, brown!]) {
    const move = { move_date: '2026-01-02', move_store_no: 1, move_product_no: product.prdt_no, move_qty: -48 }
    expect((await admin.put('/api/MercMovement/', move)).status).toBe(200)
  }
  await admin.put(`/api/Product/${brown!.product.prdt_no}`, { prdt_price: 12 })
  // Entries read less than a minute ago aren't asked for, so the 2 that are left of 50 after the
  // move of -48 don't show yet.
  await screen.renew(screen.entries)
  expect(told()).toEqual(before)
  for (const entry of screen.entries) entry.readAt -= 61_000
  // The failed try sets `readAt` to 0, so the renewal after it needs no further ageing.
  real.intercept = () => [500, {}]
  await screen.renew(screen.entries)
  expect(told()).toEqual(before)
  real.intercept = undefined
  await screen.renew(screen.entries)
  expect(told()).toEqual(['2 PCS 10.00', '2 CTN 110.00', '2 PCS 12.00', '50 PCS 10.00'])
})

// Refused text gives a warning and leaves the 2 that the cart holds. Empty text counts as 0, and a
// comma is taken in "1,200" but not in "7,5".
it.each([
  ['7', 7, undefined],
  ['', 0, undefined],
  ['-1', 2, 'QUANTITY OF PRODUCT CANT BE LESS THAN 0'],
  ['2.5', 2, 'DECIMAL IS NOT ALLOWED'],
  ['2.', 2, 'QUANTITY IS NOT VALID'],
  ['1e3', 2, 'QUANTITY IS NOT VALID'],
  ['7,5', 2, 'QUANTITY IS NOT VALID'],
  ['1,200', 1200, undefined],
])('takes the typed quantity "%s" over 2 as %d', (typed, qty, warning) => {
  const [entry] = screen.entries
  cart.handleProduct({ id: entry!.product.prdt_no, qty: 2, ...entry!.offer })
  entry!.typed = typed
  entry!.settleTyped()
  expect([entry!.qty, notices.current?.text]).toEqual([qty, warning])
})

it('keeps each unit of a product apart in the cart', async () => {
  const entry = screen.entries[1]!
  entry.typed = '3'
  // The typed 3 is settled before one is added, which makes 4.
  entry.addOne()
  screen.openDetail(entry)
  const detail = new ProductDetailModalCtrl({ ...nowhere, opener: screen })
  await detail.open()
  detail.fields.unit = 'CTN'
  detail.chooseUnit()
  entry.addOne()
  expect([entry.qty, held()]).toEqual([1, ['4 PCS 0.0345', '1 CTN 110.00']])
  entry.takeOne()
  expect([notices.current?.text, held()]).toEqual(['Rice (CTN) REMOVED FROM CART', ['4 PCS 0.0345']])
  entry.takeOne()
  expect(notices.current?.text).toBe('QUANTITY OF PRODUCT CANT BE LESS THAN 0')
  detail.remove()
  expect(held()).toEqual([])
})

it('finds the quantity slide and the list of groups by their names, and opens them', async () => {
  registerModules(import.meta.glob('./*Ctrl.ts'))
  const build = async (name: string) => new (await findScreen(name))!.value(nowhere)
  screen.entries[0]!.addOne()
  // The slide reads this while it is constructed, so it has to be set before. Its price differs
  // from the cart's: the amount is 3 × 10.05 = 30.15, while the saved line keeps 10.00.
  root.salesOrderItems = { id: screen.entries[0]!.product.prdt_no, code: 'ZZ-0', name1: 'Salt', qty: 1, price: '10.05' }
  const slide = (await build('ProductOrderModalCtrl')) as ProductOrderModalCtrl
  await slide.open()
  slide.fields.qty = '3x'
  slide.save()
  expect([notices.current?.text, held()]).toEqual(['Quantity can only be number!', ['1 PCS 10.00']])
  slide.fields.qty = '3'
  slide.save()
  expect([slide.figures.amount, held()]).toEqual(['30.15', ['3 PCS 10.00']])
  slide.delete()
  expect(held()).toEqual([])

  const groups = await build('ProductGroupListCtrl')
  const search = vi.fn()
  groups.register('productGroup_listing', { search })
  await real.signIn('admin')
  await groups.open()
  expect(search).toHaveBeenCalledOnce()
})
