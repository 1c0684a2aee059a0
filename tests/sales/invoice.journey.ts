/*
 * Follows tax invoices from writing to printing, approval and the orders that they deliver.
 * `beforeAll` stores one product and one debtor that most tests share, and tests whose result
 * depends on open orders create a debtor of their own. `write` leaves an unsaved invoice with one
 * line, `setQuantity` changes that line, `saveDocument` answers the stored header, and
 * `findInListing` takes its number to find the invoice again. What the page can't show, such as
 * whether an order is done, is read from the service through `callAs`.
 */
import type { Page, Route } from 'playwright-core'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser, watchFaults } from '../openBrowser.ts'
import { simulatePrinterless } from '../simulatePrinterless.ts'
import { saveDocument } from './saveDocument.ts'

useBrowser()

const path = '/Inventory/Transaction'

const product = 'ZINV-1'
const debtor = 'Zamrud Invoice Stores'
/**
 * Given by the service when the product is stored; the hotel's orders need it, too.
 */
let candles: number

beforeAll(async () => {
  const admin = await callAs('admin')
  const record = { prdt_code: product, prdt_name1: 'Candles', prdt_unit: 'BOX', prdt_price: 4.35 }
  candles = (await admin.put('/api/Product/', record)).body.prdt_no
  // An order is refused once the invoices of other journeys have sold what there was.
  const stock = { move_date: '2026-01-02', move_store_no: 1, move_product_no: candles, move_qty: 1000 }
  await admin.put('/api/MercMovement/', stock)
  const address = { dbtr_address1: '4 Candle Road' }
  // The limit lets the ordinary invoices through, such as 30 × 4.35 = 130.50, while 230 × 4.35 =
  // 1000.50 goes just beyond it.
  await admin.put('/api/Debtor/', { dbtr_code: 'ZINV', dbtr_name1: debtor, dbtr_term: 1, dbtr_limit: 1000, ...address })
})

/**
 * Ends with the ORDERS group open and the line chosen but nothing saved, which is where
 * `setQuantity` and `saveDocument` take over.
 */
async function write(page: Page, code = product, name = debtor) {
  await open(page, `${path}/TaxInvoice`)
  await choose(page, 'Debtor', name)
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', code)
}

/** The cursor stands in the quantity when a line opens, and in the product box when it has closed. */
async function setQuantity(page: Page, quantity: string) {
  await page.getByRole('button', { name: product }).click()
  await page.locator('[name="qty"]:focus').waitFor()
  // What is typed replaces the quantity that stood there: 30 typed over a 3 must give 30, not 330.
  await page.keyboard.type(quantity)
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
  await page.locator('[aria-label="Select Product"]:focus').waitFor()
}

/**
 * Leaves the present page through the menu, and "Yes" answers the question that comes up on
 * leaving. It returns once a single "Edit" button is left, so callers can press "Edit" or "Print"
 * without saying which.
 */
async function findInListing(page: Page, reference: string) {
  await page.getByRole('link', { name: 'Transaction' }).click()
  await page.getByRole('button', { name: 'Yes' }).click()
  await open(page, `${path}/TaxInvoiceListing`)
  await page.getByRole('textbox', { name: 'Reference No' }).fill(reference)
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await expect.poll(() => page.getByRole('button', { name: 'Edit' }).count()).toBe(1)
}

test('a salesman writes an invoice, changes it and prints it again', async () => {
  const { page, faults } = await signIn('sales')
  await simulatePrinterless(page)
  await write(page)
  await setQuantity(page, '3')
  // No printer is connected yet: the invoice is saved all the same, and the next one stands ready.
  const { hd_refno, hd_amount } = await saveDocument(page, 'SAVE & PRINT')
  await page.getByText('No printer is connected.').click()
  // An empty debtor shows that the form has moved on to a new invoice.
  expect(await page.getByRole('combobox', { name: 'Debtor' }).inputValue()).toBe('')

  await findInListing(page, hd_refno)
  await page.getByRole('button', { name: 'Edit' }).click()
  // The button bearing the number appears when the stored invoice has been loaded; before that,
  // ORDERS might still belong to an empty form.
  await page.getByRole('button', { name: hd_refno }).waitFor()
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await setQuantity(page, '30')
  const changed = await saveDocument(page)
  // The number stays the same while the amount goes from 3 × 4.35 = 13.05 to 30 × 4.35 = 130.50.
  expect([changed.hd_refno, hd_amount, changed.hd_amount]).toEqual([hd_refno, 13.05, 130.5])

  await findInListing(page, hd_refno)
  await page.evaluate('simulatedDevice.connectedPrinter = simulatedDevice.printers[0].id')
  await page.getByRole('button', { name: 'Print' }).click()
  // The simulated printer collects its data as pieces of hexadecimal text, which are joined before
  // they are turned back into characters.
  const paper = async () =>
    Buffer.from(await page.evaluate<string>('simulatedDevice.printed.join("")'), 'hex').toString()
  await expect.poll(paper).toContain('Signature')
  // The flag `s` lets the dots run across line breaks, so the pattern checks the order of the
  // parts over the whole paper.
  expect(await paper()).toMatch(new RegExp(`INVOICE.*${hd_refno}.*x30.*Total Amt.* 130.50`, 's'))
  expect(faults).toEqual([])
})

test('whoever saves an invoice reads what became of it, though the phone closed its page before the answer came', async () => {
  const { page: first, context, faults } = await signIn('sales', 'phone')
  let saved = ''
  /** Presses SAVE; the page ends once `sent` has dealt with that. Answers the next one, with what it says. */
  const closeWhileSaving = async (page: Page, sent: (route: Route) => unknown) => {
    await write(page)
    // Resolves after the page has closed, so the next page can't open while the old one is still
    // alive. The route is set before SAVE is pressed, because the request follows at once.
    const closing = new Promise<void>((resolve) =>
      page.route(/TaxInvoice\/Create/, async (route) => {
        await sent(route)
        await page.close()
        resolve()
      }),
    )
    await page.getByRole('button', { name: 'SAVE', exact: true }).tap()
    await closing
    const next = await context.newPage()
    // `signIn` gave the list for the first page; faults of each later page are added to that same
    // list.
    faults.push(...watchFaults(next))
    // Without the part behind `#`, the application starts as if opened afresh, and it must bring
    // up the unfinished save by itself.
    await next.goto(first.url().replace(/#.*/, ''))
    const notice = next.getByText(/^Tax Invoice.*: This was/)
    return { next, told: await notice.textContent() }
  }
  // The request reaches the service and the invoice is stored, but the page never gets the answer.
  // The next page must therefore find out that it was saved, and under which number.
  const stored = await closeWhileSaving(first, async (route) => {
    saved = (await (await route.fetch()).json())[0].hd_refno
  })
  expect(stored.told).toMatch(new RegExp(`^Tax Invoice ${saved}, .*: This was saved\\.`))
  await stored.next.getByRole('button', { name: 'Ok' }).tap()

  // Here the request never reaches the service, so the notice must say the opposite. "Yes" then
  // has the new page save the invoice after all.
  const lost = await closeWhileSaving(stored.next, (route) => route.abort())
  expect(lost.told).toContain('This was not saved.')
  await lost.next.getByRole('button', { name: 'Yes' }).tap()
  await lost.next.getByText(/^Tax Invoice \w+, .*: Record saved\.$/).waitFor()
  expect(faults).toEqual([])
})

test('who writes the next invoice reads which order the last one took, and writes the right number into that', async () => {
  const admin = await callAs('admin')
  const { body: stocked } = await admin.get('/api/Product/1')
  const { body: fleet } = await admin.put('/api/Debtor/', {
    dbtr_code: 'ZFLEET',
    dbtr_name1: 'Zamrud Fleet',
    dbtr_term: 1,
  })
  const ofFleet = { hd_customer: fleet.dbtr_no, hd_trandate: '2026-01-05' }
  const lines = [{ dt_prdcode: 1, dt_qty: 1, dt_price: stocked.prdt_price }]
  // Stores a sales order over one piece for the fleet, with the given plate as the customer's own
  // number, and answers its header.
  const order = async (hd_yourno: string) => {
    const ordHeader = { ...ofFleet, hd_type2: 'SO', hd_yourno }
    return (await admin.put('/api/OrderHeader/SalesOrder/Create', { ordHeader, ordDetail: lines })).body[0]
  }
  // Its invoices bear its lorries' plates, as a rule.
  const billHeader = { ...ofFleet, hd_type2: 'INV', hd_yourno: (await order('WXY 3')).hd_yourno }
  expect((await admin.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: lines })).status).toBe(200)
  // Stored one after the other, so WXY 1 is the older of the two open orders and the one that the
  // next invoice is expected to take.
  const [first, second] = [await order('WXY 1'), await order('WXY 2')]
  const { page, faults } = await signIn('sales', 'phone')
  await simulatePrinterless(page)
  await write(page, stocked.prdt_code, 'Zamrud Fleet')
  // "Your Ref." was left empty, so the order named in the notice is the service's choice.
  const { hd_refno } = await saveDocument(page, 'SAVE & PRINT')
  const told = page.getByText(`${hd_refno} delivers ${first.hd_refno} (WXY 1).`)
  await told.waitFor()
  // It stays while the next one is written, whatever the printer says.
  await page.getByText('No printer is connected.').click()
  // Choosing a debtor starts the next invoice, and the notice about the last one must outlive
  // that.
  await choose(page, 'Debtor', debtor)
  await told.waitFor()

  await findInListing(page, hd_refno)
  await page.getByRole('button', { name: 'Edit' }).tap()
  await page.getByRole('button', { name: hd_refno }).waitFor()
  await page.getByRole('button', { name: 'GENERAL' }).tap()
  // Naming the second order by its number moves the invoice over to it. The first order must
  // become open again, which the last check reads as 0 for the first and 1 for the second.
  await page.getByRole('textbox', { name: 'Your Ref.' }).fill(second.hd_refno)
  await saveDocument(page)
  // After an order was named by hand there is nothing to tell, so no notice may appear.
  expect(await page.getByText(/delivers/).count()).toBe(0)
  const isDone = async ({ hd_transno }: { hd_transno: number }) =>
    (await admin.get(`/api/OrderHeader/${hd_transno}/AR/SO/${fleet.dbtr_no}`)).body.hd_order_done
  expect([await isDone(first), await isDone(second)]).toEqual([0, 1])
  expect(faults).toEqual([])
})

test("a hotel's invoice for the month names each guest's order, and leaves that of who is still there", async () => {
  const admin = await callAs('admin')
  const name = 'Zamrud Hotel'
  const { body: hotel } = await admin.put('/api/Debtor/', { dbtr_code: 'ZHOTEL', dbtr_name1: name, dbtr_term: 1 })
  const ordHeader = { hd_type2: 'SO', hd_customer: hotel.dbtr_no, hd_trandate: '2026-01-05' }
  const ordDetail = [{ dt_prdcode: candles, dt_qty: 1, dt_price: 4.35 }]
  const orders: { hd_transno: number; hd_refno: string }[] = []
  // Stored one by one, so the first element is the oldest order. It belongs to the guest who is
  // still there.
  while (orders.length < 40)
    orders.push((await admin.put('/api/OrderHeader/SalesOrder/Create', { ordHeader, ordDetail })).body[0])
  const { page, faults } = await signIn('sales')
  await write(page, product, name)
  // One box for each of the 39 orders named below; the fortieth isn't billed.
  await setQuantity(page, '39')
  await page.getByRole('button', { name: 'GENERAL' }).click()
  // Leaves out the oldest order. Were orders taken by age instead of by the numbers written, that
  // one would be done and a later one left open.
  const numbers = orders.slice(1).map(({ hd_refno }) => hd_refno)
  await page.getByRole('textbox', { name: 'Your Ref.' }).fill(numbers.join(', '))
  await saveDocument(page)
  const read = ({ hd_transno }: { hd_transno: number }) =>
    admin.get(`/api/OrderHeader/${hd_transno}/AR/SO/${hotel.dbtr_no}`)
  const stored = await Promise.all(orders.map(read))
  // `Promise.all` keeps the order of `orders`, so the 0 belongs to the first one and the 39 ones
  // to those that were named.
  expect(stored.map(({ body }) => body.hd_order_done)).toEqual([0, ...numbers.map(() => 1)])
  expect(faults).toEqual([])
})

test('who may not change an invoice still gets its paper, and saves nothing', async () => {
  const { page, faults } = await signIn('reader', 'phone')
  await simulatePrinterless(page)
  await open(page, `${path}/TaxInvoiceListing`)
  // Takes whichever invoice comes first, so at least one must have been stored before.
  await page.getByRole('button', { name: 'Edit' }).first().tap()
  const saves: string[] = []
  // Listens before the button is pressed, and notes each PUT that the page sends. The list must
  // still be empty once the file exists.
  page.on('request', (request) => request.method() === 'PUT' && saves.push(request.url()))
  await page.getByRole('button', { name: 'SAVE AS PDF' }).tap()
  // Gives undefined until the file has been made, which the poll simply tries again.
  const file = () => page.evaluate<string | undefined>('simulatedDevice.files[0]?.name')
  await expect.poll(file, { timeout: 30_000 }).toMatch(/_TaxInvoice_\w+\.pdf$/)
  // The number stands between the last `_` and the ending: `..._TaxInvoice_AB12.pdf` splits into
  // parts of which the last but one is `AB12`.
  const number = (await file())!.split(/[_.]/).at(-2)!
  await page.getByRole('button', { name: number }).waitFor()
  expect([saves, faults]).toEqual([[], []])
})

test('where there are several types of invoice, a phone shows the chosen one until it is saved', async () => {
  const admin = await callAs('admin')
  const van = { bilctrl_doc: 'AR-BIL', bilctrl_type: 'I', bilctrl_name: 'ZVAN', bilctrl_desc: 'Van Invoice' }
  await admin.put('/api/BillControl/', { ...van, bilctrl_prefix: 'ZV', bilctrl_userdefine1: 'I', bilctrl_sorting: 9 })
  // The other journeys' invoices have no choice.
  onTestFinished(async () => {
    // Registered right after the type was stored, so it is withdrawn even if a later step fails.
    await admin.put('/api/BillControl/AR-BIL/I/ZVAN', { bilctrl_userdefine1: '' })
  })
  const { page, faults } = await signIn('sales', 'phone')
  await open(page, `${path}/TaxInvoice`)
  await choose(page, 'Document Type', 'Van Invoice')
  await choose(page, 'Debtor', debtor)
  await page.getByRole('button', { name: 'ORDERS' }).tap()
  // The choice was made in a group that is closed by now, so the text must also be shown outside
  // it.
  await page.getByText('Van Invoice', { exact: true }).waitFor()
  expect(faults).toEqual([])
})

test('who was refused a line goes on to any part of the invoice', async () => {
  const admin = await callAs('admin')
  const rested = { prdt_code: 'ZINV-2', prdt_name1: 'Lamps', prdt_unit: 'BOX', prdt_price: 4.35 }
  const { body } = await admin.put('/api/Product/', rested)
  const { page, faults } = await signIn('sales')
  await write(page, rested.prdt_code)
  // Withdrawn only after it was put on the invoice: earlier, it might not have been offered at
  // all. This way the refusal comes from saving.
  await admin.put(`/api/Product/${body.prdt_no}`, { prdt_active: 0 })
  await page.getByRole('button', { name: 'SAVE', exact: true }).click()
  await page.getByText(`${rested.prdt_code}: This product is not active.`).click()
  await page.getByRole('button', { name: 'GENERAL' }).click()
  await page.getByRole('textbox', { name: 'Your Ref.' }).fill('By phone')
  expect(faults).toEqual([])
})

test('closed groups show where an invoice goes, and what was typed for the customer before', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, `${path}/TaxInvoice`)
  // This debtor is replaced further down, to show that the reference typed in between stays.
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'GENERAL' }).click()
  await page.getByRole('textbox', { name: 'Your Ref.' }).fill('PO-77')
  // A closed group's button carries a summary behind its title, so the pattern fixes just the
  // beginning.
  await page.getByRole('button', { name: /^DEBTOR/ }).click()
  await choose(page, 'Debtor', debtor)
  // Several families may share one debtor.
  await page.getByRole('button', { name: 'Change Address', exact: true }).click()
  const slide = page.getByRole('dialog')
  await slide.getByRole('textbox', { name: 'Name 1' }).fill('Mrs Noi')
  await slide.getByRole('button', { name: 'SAVE' }).click()
  await page.getByRole('button', { name: 'ORDERS' }).click()
  // The summary must join the name typed for this invoice with the address stored for the debtor.
  await page.getByRole('button', { name: /^DEBTOR.*Mrs Noi.*4 Candle Road/ }).waitFor()
  await page.getByRole('button', { name: /^GENERAL.*PO-77/ }).waitFor()
  expect(faults).toEqual([])
})

test('an invoice over the limit waits until the office has approved it', async () => {
  const { page, faults } = await signIn('sales')
  await write(page)
  await setQuantity(page, '230')
  // Saving asks a question first because the amount is over the limit. The third argument answers
  // it, so that `saveDocument` can go on to the stored header.
  const { hd_refno } = await saveDocument(page, 'SAVE', () => page.getByRole('button', { name: 'Ok' }).click())
  // Until it is approved, the invoice bears a provisional number, which is also how the office
  // finds the request.
  expect(hd_refno).toMatch(/^TMP/)

  // A second user with a page and a list of faults of his own; both lists are checked at the end.
  const office = await signIn('accounts')
  await open(office.page, `${path}/ApprovalRequestList`)
  const request = office.page.getByRole('listitem').filter({ hasText: hd_refno })
  expect(await request.innerText()).toMatch(/Credit Limit.*Wei Jian Tan/s)
  await request.getByRole('button', { name: 'Approve' }).click()
  await office.page.getByText('Approved the request!').waitFor()
  await request.getByText('Approved', { exact: true }).waitFor()
  expect([...faults, ...office.faults]).toEqual([])
})
