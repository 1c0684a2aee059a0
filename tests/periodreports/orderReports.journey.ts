import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { todayIn } from '../../common/rules/businessDays.ts'
import { callAs } from '../callAs.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { stayWithinOneDay } from '../stayWithinOneDay.ts'

useBrowser()
stayWithinOneDay()

/** The last amount of a row, as it is read. */
const amountOf = async (row: Locator, cell = -1) =>
  Number(
    (
      await row
        .getByRole('cell')
        .filter({ hasText: /\d\.\d\d$/ })
        .nth(cell)
        .innerText()
    ).replaceAll(',', ''),
  )
/** The rows beneath the first ten are drawn a moment later, so a sum is read until it is right. */
const sumOf = async (rows: Locator, cell?: number) => {
  const amounts = await Promise.all((await rows.all()).map((row) => amountOf(row, cell)))
  return amounts.reduce((sum, amount) => sum + amount, 0)
}
const total = (page: Page) => page.locator('tfoot').getByRole('row')

/** Saves an order of today in the other demo company, where nobody else works meanwhile. Answers its reference. */
async function saveOrder(): Promise<string> {
  const admin = await callAs('admin', 'Kestrova Retail')
  const ask = async (path: string, record?: unknown) =>
    (await (record === undefined ? admin.get(`/api/${path}`) : admin.put(`/api/${path}`, record))).body
  const { data: products } = await ask('InventorySelectProductOptions/Product?limit=2')
  const { data: debtors } = await ask('InventorySelectOptions/Debtor?limit=1')
  const ordHeader = {
    hd_type2: 'SO',
    hd_customer: debtors[0].dbtr_no,
    hd_trandate: todayIn('Asia/Kuala_Lumpur'),
  }
  const ordDetail = products.map(({ prdt_no }: { prdt_no: number }) => ({
    dt_prdcode: prdt_no,
    dt_qty: 2,
    dt_price: 617.5,
    promotion_price: 1235,
  }))
  return (await ask('OrderHeader/SalesOrder/Create', { ordHeader, ordDetail }))[0].hd_refno
}

test("a manager follows the year's total down to a single order", async () => {
  const reference = await saveOrder()
  const { page, faults } = await signIn('admin', 'desktop', 'Kestrova Retail')
  // High enough for a month's orders: rows far outside the window aren't drawn.
  await page.setViewportSize({ width: 1440, height: 2000 })
  await open(page, '/Reports/Order/Company/Yearly')
  const rows = page.locator('tbody').getByRole('row')
  await rows.first().waitFor()
  const year = (await rows.first().innerText()).slice(0, 4)
  const ofYear = await amountOf(rows.first())

  await open(page, '/Reports/Order/Company/Monthly')
  // Before them stand months of the year before.
  const months = rows.filter({ hasText: year })
  await months.first().waitFor()
  await expect.poll(() => sumOf(months)).toBeCloseTo(ofYear, 2)
  const month = rows.last()
  const ordered = await amountOf(month)
  await month.click()

  await page.getByRole('heading', { name: 'Order Report Detail' }).waitFor()
  const order = page.getByRole('row', { name: reference })
  await order.waitFor()
  await expect.poll(() => sumOf(rows, 0)).toBeCloseTo(ordered, 2)

  // By keyboard: the order opens beside the list, where it stays marked, and closes again.
  await order.getByRole('button', { name: 'Open' }).focus()
  await page.keyboard.press('Enter')
  const slide = page.getByRole('dialog')
  await slide.getByText('617.50').first().waitFor()
  expect(await slide.innerText()).toMatch(new RegExp(`Reference :\\s+${reference}[^]+Total Qty :\\s+4\\b`))
  expect(await order.getAttribute('data-chosen')).toBe('true')
  await page.keyboard.press('Escape')
  await expect.poll(() => slide.count()).toBe(0)
  expect(await page.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('Open')
  expect(faults).toEqual([])
})

test('on a phone a store is searched, read by week and day, and found again on the way back', async () => {
  const { page, faults } = await signIn('admin', 'phone', 'Kestrova Retail')
  await open(page, '/Reports/Order/Store/Weekly')
  await page.getByRole('combobox', { name: 'Store' }).tap()
  await page.keyboard.type('seroja')
  await page.getByRole('option', { name: 'Seroja' }).tap()
  await page.getByRole('button', { name: 'SEARCH', exact: true }).tap()
  const stores = page.getByRole('listitem').filter({ hasText: 'Store Code' })
  await expect.poll(() => stores.count()).toBe(1)
  await stores.tap()

  const week = page.locator('tbody').getByRole('row').first()
  const before = await amountOf(week)
  // He looks again hours later, and the phone shows the page as he had left it.
  await saveOrder()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => amountOf(week)).toBeGreaterThan(before)
  const ordered = await amountOf(week)
  await week.tap()
  await page.getByText('Date Period:').waitFor()
  await expect.poll(() => amountOf(total(page))).toBe(ordered)

  await page.goBack()
  await page.goBack()
  await expect.poll(() => page.getByRole('combobox', { name: 'Store' }).inputValue()).toContain('Seroja')
  await expect.poll(() => stores.count()).toBe(1)
  expect(faults).toEqual([])
})
