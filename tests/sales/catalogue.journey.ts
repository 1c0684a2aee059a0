/*
 * Walks through the cart catalogue as a salesman with a phone: filling and ordering a cart,
 * searching with fresh stock, and searching by voice. Each test signs in for itself and ends by
 * expecting an empty `faults` list, so errors noted along the way fail it too. Records that the
 * page must show but a salesman doesn't create are put straight into the service through `callAs`.
 * Steps that race with the page, such as a lost answer or a broken connection, are prepared before
 * the action that sets them off.
 */
import type { Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test('a salesman fills his cart from the catalogue and saves it as an order', async () => {
  const { page, context, faults } = await signIn('sales', 'phone')
  await open(page, '/Inventory/Transaction/CartOrder')
  await page.getByRole('link', { name: 'Product Category' }).click()
  await page.getByRole('link', { name: 'Beverages' }).click()
  const tile = (code: string) => page.getByRole('listitem').filter({ hasText: code })
  await tile('BEV-0001').getByRole('button', { name: 'Add one' }).tap()
  // Two taps make 2 pieces, which the order must later show as `BEV-0001 ... 2`.
  await tile('BEV-0001').getByRole('button', { name: 'Add one' }).tap()
  // What is typed counts, too, when "back" leaves the page at once.
  await tile('BEV-0002').getByRole('spinbutton').fill('5')
  await page.goBack()
  await page.getByRole('link', { name: 'Beverages' }).click()

  // The tile's first button opens the slide. Choosing another packing there makes a cart line of
  // its own, so BEV-0001 ends up in the cart twice: 2 pieces and 1 CTN.
  await tile('BEV-0001').getByRole('button').first().tap()
  const slide = page.getByRole('dialog')
  await slide.getByRole('button', { name: 'Minimum price' }).tap()
  await slide.getByText('Min. Price: ').waitFor()
  await slide.getByRole('combobox', { name: 'Repacking' }).tap()
  await page.getByRole('option', { name: 'CTN' }).tap()
  await slide.getByRole('button', { name: 'Add one' }).tap()
  await slide.getByText('Close', { exact: true }).tap()
  await tile('BEV-0001').getByText('CTN').waitFor()

  // Neither a new start of the application nor a log-out in another tab empties the cart.
  const shortcuts = page.getByRole('button', { name: /^Shortcuts ?8$/ })
  await page.reload()
  // The number on the button sums the quantities: 2 + 5 + 1 = 8. Waiting for it shows that the
  // cart came back whole after the reload.
  await shortcuts.waitFor()
  const other = await context.newPage()
  // Tabs of one context share their storage and cookies, so a log-out here also reaches the first
  // page.
  await other.goto(page.url().replace(/#.*/, '#/'))
  await other.getByRole('button', { name: 'Shortcuts' }).tap()
  await other.getByRole('button', { name: 'Log Out' }).tap()
  await page.getByRole('dialog', { name: 'You are signed out' }).getByLabel('PASSWORD', { exact: true }).waitFor()
  // Nothing is clicked before typing, so the password box must already have the focus. The line
  // break sends it.
  await page.keyboard.type('kestrova-demo\n')
  await shortcuts.tap()
  await page.getByRole('link', { name: 'Sales Order' }).tap()
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).tap()
  // Cell texts come with tabs and line breaks, so these are folded into single spaces for the
  // patterns. Comparing arrays also demands exactly three lines in this order, the last one added
  // to the cart first.
  await expect
    .poll(async () => (await page.locator('tbody tr').allInnerTexts()).map((row) => row.replace(/\s+/g, ' ')))
    .toEqual([/BEV-0001.* CTN 1 /, /BEV-0002.* 5 /, /BEV-0001.* 2 /].map((row) => expect.stringMatching(row)))
  // The phone ends the page before the answer comes. The next one tells that the cart is ordered.
  let ordered = ''
  // `route.fetch()` lets the service store the order, but the route is never fulfilled, so the
  // page goes on waiting. Only the test learns the number.
  const order = async (route: Route) => void (ordered = (await (await route.fetch()).json())[0].hd_refno)
  // With `times: 1`, requests after the reload pass untouched.
  await page.route(/SalesOrder\/Create/, order, { times: 1 })
  await page.getByRole('button', { name: 'SAVE', exact: true }).tap()
  await expect.poll(() => ordered, { timeout: 20_000 }).not.toBe('')
  await page.reload()
  await page.getByRole('alertdialog').filter({ hasText: ordered }).getByRole('button', { name: 'Ok' }).tap()
  // The exact name has no number behind it, which means that the cart is empty.
  await page.getByRole('button', { name: 'Shortcuts', exact: true }).waitFor()

  await page.getByRole('link', { name: 'Transaction' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await open(page, '/Inventory/Transaction/SalesOrderBackorderList')
  // An order stays undelivered when its day is over.
  expect(await page.getByRole('textbox', { name: 'Date', exact: true }).inputValue()).toBe('')
  await page.getByRole('textbox', { name: 'Refno' }).fill(ordered)
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await expect.poll(() => page.getByRole('button', { name: 'Edit' }).count()).toBe(1)
  expect(faults).toEqual([])
})

test('a search shows all that fits, from the first page to the last, with its present stock', async () => {
  const admin = await callAs('admin')
  const names = ['Zircon Lamp', 'Small Zircon Lamp']
  // Overwritten in each round, so it ends as the number of ZZZ-ZIRCON, the product whose stock is
  // moved below.
  let product = 0
  for (const [place, prdt_code] of ['AAA-ZIRCON', 'ZZZ-ZIRCON'].entries()) {
    const record = { prdt_code, prdt_name1: names[place], prdt_unit: 'PCS', prdt_price: 8.05 }
    product = (await admin.put('/api/Product/', record)).body.prdt_no
  }
  const { page, context, faults } = await signIn('sales', 'phone')
  // The clock must be replaced before the catalogue opens, or `fastForward` wouldn't reach the
  // timers that the catalogue starts.
  await page.clock.install()
  await open(page, '/Inventory/Transaction/CartOrder/ListOfProducts')
  await page.getByRole('heading', { name: 'AAA-ZIRCON' }).waitFor()
  await page.getByRole('searchbox', { name: 'Search Product' }).fill('zircon')
  await page.getByRole('heading', { name: 'ZZZ-ZIRCON' }).waitFor()
  expect(await page.getByRole('heading', { level: 2 }).filter({ hasText: ' : ' }).count()).toBe(2)

  // The page stays open while others buy and sell.
  await admin.put('/api/MercMovement/', {
    move_date: '2026-01-02',
    move_store_no: 1,
    move_product_no: product,
    move_qty: 36,
  })
  // Waiting begins before the connection is cut, so the failing request can't slip by unnoticed.
  // Moving the clock on by 75 seconds makes the page ask for its products again, and offline that
  // must fail.
  const failed = page.waitForEvent('requestfailed', (request) => request.url().includes('ProductGroupList'))
  await context.setOffline(true)
  await page.clock.fastForward('01:15')
  await failed
  await context.setOffline(false)
  // No reload happens here: the page has to recover by itself after the failed request and fetch
  // the 36 that were booked meanwhile.
  await page.getByText('Stock Balance: 36 PCS').waitFor()
  // Whoever fills his cart without a connection is asked nothing.
  expect(await page.getByRole('alertdialog').count()).toBe(0)
  expect(faults).toEqual([])
})

test('what is said to the phone narrows the catalogue at once', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  // The entry in `localStorage` outlives the reload below, after which `simulatedDevice` can be
  // used in the page.
  await page.evaluate(() => localStorage.setItem('device', 'simulated'))
  await open(page, '/Inventory/Transaction/CartOrder/ListOfProducts')
  await page.reload()
  const names = page.getByRole('heading', { level: 2 }).filter({ hasText: ' : ' })
  // Hidden texts read as none, and the page is hidden while it loads.
  await names.nth(1).waitFor()
  // A heading reads "code : name", so the second part is the name. Taking the second product makes
  // sure that the list has to change: its first entry must go.
  const spoken = (await names.nth(1).innerText()).split(' : ')[1]!
  // Passed as text, because `simulatedDevice` exists in the page and not in this module. The phone
  // offers two readings of what was said, and the list must follow the first.
  await page.evaluate(`simulatedDevice.spoken = ${JSON.stringify([spoken, 'something else'])}`)
  await page.getByRole('button', { name: 'Search by voice' }).tap()
  await expect.poll(() => names.allInnerTexts()).toEqual([expect.stringContaining(spoken)])
  expect(faults).toEqual([])
})
