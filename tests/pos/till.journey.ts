import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { inCompany, simulateDevice, tellDevice } from '../attendance/clocks/clockPeople.ts'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { endAtService } from '../endAtService.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { timeKeys } from '../timeKeys.ts'

useBrowser()

const products = [
  { prdt_code: 'ZTILL-1', prdt_name1: 'Lantern <red>', prdt_barcode: '9990000000018', prdt_price: 12.35 },
  { prdt_code: 'ZTILL-2', prdt_name1: 'Lantern wick', prdt_barcode: '9990000000025', prdt_price: 1.1 },
  { prdt_code: 'ZTILL', prdt_name1: 'Lantern oil', prdt_price: 4, prdt_active: 0 },
]

const outlets = { ZEAST: 'East Gate', ZWEST: 'West Gate' }

beforeAll(async () => {
  for (const company of ['Kestrova Trading', 'Kestrova Retail']) {
    const admin = await callAs('admin', company)
    const { cate_no } = (await admin.put('/api/Category/', { cate_code: 'ZTILL', cate_name1: 'Lanterns' })).body
    for (const product of products)
      await admin.put('/api/Product/', { ...product, prdt_unit: 'PCS', prdt_category: cate_no })
  }
  const admin = await callAs('admin')
  await admin.put('/api/Store/', { st_code: 'ZTILL', st_name1: 'Night Market' })
  const debtor_no = (await admin.get('/api/SelectOptions/Debtor?search=Cash Sales')).body.data[0].dbtr_no
  const account_no = (await admin.get('/api/PosCashReg/BankAccCode')).body.data[0].acct_no
  for (const [st_code, st_name1] of Object.entries(outlets)) {
    const { st_no: store_no } = (await admin.put('/api/Store/', { st_code, st_name1 })).body
    await admin.put('/api/PosCashRegister/storeMapDebtorCreate', { store_no, debtor_no, account_no })
  }
})

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const see = (page: Page, text: string) => page.getByText(text, { exact: true }).first().waitFor()
const bill = (page: Page) =>
  page
    .locator('tbody tr')
    .allInnerTexts()
    .then((rows) => rows.map((row) => row.replace(/\s+/g, ' ')))
const fact = (page: Page, label: string) => page.locator(`dt:text-is("${label}") + dd`).first().innerText()

/** Does what saves a bill, and answers its stored header. */
async function checkOut(page: Page, act: () => Promise<void>): Promise<{ hd_refno: string; hd_trandate: string }> {
  const [reply] = await Promise.all([page.waitForResponse(/mobilePOS\/Create/), act()])
  return (await reply.json())[0]
}

/** Searches a list by days that are typed, since midnight may have passed, and opens the row of a link. */
async function openFound(page: Page, days: Record<string, string>, name: string | RegExp) {
  for (const [label, day] of Object.entries(days)) {
    const box = page.getByRole('textbox', { name: label, exact: true })
    await box.fill(day.split('-').reverse().join('/'))
    await box.press('Escape')
  }
  await press(page, 'SEARCH')
  const link = page.getByRole('link', { name, exact: true })
  await expect.poll(() => link.count()).toBe(1)
  await link.click()
}

test('a phone becomes a counter, sells, closes with a tally and prints it all again', async () => {
  const office = await signIn('admin')
  await open(office.page, '/MobilePOS/MobilePOSStoreMapping')
  await choose(office.page, 'Store', 'Night Market')
  await choose(office.page, 'Debtor', 'Cash Sales')
  await choose(office.page, 'Bank Account', '310-001')
  await press(office.page, 'Submit')
  await office.page.getByRole('heading', { name: 'Mobile Pos Store Mapping Listing' }).waitFor()
  await see(office.page, 'ZTILL : Night Market')
  await office.context.close()

  const { page, faults } = await signIn('cashier', 'phone', 'Kestrova Trading', 'Europe/London')
  await simulateDevice(page)
  const paper = async () =>
    Buffer.from(await page.evaluate<string>('simulatedDevice.printed.join("")'), 'hex').toString()
  const builtIn = () => page.evaluate<string>('simulatedDevice.told.map(([, text]) => text).join("|")')

  await open(page, '/SetupUtilities/Printer/BluetoothDeviceList')
  await page.getByText('HPM200', { exact: true }).click()
  await see(page, 'Paired, connected')
  await press(page, 'DISCOVER')
  await see(page, 'Unpaired')
  await press(page, 'TEST PRINT')
  await expect.poll(paper).toContain('double width words')

  await page.evaluate('location.hash = "/MobilePOS/MobilePOS"')
  await page.getByRole('heading', { name: 'Register Counter' }).waitFor()
  await choose(page, 'Store', 'Night Market')
  await page.getByLabel('Counter Name').fill('Stall')
  await press(page, 'Next')
  await page.getByLabel('Open Counter Amount').fill('50')
  await press(page, 'Next')

  // Colleagues take turns at a till: it shows whose bill this will be.
  await see(page, 'Siti Hajar Ismail')

  // A sale with both discounts.
  await press(page, 'ZTILL Lanterns')
  await page.getByRole('button', { name: /ZTILL-1:Lantern <red>/ }).tap()
  await tellDevice(page, { code: '9990000000025' })
  await press(page, 'Scan')
  await press(page, 'Lantern wick')
  await page.getByLabel('Qty').fill('3')
  await page.getByLabel('Item Discount(%)').fill('12.5')
  await press(page, 'Save')
  await expect.poll(() => bill(page)).toEqual(['Lantern <red> 1 12.35', 'Lantern wick−12.5% 3 2.89'])
  expect(await findBarriers(page)).toEqual([])
  await press(page, 'Cash')
  await page.getByLabel('Bill Discount').fill('1.01')
  await page.getByLabel('Total Received Amount').fill('20')
  const first = await checkOut(page, () => press(page, 'CheckOut & Print'))
  await see(page, 'Change: 5.75')
  // The next customer's goods are tapped while the change still stands there.
  for (const name of [/ZTILL-1:/, 'Cash']) await page.getByRole('button', { name }).tap({ trial: true, timeout: 1000 })
  await expect.poll(paper).toContain('PLEASE COME AGAIN')
  expect(await paper()).toMatch(/Total RM :.{3} +14\.25/)

  // Whoever is quick taps the next product where "Save" has just been.
  for (const _ of ['hidden', 'all products']) await press(page, 'Product Selection')
  const tiles = page.getByRole('button', { name: /:.*RM/ })
  await expect.poll(() => tiles.count()).toBeGreaterThan(6)
  await tiles.first().tap()
  await page.locator('tbody button').first().tap()
  const save = (await page.getByRole('button', { name: 'Save', exact: true }).boundingBox())!
  for (const lines of [1, 2]) {
    await page.touchscreen.tap(save.x + save.width / 2, save.y + save.height / 2)
    await expect.poll(async () => (await bill(page)).length).toBe(lines)
    await page.waitForTimeout(400)
  }
  await press(page, 'Cancel Bill')
  await press(page, 'Yes')
  await press(page, 'ZTILL Lanterns')

  // A return, then a card.
  await press(page, 'Scan')
  await press(page, 'Lantern wick')
  for (const _ of ['none', 'a return']) await press(page, 'Take one off')
  await press(page, 'Save')
  await press(page, 'Cash')
  await press(page, 'CheckOut')
  await see(page, 'Change: 0.00')
  await page.getByRole('button', { name: /ZTILL-1:/ }).tap()
  await press(page, 'Credit Card')
  await choose(page, 'Credit Card Type', 'DEBIT')
  await page.getByLabel('Credit Card Number').fill('4111111111115678')
  const sent = page.waitForRequest(/mobilePOS\/Create/)
  await press(page, 'CheckOut')
  expect((await sent).postData()).not.toContain('4111')
  await expect.poll(paper).toContain('xxxxxx5678')

  // Neither a scan nor a closing that was called off ends the question before leaving.
  await press(page, 'Close Counter')
  await press(page, 'Cancel')
  await page.getByRole('link', { name: 'Main' }).click()
  await press(page, 'No')
  await press(page, 'Close Counter')
  await page.getByLabel('Total Amount').fill('63.15')
  await press(page, 'UPDATE')
  await see(page, 'Tally')
  await expect.poll(paper).toMatch(/Closing Report\n.*Credit Card Sales: 12\.35.*Different: 0\.00\n.{3}Tally/s)

  // The same again from the lists, on the printer that is built in.
  await tellDevice(page, { connectedPrinter: undefined })
  await open(page, '/SetupUtilities/Printer/DefaultPrinter')
  await choose(page, 'Default Printer', 'Z90')
  await press(page, 'SAVE')
  await press(page, 'TEST PRINT')
  await expect.poll(builtIn).toContain('ABCDEFG')
  await open(page, '/MobilePOS/MobilePOSList')
  await openFound(page, { 'Transaction Date': first.hd_trandate }, first.hd_refno)
  expect([await fact(page, 'Total RM'), await fact(page, 'Change RM')]).toEqual(['14.25', '5.75'])
  const shown = Date.parse(`${(await fact(page, 'Date')).replace(' ', 'T')}+08:00`)
  expect(Math.abs(shown - Date.now())).toBeLessThan(3_600_000)
  await press(page, 'Reprint')
  await expect.poll(builtIn).toMatch(/INVOICE\(REPRINT\).*Total RM :14\.25.*COME AGAIN/s)
  await press(page, 'Save in PDF')
  await expect
    .poll(() => page.evaluate('simulatedDevice.files[0]?.name'), { timeout: 30_000 })
    .toMatch(/_PosReport_[\w-]+\.pdf$/)

  await open(page, '/Reports/POSSalesReport/ClosingReport')
  await choose(page, 'Counter', 'Stall')
  await openFound(page, { 'Date From': first.hd_trandate, 'Date to': '2099-12-31' }, /^\d+$/)
  expect([await fact(page, 'Total Sales'), await fact(page, 'Total Item Discount')]).toEqual(['25.50', '0.41'])
  await press(page, 'Reprint')
  await expect.poll(async () => (await builtIn()).match(/\|Tally\|/g)).toHaveLength(2)
  expect(faults).toEqual([])
})

test('a browser sells by scanner and keyboard alone', async () => {
  const { page, faults } = await signIn('cashier', 'desktop', 'Kestrova Retail')
  const { keyboard } = page
  const scan = await timeKeys(page)
  const inBox = (name: string) => page.locator(`:is([name="${name}"], [aria-label="${name}"]):focus`).waitFor()
  /** Types ahead of the page, however slow this machine types. */
  const whileSought = async (code: string, type: () => Promise<unknown>) => {
    let answer = () => {}
    const typed = new Promise<void>((done) => (answer = done))
    await page.route(new RegExp(`POSProduct.*${code}`), (route) => typed.then(() => route.continue()), { times: 1 })
    await scan(`${code}\n`)
    await type()
    answer()
  }
  await page.evaluate('location.hash = "/MobilePOS/MobilePOS"')
  await inBox('amount')
  // A first customer's goods are no float.
  await scan('1001\n')
  await see(page, '1001 was not added to the bill. Please scan it again after this.')
  await keyboard.type('100\n')
  await inBox('Search Product')

  // The cashier's sign-in has ended: the first scan waits for him, and no other becomes a password.
  await endAtService(page)
  await scan('ztill-2\n')
  const password = page.getByRole('dialog', { name: 'You are signed out' }).getByLabel('PASSWORD', { exact: true })
  await password.waitFor()
  await scan('9990000000018\n')
  expect(await password.inputValue()).toBe('')
  await keyboard.type('kestrova-demo\n')
  await see(page, 'Not on the bill: 9990000000018. Please scan again.')
  await expect.poll(() => bill(page)).toEqual(['Lantern wick 1 1.10'])
  await press(page, 'Close Counter')
  await see(page, 'This bill is not paid yet. Close the counter all the same?')
  await press(page, 'No')
  await keyboard.press('F2')
  await press(page, 'Delete')

  // The first answer comes last; the lines keep their order all the same.
  await page.route(
    /POSProduct.*9990000000018/,
    async (route) => {
      await page.waitForResponse(/POSProduct.*ztill-2/)
      await route.continue()
    },
    { times: 1 },
  )
  await scan('9990000000018\n404404404\nztill-2\n')
  await see(page, 'No product has the code 404404404.')
  await keyboard.type('lantern w')
  await page.getByRole('option', { name: 'Lantern wick' }).waitFor()
  await keyboard.press('Enter')
  // The first slide of the day gets what is typed before it stands, for the line that is still looked up.
  await keyboard.press('F2')
  await keyboard.type('24\n')
  await keyboard.press('F2')
  await keyboard.type('7\n')
  await expect.poll(() => bill(page)).toEqual(['Lantern <red> 1 12.35', 'Lantern wick 1 1.10', 'Lantern wick 7 7.70'])
  // Of a product that doesn't exist no line is changed.
  await whileSought('505505505', async () => {
    await keyboard.press('F2')
    await keyboard.type('6\n')
  })
  // The first one may not have been seen yet.
  await page.getByText(/^No product has the code .*505505505\.$/).waitFor()
  await keyboard.press('F2')
  await inBox('qty')
  // A scan upon the open slide, however short, neither presses its last button again nor becomes a quantity.
  await press(page, 'Add one')
  await scan('1001\n')
  await see(page, '1001 was not added to the bill. Please scan it again after this.')
  expect(await page.locator('[name="qty"]').inputValue()).toBe('8')
  await keyboard.type('-2\n')
  await expect.poll(() => bill(page)).toEqual(['Lantern <red> 1 12.35', 'Lantern wick 1 1.10', 'Lantern wick -2 -2.20'])
  await inBox('Search Product')
  // Half a name that is left in the box takes no part in the next scan, wherever the cursor stands.
  const left = page.getByRole('combobox', { name: 'Search Product' })
  for (const leave of [() => left.focus(), () => left.blur()]) {
    await left.fill('lan')
    await leave()
    await scan('ztill-2\n')
    await expect.poll(() => left.inputValue()).toBe('')
  }
  // A code whose first keys have come late by radio is one code all the same.
  await scan('999')
  await scan('0000000018\n')
  await expect.poll(async () => (await bill(page)).at(-1)).toBe('Lantern <red> 1 12.35')
  for (const _ of 'abc') {
    await keyboard.press('F2')
    await inBox('qty')
    await press(page, 'Delete')
    await inBox('Search Product')
  }
  // A scan that comes upon a question answers nothing.
  await press(page, 'Cancel Bill')
  await see(page, 'Cancel Current Bill?')
  await scan('zt 11\n9990000000025\n')
  await see(page, 'Cancel Current Bill?')
  await keyboard.press('Enter')
  await see(page, 'Not on the bill: zt 11, 9990000000025. Please scan again.')
  expect(await bill(page)).toHaveLength(3)
  // Nor does it pay a bill, or leave its first keys as money when the others come late.
  await keyboard.press('F8')
  await inBox('ttl_received_amt')
  await keyboard.type('20')
  await scan('999')
  await scan('0000000018\n', 150)
  await see(page, '0000000018 was not added to the bill. Please scan it again after this.')
  expect(await page.locator('[name="ttl_received_amt"]').inputValue()).toBe('20')
  // The next customer's first scan, and how many there are of it, come while this bill is being saved.
  await page.route(
    /mobilePOS\/Create/,
    async (route) => {
      await scan('ztill-2\n')
      await keyboard.press('F2')
      await keyboard.type('3\n')
      await route.continue()
    },
    { times: 1 },
  )
  await keyboard.type('20')
  // The finger is still on it.
  await keyboard.down('Enter')
  await see(page, 'Change: 8.75')
  await expect.poll(() => bill(page)).toEqual(['Lantern wick 3 3.30'])
  await keyboard.press('F2')
  // Whoever first clicks where the cursor stands already replaces the 3 all the same.
  await page.locator('[name="qty"]').click()
  await keyboard.type('1\n')
  await expect.poll(() => bill(page)).toEqual(['Lantern wick 1 1.10'])

  // Too little money pays no bill, and neither does the next customer's that was typed behind it.
  await keyboard.press('F2')
  await press(page, 'Delete')
  await whileSought('ztill-2', async () => {
    for (const money of ['1', '20']) {
      await keyboard.press('F8')
      await keyboard.type(`${money}\n`)
    }
  })
  await see(page, 'Received Amount Less Than Total Amount')
  // A bill is stored, its answer is lost, and the cashier starts the browser again.
  await page.route(/mobilePOS\/Create/, (route) => route.fetch().then(() => route.abort()), { times: 1 })
  await page.getByLabel('Total Received Amount').fill('2')
  await press(page, 'CheckOut')
  await see(page, 'Cannot connect to server. Do you want to retry?')
  await page.evaluate('sessionStorage.clear()')
  await page.reload()
  await see(page, 'The bill that got no response was saved after all. Do not ring it up again.')
  await press(page, 'Ok')

  // A mistyped code sells nothing whose barcode happens to hold its figures, however slowly it is typed.
  const search = page.getByRole('combobox', { name: 'Search Product' })
  await search.fill('00025')
  await page.getByRole('option', { name: 'Lantern wick' }).waitFor()
  await keyboard.press('Enter')
  await see(page, 'No product has the code 00025.')
  // Neither does the code of what has ended sell another product that begins with it.
  await search.fill('ztill')
  await page.getByRole('option', { name: 'Lantern wick' }).waitFor()
  await keyboard.press('Enter')
  await see(page, 'Lantern oil is no longer sold.')
  await press(page, 'Ok')
  // Part of a name, entered at once, returns to the box with what it may mean, also where a click has opened the list.
  await search.click()
  await keyboard.type('lantern\n')
  await page.getByRole('option', { name: 'Lantern wick' }).waitFor()
  expect(await search.inputValue()).toBe('lantern')
  await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  await expect.poll(() => bill(page)).toEqual(['Lantern wick 1 1.10'])
  // That of a single product means this one, and what is keyed ahead is for its line.
  await keyboard.type('wick\n')
  await keyboard.press('F2')
  await keyboard.type('2\n')
  await expect.poll(() => bill(page)).toEqual(['Lantern wick 1 1.10', 'Lantern wick 2 2.20'])
  await keyboard.press('F2')
  await press(page, 'Delete')
  // Whoever goes on to the payment takes what was entered for sold, but it is only where it was scanned instead.
  await keyboard.type('lantern\n')
  await page.getByRole('option', { name: 'Lantern wick' }).waitFor()
  await scan('ztill-2\n')
  await expect.poll(() => bill(page)).toHaveLength(2)
  await keyboard.press('F2')
  await press(page, 'Delete')
  await keyboard.type('tern\n')
  await page.getByRole('option', { name: 'Lantern wick' }).waitFor()
  await keyboard.press('F9')
  await see(page, 'Not on the bill: tern.')
  await inBox('Credit Card Type')
  await keyboard.type('debit\n')
  await inBox('cc_no')
  await keyboard.type('1234')
  // It may be the same sale; only the cashier knows.
  const byCard = await checkOut(page, async () => {
    await press(page, 'CheckOut & Print')
    await see(page, 'The bill that got no response had the same total. Is this a new sale?')
    await press(page, 'Yes')
  })
  await page.getByText('Record saved. Device not supported.').waitFor()
  expect(await bill(page)).toEqual([])

  await press(page, 'Close Counter')
  await inBox('total_amount')
  await keyboard.type('112.10\n')
  // It stands until it has been seen.
  await page.getByText('Not Tally -0.25').click()
  await page.getByText('Web browser does not support printing.').click()
  await page.evaluate('location.hash = "/MobilePOS/MobilePOSList/Detail"')
  await openFound(page, { 'Transaction Date': byCard.hd_trandate }, byCard.hd_refno)
  expect(await fact(page, 'Credit Card No')).toBe('xxxxxx1234')
  expect(faults).toEqual([])
})

test("two browsers of two outlets sell side by side, and a phone closes the lost one's session", async () => {
  const [east, west] = [await signIn('cashier'), await signIn('cashier', 'phone')]
  const register = async (page: Page, store: string) => {
    await page.getByRole('heading', { name: 'Register Counter' }).waitFor()
    await choose(page, 'Store', store)
    await page.getByLabel('Counter Name').fill('Door')
    await press(page, 'Next')
  }
  const begin = async (page: Page, store: string) => {
    await page.getByRole('heading', { name: store }).waitFor()
    await page.getByLabel('Open Counter Amount').fill('50')
    await press(page, 'Next')
    await press(page, 'ZTILL Lanterns')
  }
  const sell = async (page: Page, times: number) => {
    for (let time = 0; time < times; time++) await page.getByRole('button', { name: /ZTILL-2:/ }).click()
    await press(page, 'Cash')
    await page.getByLabel('Total Received Amount').fill('10')
    return (await checkOut(page, () => press(page, 'CheckOut'))).hd_refno
  }

  await east.page.evaluate('location.hash = "/MobilePOS/MobilePOS"')
  await register(east.page, 'East Gate')
  await begin(east.page, 'East Gate')
  // The second outlet's browser is not taken for the first one's.
  await west.page.evaluate('location.hash = "/MobilePOS/MobilePOS"')
  await west.page.getByText('East Gate').waitFor()
  await press(west.page, 'No')
  await register(west.page, 'West Gate')
  await begin(west.page, 'West Gate')
  const references = await Promise.all([sell(east.page, 1), sell(west.page, 2)])
  await east.page.getByRole('heading', { name: 'East Gate' }).waitFor()
  await west.context.close()

  const found = await signIn('cashier', 'phone')
  await simulateDevice(found.page)
  await open(found.page, '/MobilePOS/MobilePOSCashRegisterMaster')
  const lost = found.page.getByRole('listitem').filter({ hasText: 'West Gate' })
  await lost.getByText('Open since').waitFor()
  // It was forgotten for days: whoever sells there next reads that the float isn't his.
  await inCompany(`update own.pos_cash_reg_start_close set tcr_opentime = '2024-05-06T01:30Z'
    from own.storemst where st_no = tcr_pos_store_no and st_code = 'ZWEST'`)
  await lost.getByRole('button', { name: 'Choose' }).click()
  await press(found.page, 'Yes')
  await found.page.getByText('Open since 2024-05-06 09:30, ').waitFor()
  expect(await east.page.getByText('Open since').count()).toBe(0)
  for (const [page, counted] of [
    [east.page, '51.10'],
    [found.page, '52.20'],
  ] as const) {
    await press(page, 'Close Counter')
    await page.getByLabel('Total Amount').fill(counted)
    await press(page, 'UPDATE')
    await see(page, 'Tally')
  }

  const admin = await callAs('admin')
  const { data: bills } = (await admin.get('/api/GetDefaultMobilePosListing')).body
  const { data: closings } = (await admin.get('/api/PosCashRegister/getReportListingData')).body
  const storeOf = (reference: string) => bills.find((one: { hd_refno: string }) => one.hd_refno === reference).hd_store
  expect(references.map(storeOf)).toEqual(['ZEAST', 'ZWEST'])
  expect(closings.slice(0, 2).map(({ store }: { store: string }) => store)).toEqual(['ZWEST', 'ZEAST'])
  expect([...east.faults, ...found.faults]).toEqual([])
})
