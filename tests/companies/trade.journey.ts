import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, useBrowser } from '../openBrowser.ts'
import { saveDocument } from '../sales/saveDocument.ts'
import { addRecord, box, foundCompany, press, readRows } from './foundCompany.ts'

useBrowser()

const debtor = 'Corner Cafe'

test('a new company sets up, sells on account and at a counter, and its reports tell what was keyed', async () => {
  // The reports count by the company's year, so it is founded where midnight is at least an hour away.
  const region = new Date().getUTCHours() === 15 ? 'Thailand' : 'Malaysia'
  const { page, faults } = (await foundCompany('Teh Lane Trading', region)).owner
  await setUp(page)

  // A tin is 12.35 and 9% tax; totals are rounded to five cents.
  expect(await writeDocument(page, 'SalesOrder', '10')).toBe(134.6)
  expect(await writeDocument(page, 'TaxInvoice', '7')).toBe(94.25)
  expect(await writeDocument(page, 'TaxInvoice', '2')).toBe(26.9)
  expect(await readAging(page)).toBe('Total Outstanding: 121.15')
  await receive(page, 'IV000001')
  await sellAtCounter(page)

  // The second invoice is still open; the order is neither owed nor sold.
  expect(await readAging(page)).toBe('Total Outstanding: 26.90')
  // Of the order one tin is left, so there is room for eleven more below the limit of 200.00, and for no other.
  expect(await writeDocument(page, 'SalesOrder', '11')).toBe(148.1)
  expect(await writeDocument(page, 'SalesOrder', '1', () => press(page, 'Ok'))).toBe(13.45)
  await open(page, '/Inventory/Transaction/SalesOrderBackorderList')
  await expect
    .poll(() => readRows(page))
    .toEqual([
      expect.stringMatching(/ SO000002 .* 11\.00 11\.00 148\.10$/),
      expect.stringMatching(/ SO000001 .* 10\.00 1\.00 134\.60$/),
    ])
  await open(page, '/Reports/Sales/Store/Yearly')
  await page.getByRole('row', { name: 'SHOP' }).click()
  // Twelve tins before tax; with it the two invoices, and the bills of 13.45 and 26.90.
  await expect.poll(() => readRows(page)).toEqual([expect.stringMatching(/^\d{4} 148\.20 161\.50$/)])
  await open(page, '/Reports/Product/TopSelling/Yearly')
  await page.getByRole('row', { name: 'Lane Shop' }).click()
  await expect.poll(() => readRows(page)).toEqual(['Black Tea 12.00'])
  await open(page, '/Reports/Product/StockBalance')
  await choose(page, 'Store', 'Lane Shop')
  await press(page, 'SEARCH')
  // No screen enters an opening stock. What the orders have left comes off what there is.
  await expect.poll(() => readRows(page)).toEqual(['SHOP TEA Black Tea -12.00 -24.00 12.00'])
  expect(faults).toEqual([])
})

async function setUp(page: Page) {
  await addRecord(page, '/Accounting/Master/TaxGroup', {
    typed: { vat_code: 'T9', vat_name1: 'Tax 9%', vat_rate: '9' },
  })
  await addRecord(page, '/Inventory/Master/Store', { typed: { st_code: 'SHOP', st_name1: 'Lane Shop' } })
  await addRecord(page, '/Inventory/Master/Product', {
    typed: { prdt_code: 'TEA', prdt_name1: 'Black Tea', prdt_unit: 'TIN', prdt_price: '12.35' },
    chosen: { 'VAT Group': 'T9' },
  })
  await addRecord(page, '/Accounting/Master/Debtor', {
    typed: { dbtr_code: 'CAFE', dbtr_name1: debtor, dbtr_limit: '200' },
    chosen: { Term: '30D' },
  })
  // A till charges tax only by the method of its debtor's tax group.
  await addRecord(
    page,
    '/Accounting/Master/Debtor',
    { typed: { dbtr_code: 'CASH', dbtr_name1: 'Walk-in' }, chosen: { Term: 'COD' } },
    { title: 'Accounts & Tax', chosen: { 'VAT Group': 'T9' } },
  )
}

/** Writes a document of one line, and answers its total. */
async function writeDocument(
  page: Page,
  kind: 'SalesOrder' | 'TaxInvoice',
  tins: string,
  confirm?: () => Promise<void>,
): Promise<number> {
  await open(page, `/Inventory/Transaction/${kind}`)
  await choose(page, 'Debtor', debtor)
  await press(page, 'ORDERS')
  await choose(page, 'Select Product', 'TEA')
  await page.getByRole('button', { name: 'TEA : ' }).click()
  const line = page.getByRole('dialog')
  await box(line, 'Qty').fill(tins)
  await press(line, 'Save')
  await line.waitFor({ state: 'detached' })
  const { hd_amount } = await saveDocument(page, 'SAVE', confirm)
  await page.getByRole('link', { name: 'Transaction' }).click()
  await press(page, 'Yes')
  await page.waitForURL(/Transaction$/)
  return hd_amount
}

async function readAging(page: Page) {
  await open(page, '/Reports/DebtorReports/DebtorAging')
  await choose(page, 'Debtor', debtor)
  await press(page, 'SEARCH')
  return page.locator('p', { hasText: 'Total Outstanding' }).textContent()
}

/** Takes cash for one invoice, and knocks it off. */
async function receive(page: Page, invoice: string) {
  const slide = page.getByRole('dialog')
  await open(page, '/Accounting/Transaction/ReceiptAcknowledge')
  await slide.getByRole('button', { name: 'Cash' }).click()
  await choose(page, 'Debtor', debtor)
  await box(page, 'Description').fill('Paid at the door')
  await press(page, 'Apply Invoice')
  await slide.getByRole('switch', { name: invoice }).check({ force: true })
  await press(slide, 'SAVE')
  await slide.getByText('Select Receive Type').waitFor()
  await open(page, '/Accounting/Transaction/ReceiptAcknowledgeListing')
  await page.getByRole('cell', { name: invoice }).waitFor()
}

/** Opens a counter with 50.00, sells a tin for cash and two by card, and closes it. */
async function sellAtCounter(page: Page) {
  await open(page, '/MobilePOS/MobilePOSStoreMapping')
  await choose(page, 'Store', 'Lane Shop')
  await choose(page, 'Debtor', 'Walk-in')
  await choose(page, 'Bank Account', 'Cash in Hand')
  await press(page, 'Submit')
  await page.waitForURL(/Listing$/)

  // The address leads on at once, to what the till still lacks.
  await page.evaluate('location.hash = "/MobilePOS/MobilePOS"')
  await page.getByRole('heading', { name: 'Register Counter' }).waitFor()
  await choose(page, 'Store', 'Lane Shop')
  await page.getByLabel('Counter Name').fill('Front')
  await press(page, 'Next')
  await page.getByLabel('Open Counter Amount').fill('50')
  await press(page, 'Next')

  await press(page, 'Product Selection')
  const tile = page.getByRole('button', { name: 'TEA:Black Tea' })
  await tile.click()
  await press(page, 'Cash')
  await page.getByLabel('Total Received Amount').fill('20')
  await press(page, 'CheckOut')
  await page.getByText('Change: 6.55').waitFor()
  await tile.click()
  await tile.click()
  await press(page, 'Credit Card')
  await choose(page, 'Credit Card Type', 'DEBIT')
  await page.getByLabel('Credit Card Number').fill('5678')
  await press(page, 'CheckOut')
  await page.getByRole('dialog').waitFor({ state: 'detached' })

  await press(page, 'Close Counter')
  await page.getByLabel('Total Amount').fill('63.45')
  await press(page, 'UPDATE')
  await page.getByText('Tally', { exact: true }).waitFor()
}
