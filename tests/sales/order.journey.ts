/*
 * Checks sales orders from entry to later changes, comparing what the page shows with what the
 * service has stored. `readTotals` and `save` give the five totals in the same order and the same
 * form, so their results can be compared directly. The first test builds its order by hand on the
 * phone; the other two store theirs through `callAs` and open it by its address, because they are
 * about a long order and about a change made elsewhere.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { addDays } from '../../common/rules/businessDays.ts'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { saveDocument } from './saveDocument.ts'

useBrowser()

/**
 * The order matters: `save` lists the stored totals the same way, and the tests take the rounding
 * from place 3 and the grand total from place 4.
 */
const totalNames = ['SubTotal', 'Discount Amount', 'SST/VAT', 'Rounding', 'Grand Total RM']
/**
 * Commas are dropped, so that 1,234.50 on the page equals the 1234.50 that `save` makes of a
 * stored number.
 */
const readTotals = (page: Page) =>
  Promise.all(
    totalNames.map(async (name) =>
      (await page.locator('dl > div', { hasText: name }).locator('dd').innerText()).replaceAll(',', ''),
    ),
  )

/** Presses a button that saves, and answers the totals that the service has stored. */
async function save(page: Page): Promise<{ reference: string; totals: string[] }> {
  const header = await saveDocument(page)
  const totals = [header.hd_gross, header.hd_discount, header.hd_vat_amt, header.hd_round, header.hd_amount]
  return { reference: header.hd_refno, totals: totals.map((total: number) => total.toFixed(2)) }
}

test('a salesman enters an order on his phone, finds it again and changes it', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  const slide = page.getByRole('dialog')
  // Opens a line, makes the change and waits until the slide is gone. Without that wait, the next
  // step could still meet the old slide.
  const edit = async (product: string, change: () => Promise<void>) => {
    await page.getByRole('button', { name: product }).click()
    await change()
    await slide.getByRole('button', { name: 'Save' }).click()
    await expect.poll(() => slide.count()).toBe(0)
  }
  await open(page, '/Inventory/Transaction/SalesOrder')
  // The goods are wanted in two months, and nobody types a year.
  const [year, month, day] = addDays(new Date().toISOString().slice(0, 10), 60).split('-')
  const date = page.getByRole('textbox', { name: 'Date', exact: true })
  await date.fill(`${day}/${month}`)
  await date.press('Tab')
  // The year must be the one in which the day comes next. On 15 November, 60 days ahead is 14
  // January, so the box has to choose the following year.
  await expect.poll(() => date.inputValue()).toBe(`${year}-${month}-${day}`)
  await choose(page, 'Debtor', 'Cash Sales')
  await expect.poll(() => page.getByRole('textbox', { name: 'Term' }).inputValue()).toBe('COD : Cash on Delivery')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  for (const [count, product] of ['BEV-0001', 'BEV-0002', 'HSE-0003'].entries()) {
    await choose(page, 'Select Product', product)
    // `count` starts at 0, so one line is expected after the first product and three after the
    // last. Waiting each time keeps the next choice from overtaking the line before.
    await expect.poll(() => page.getByRole('button', { name: /^\w{3}-\d{4} : / }).count()).toBe(count + 1)
  }

  // Two cartons with a tenth off, three packets, and a bag for free.
  await edit('BEV-0001', async () => {
    await slide.getByText('CTN').click()
    await slide.getByRole('textbox', { name: 'Qty' }).fill('2')
    await slide.getByRole('textbox', { name: 'Disc (%)' }).fill('10')
  })
  await edit('BEV-0002', () => slide.getByRole('textbox', { name: 'Qty' }).fill('3'))
  await edit('HSE-0003', () => slide.getByRole('checkbox', { name: 'FOC' }).check())
  const discount = page.getByRole('textbox', { name: 'Bill Discount%' })
  // Some discount leaves a total that coins can't pay.
  for (let percent = 2; ; percent++) {
    // Goes up by one percent until the rounding isn't 0.00, which `Number` turns into 0. Without a
    // rounding, the check of the stored totals would prove nothing about it.
    await discount.fill(String(percent))
    if (Number((await readTotals(page))[3])) break
  }
  const entered = await readTotals(page)
  // Twenty times the total must be a whole number, which means steps of 0.05: 12.35 × 20 = 247.
  // The comparison allows for the small errors of binary fractions.
  expect(Number(entered[4]) * 20).toBeCloseTo(Math.round(Number(entered[4]) * 20), 6)
  const created = await save(page)
  // The page has reckoned these totals by itself, and the service must come to the same ones.
  expect(created.totals).toEqual(entered)

  await page.getByRole('link', { name: 'Transaction' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await open(page, '/Inventory/Transaction/SalesOrderListing')
  await page.getByRole('textbox', { name: 'Reference No' }).fill(created.reference)
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  const card = page.getByRole('listitem').filter({ hasText: created.reference })
  await expect.poll(() => page.getByRole('button', { name: 'Edit' }).count()).toBe(1)
  expect((await card.innerText()).replaceAll(',', '')).toContain(entered[4])
  await card.getByRole('button', { name: 'Edit' }).click()

  await page.getByRole('button', { name: created.reference }).waitFor()
  await page.getByRole('button', { name: 'ORDERS' }).click()
  // Polled, because the totals are complete only after the lines have been loaded.
  await expect.poll(() => readTotals(page)).toEqual(entered)
  expect(await page.getByText(created.reference, { exact: true }).isVisible()).toBe(true)
  // The phone's "back" closes the line, not the order.
  await page.getByRole('button', { name: 'BEV-0002' }).click()
  // The slide must be fully open before going back, or the step back could concern the page
  // beneath it.
  await slide.locator('[name="qty"]:focus').waitFor()
  await page.evaluate(() => history.back())
  await slide.waitFor({ state: 'detached' })
  // No question about leaving may appear, and the order must stand as it was.
  expect([await page.getByRole('alertdialog').count(), await readTotals(page)]).toEqual([0, entered])
  await edit('BEV-0002', async () => {
    expect(await slide.getByRole('textbox', { name: 'Qty' }).inputValue()).toBe('3')
    await slide.getByRole('textbox', { name: 'Qty' }).fill('5')
  })
  const changed = await readTotals(page)
  expect(changed).not.toEqual(entered)
  // The same number shows that the order was changed and not stored a second time.
  expect(await save(page)).toEqual({ reference: created.reference, totals: changed })
  expect(faults).toEqual([])
})

test("the browser's own search goes through all of a long order, also after a line of it was changed", async () => {
  // `Number(!place)` is 1 for the first line and 0 for the other 89, so a single line bears an
  // amount.
  const ordDetail = Array.from({ length: 90 }, (_, place) => ({ dt_prdcode: 1, dt_qty: Number(!place), dt_price: 100 }))
  const ordHeader = { hd_type2: 'SO', hd_customer: 1, hd_trandate: '2026-12-01' }
  const { body } = await (await callAs('sales')).put('/api/OrderHeader/SalesOrder/Create', { ordHeader, ordDetail })
  const { page } = await signIn('sales')
  await open(page, `/Inventory/Transaction/SalesOrder/${body[0].hd_transno}/AR/SO/1`)
  await page.getByRole('button', { name: body[0].hd_refno }).waitFor()
  await page.getByRole('button', { name: 'ORDERS' }).click()
  const lines = page.locator('tbody button')
  await lines.first().waitFor()
  // A long order is at first drawn in part. The browser's search finds nothing in lines that
  // aren't drawn, so pressing its keys must bring in the rest.
  expect(await lines.count()).toBeLessThan(90)
  await page.keyboard.press('Control+f')
  await expect.poll(() => lines.count()).toBe(90)
  await lines.nth(1).click()
  const slide = page.getByRole('dialog')
  const remark = 'Gate 3, 3200 wide and 1500 high, hinges on the left, opens inwards, with a lock like that of gate 2'
  await slide.getByRole('textbox', { name: 'Additional Remark' }).fill(remark)
  await slide.getByRole('button', { name: 'Save' }).click()
  await slide.waitFor({ state: 'detached' })
  // Closing the slide must not go back to the shortened list.
  expect(await lines.count()).toBe(90)
  // Whoever may only read the order can't open the line.
  const line = page.locator('tbody button', { hasText: remark })
  for (const width of [1440, 820, 390]) {
    await page.setViewportSize({ width, height: 900 })
    // Text that doesn't fit makes `scrollWidth` greater than `clientWidth`. The long remark has to
    // wrap at each width, or part of it would be hidden.
    expect(await line.evaluate((one) => one.scrollWidth - one.clientWidth)).toBe(0)
  }
})

test("an inscription that the office corrects reaches the workshop's tablet, where the order has stood open since", async () => {
  const sales = await callAs('sales')
  // The inscription is kept as the line's remark, so a correction sends the same line with another
  // text.
  const lines = (dt_userdefine1: string) => [{ dt_prdcode: 1, dt_qty: 1, dt_price: 100, dt_userdefine1 }]
  const ordHeader = { hd_type2: 'SO', hd_customer: 1, hd_trandate: '2026-12-01' }
  const ordered = { ordHeader, ordDetail: lines('Chong Ah Kow, 1938') }
  const [order] = (await sales.put('/api/OrderHeader/SalesOrder/Create', ordered)).body
  const { page, faults } = await signIn('sales')
  await open(page, `/Inventory/Transaction/SalesOrder/${order.hd_transno}/AR/SO/1`)
  await page.getByRole('button', { name: order.hd_refno }).waitFor()
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await page.getByText('Chong Ah Kow, 1938').waitFor()
  // The header answered on creation goes back with the new lines, which is how the service knows
  // the order. The same account sends it, yet for the open page it counts as someone else's
  // change.
  await sales.put('/api/OrderHeader/SalesOrder/Update', { ordHeader: order, ordDetail: lines('Chong Ah Kau, 1939') })
  // Stands for the tablet being taken up again: the event makes the page look for changes without
  // a reload.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByText('Someone else has changed this document').click()
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await page.getByText('Chong Ah Kau, 1939').waitFor()
  expect(faults).toEqual([])
})
