/*
 * Drives the sales documents' product entry in a browser with keys that outrun the service's
 * answers, or that a scanner sends while the cursor stands elsewhere. Each journey signs in, opens
 * a document, types or scans without waiting for the page to be ready for it, and then reads the
 * rows or a field to see where the keys went. Those that use `timeKeys` call it before they open
 * the document, since it reloads the page; from then on the keys' times tell a scanner from a
 * hand.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { endAtService } from '../endAtService.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { timeKeys } from '../timeKeys.ts'
import { saveDocument } from './saveDocument.ts'

useBrowser()

/**
 * The codes stand in ascending order, because the barcode journey compares its sorted rows with
 * these keys as they are.
 */
const cartons = {
  'ZCTN-01': '18850000000118',
  'ZCTN-02': '18850000000125',
  'ZCTN-03': '18850000000132',
  'ZCTN-04': '18850000000149',
}

/**
 * Gives code and quantity of each row: one that reads "BEV-0002 … CTN 6 …" once its whitespace is
 * collapsed becomes ['BEV-0002', '6']. A row of another form gives undefined, which makes a
 * comparison fail instead of going unnoticed.
 */
const lines = async (page: Page) =>
  (await page.locator('tbody tr').allInnerTexts()).map((row) =>
    /(\w{3}-\d{4}).* (?:PKT|CTN|PCS) (\d+) /.exec(row.replace(/\s+/g, ' '))?.slice(1),
  )

/** Every answer comes late from now on, in the order of the requests. */
async function slowDown(page: Page) {
  // Each request waits its own 400 ms before it goes out, so several at once don't queue behind
  // one another.
  await page.route(/\/api\//, async (route) => {
    await page.waitForTimeout(400)
    await route.continue()
  })
}

async function begin(page: Page, kind: 'SalesOrder' | 'TaxInvoice') {
  await open(page, `/Inventory/Transaction/${kind}`)
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
}

test('quantities that are typed ahead on a slow line reach their own articles, and "Back" waits for the save', async () => {
  const { page, faults } = await signIn('sales')
  const { keyboard } = page
  await begin(page, 'SalesOrder')
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
  // The delay starts only now, so that opening the document stays quick; it lasts until the save
  // at the end, which needs it too.
  await slowDown(page)
  for (const [code, quantity] of [
    ['BEV-0001', '24'],
    ['BEV-0002', '6'],
  ]) {
    // `\n` is typed as Enter, and the keys after it don't wait for the article's answer, which is
    // at least 400 ms away.
    await keyboard.type(`${code}\n`)
    // The line's own button comes after that for scanning.
    await keyboard.press('Tab')
    await keyboard.press('Tab')
    await keyboard.press('Enter')
    await keyboard.type(quantity!)
    await expect.poll(() => page.locator('[name="qty"]').inputValue()).toBe(quantity)
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
  }
  // Of an article that doesn't exist no other one is changed.
  await keyboard.type('NO-SUCH-ARTICLE\n')
  // The same keys as above: if they fell through to the newest line, the 3 would replace the 6 of
  // BEV-0002.
  await keyboard.press('Tab')
  await keyboard.press('Tab')
  await keyboard.press('Enter')
  await keyboard.type('3')
  await page.getByText('Data not found').first().waitFor()
  await expect
    .poll(() => lines(page))
    .toEqual([
      ['BEV-0002', '6'],
      ['BEV-0001', '24'],
    ])
  await page.locator('[aria-label="Select Product"]').fill('')

  const discount = page.getByRole('textbox', { name: 'Bill Discount%' })
  await discount.click()
  // Not a number: the text survives the change to another tab, stops the save with a message, and
  // still stands there to be corrected.
  await keyboard.type('10 off')
  await page.getByRole('button', { name: 'DEBTOR' }).click()
  await page.getByRole('button', { name: /^ORDERS ?2 lines · [\d,]+\.\d\d$/ }).waitFor()
  await page.getByRole('button', { name: 'SAVE', exact: true }).click()
  await page.getByText('Please input data only number.').waitFor()
  expect(await discount.inputValue()).toBe('10 off')
  await discount.fill('10%')

  // The callback runs between the click and the wait for the answer. The 400 ms delay keeps the
  // save open for that time, so going back meets the message rather than a finished save.
  const { hd_discount, hd_gross } = await saveDocument(page, 'SAVE', async () => {
    await page.evaluate(() => history.back())
    await page.getByText('This is still being saved.').waitFor()
  })
  // One decimal place allows a difference below 0.05, so rounding to cents passes: a gross of
  // 123.45 may give 12.34 or 12.35.
  expect(hd_discount).toBeCloseTo(hd_gross / 10, 1)
  expect(faults).toEqual([])
})

test('whoever chooses one of several products by a second Enter goes on with the next product', async () => {
  const { page, faults } = await signIn('sales')
  await begin(page, 'TaxInvoice')
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
  await page.keyboard.type('BEV-00\n')
  await page.getByRole('option', { name: 'BEV-0001' }).waitFor()
  // In the next field, its number would be a discount on the whole bill.
  await page.keyboard.type('\nBEV-0002\n')
  await expect
    .poll(() => lines(page))
    .toEqual([
      ['BEV-0002', '1'],
      ['BEV-0001', '1'],
    ])
  expect(faults).toEqual([])
})

test('a phone loses neither the first quantity after a page load nor what is scanned while no field has the cursor', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  await begin(page, 'TaxInvoice')
  await page.keyboard.type('BEV-0001\n')
  await page.getByRole('button', { name: /^BEV-0001/ }).tap()
  await page.keyboard.type('24')
  await expect.poll(() => page.locator('[name="qty"]').inputValue()).toBe('24')
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).tap()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.keyboard.type('BEV-0002\n')
  await expect
    .poll(() => lines(page))
    .toEqual([
      ['BEV-0002', '1'],
      ['BEV-0001', '24'],
    ])
  expect(faults).toEqual([])
})

test('whoever scans a load or types a whole list reads afterwards what was not added', async () => {
  const { page, faults } = await signIn('sales')
  const scan = await timeKeys(page)
  await begin(page, 'TaxInvoice')
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
  await scan('9990000404404\n')
  // It stands in the box, until the next code takes its place.
  await page.locator('[aria-label="Select Product"][aria-invalid="true"]').waitFor()
  await scan('BEV-0001\n')
  await expect.poll(() => lines(page)).toEqual([['BEV-0001', '1']])
  // The message outlives the good scan that came after it.
  expect(await page.getByText('9990000404404: Data not found').count()).toBe(1)
  await page.keyboard.type('BEV-4040\n')
  await page.locator('[aria-label="Select Product"][aria-invalid="true"]').waitFor()
  await page.keyboard.type('BEV-00\n')
  await page.getByRole('option', { name: 'BEV-0001' }).waitFor()
  // Typed over the open choice, so BEV-00 is never decided and joins the two unknown codes in the
  // message below.
  await page.keyboard.type('BEV-0002\n')
  await page.getByText('9990000404404, BEV-4040, BEV-00: ').waitFor()
  expect(faults).toEqual([])
})

test('a barcode that is scanned with the cursor in a figure sells its goods, and leaves that figure as it was', async () => {
  const admin = await callAs('admin')
  for (const [prdt_code, prdt_barcode] of Object.entries(cartons))
    await admin.put('/api/Product/', {
      prdt_code,
      prdt_barcode,
      prdt_name1: 'Scanned',
      prdt_unit: 'CTN',
      prdt_price: 100,
    })
  const { page, faults } = await signIn('sales')
  const scan = await timeKeys(page)
  // `lines` finds no match in these codes, as it wants three characters and four digits around the
  // hyphen; "ZCTN-01" is just seven characters long.
  const codes = async () => (await page.locator('tbody tr').allInnerTexts()).map((row) => row.slice(0, 7))
  await begin(page, 'TaxInvoice')
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
  await scan(`${cartons['ZCTN-01']}\n`)
  await expect.poll(codes).toEqual(['ZCTN-01'])
  const discount = page.getByRole('textbox', { name: 'Bill Discount%' })
  await discount.click()
  await page.keyboard.type('5')
  await scan(`${cartons['ZCTN-02']}\n`)
  await expect.poll(codes).toEqual(['ZCTN-02', 'ZCTN-01'])
  await expect.poll(() => discount.inputValue()).toBe('5.00')
  await discount.click()
  await scan('9990000404405\n')
  await page.getByText('9990000404405: Data not found').waitFor()

  await page.getByRole('button', { name: 'ZCTN-01' }).click()
  // The locator matches only while the field has the cursor, so reading 12 from it later also
  // shows that the scan didn't move the cursor away.
  const quantity = page.locator('[name="qty"]:focus')
  await quantity.waitFor()
  await page.keyboard.type('12')
  await scan(`${cartons['ZCTN-03']}\n`)
  await page.getByText(`${cartons['ZCTN-03']} was not added. Please scan it again after this.`).waitFor()
  expect(await quantity.inputValue()).toBe('12')
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()

  // The sign-in has ended: what is scanned before its user has looked up is no password.
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
  await endAtService(page)
  await scan(`${cartons['ZCTN-03']}\n`)
  const password = page.getByRole('dialog', { name: 'You are signed out' }).getByLabel('PASSWORD', { exact: true })
  await password.waitFor()
  // None of its digits may reach the password field; the code is kept and added after the sign-in,
  // as the last comparison of rows shows.
  await scan(`${cartons['ZCTN-04']}\n`)
  expect(await password.inputValue()).toBe('')
  await page.keyboard.type('kestrova-demo\n')
  await expect.poll(async () => (await codes()).toSorted()).toEqual(Object.keys(cartons))
  expect(faults).toEqual([])
})

test("a serial number that is scanned into a line's remark stands there", async () => {
  const { page, faults } = await signIn('sales')
  const scan = await timeKeys(page)
  await begin(page, 'SalesOrder')
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
  await page.keyboard.type('BEV-0001\n')
  await page.getByRole('button', { name: /^BEV-0001/ }).click()
  await page.locator('[name="qty"]:focus').waitFor()
  const remark = page.getByRole('textbox', { name: 'Additional Remark' })
  await remark.click()
  // A remark is text, so here the scanner's digits belong to the field; the exact comparison also
  // shows that its closing Enter leaves nothing behind.
  await scan('356938035643809\n')
  await expect.poll(() => remark.inputValue()).toBe('356938035643809')
  expect(faults).toEqual([])
})

test('a parcel that is scanned while the one before is being credited is no quantity, and chooses no type', async () => {
  const { page, faults } = await signIn('sales')
  const scan = await timeKeys(page)
  const refused = (code: string) => page.getByText(`${code} was not added. Please scan it again after this.`).waitFor()
  await open(page, '/Inventory/Transaction/ClaimMemo')
  const type = page.getByRole('button', { name: 'Goods Returned' })
  await type.waitFor()
  await scan('885909950805\n')
  await refused('885909950805')
  await type.click()
  const quantity = page.getByRole('textbox', { name: 'Quantity' })
  await quantity.click()
  await page.keyboard.type('2')
  await scan('885909950812\n')
  await refused('885909950812')
  // Accepts 2 with or without decimals, but no digit of the barcode, as in 2885909950812.
  expect(await quantity.inputValue()).toMatch(/^2(\.00)?$/)
  expect(faults).toEqual([])
})
