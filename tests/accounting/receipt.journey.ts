/*
 * Plays a clerk's work with receipts, journals and the cash book, from a new debtor to a printed
 * receipt. The helpers find boxes and buttons by their exact names, and hold delays requests so
 * that input can meet a late answer. Names and references carry the current time, so that each
 * test finds its own records among those of earlier runs. Several tests use the keyboard alone and
 * so depend on the order in which Enter moves the focus.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { simulatePrinterless } from '../simulatePrinterless.ts'

useBrowser()

/**
 * Without "exact" a name also matches as part of a longer one and regardless of case, so "SAVE"
 * would find "SAVE & PRINT" too.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
/** Its heading also says what the books still lack. */
const openAdvance = (page: Page) => page.getByRole('button', { name: /^ADVANCE/ }).click()
const box = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const isFocused = (element: Element) => element === document.activeElement

/** Opens the receipts of all days: midnight may have passed since the last was saved. */
async function openReceipts(page: Page) {
  await open(page, '/Accounting/Transaction/ReceiptAcknowledgeListing')
  await box(page, 'Receipt Date').clear()
  // The click takes the focus out of the emptied date before anything is searched.
  await box(page, 'Cheque No.').click()
}

/** Keeps the answers of an address back until the function that it answers is called. */
async function hold(page: Page, address: RegExp) {
  // The request itself waits in the route until the returned function is called. The promise then
  // stays resolved, so later requests to the address pass at once. The route has to be set before
  // the page asks.
  let bring = () => {}
  const wanted = new Promise<void>((resolve) => {
    bring = resolve
  })
  await page.route(address, async (route) => {
    await wanted
    await route.continue()
  })
  return bring
}

test('a clerk on her phone goes from a journal invoice to its receipt and a zero balance', async () => {
  const { page, faults } = await signIn('accounts', 'phone')
  const slide = page.getByRole('dialog')
  const debtor = `Journey ${Date.now()}`
  await open(page, '/Accounting/Master/Debtor')
  await box(page, 'Code').fill(`J${Date.now()}`)
  await page.getByRole('textbox', { name: 'Name' }).first().fill(debtor)
  await choose(page, 'Term', '30D')
  // Whoever types a 0 to stop a debtor reads what it does.
  for (const [limit, told] of [
    ['2500', 0],
    ['0', 1],
  ] as const) {
    await box(page, 'Limit').fill(limit)
    // The hint has to be absent at 2500 and to appear at 0, so the count goes from 0 to 1.
    await expect.poll(() => page.getByText('No Limit').count()).toBe(told)
  }
  await press(page, 'CREATE')
  await page.waitForURL(/DebtorListing$/)

  for (const [type, series, amount] of [
    ['Invoice', 'INV', '100.10'],
    ['Credit Note', 'CDN', '30'],
  ] as const) {
    // Just the first round opens the page. After a save the choice of type comes back by itself,
    // and the credit note starts from there.
    if (type === 'Invoice') await open(page, '/Accounting/Transaction/DebtorJournal')
    await slide.getByRole('button', { name: type }).waitFor()
    // Escape must not close this choice, since the page has nothing to show without a type. The
    // click that follows would find no button.
    await page.keyboard.press('Escape')
    await slide.getByRole('button', { name: type }).click()
    await choose(page, 'Debtor', debtor)
    // Whoever switches this on would look for the tax among that of the quarter.
    await page.getByRole('switch', { name: 'Has SST' }).check({ force: true })
    await page.getByText('no tax is booked').waitFor()
    // With its comma dropped on the way it would be a hundred times as much.
    await box(page, 'Amount').pressSequentially(`${amount},50`)
    await press(page, 'SAVE')
    await page.getByText('Please input data only number.').waitFor()
    // The refused text stays in the box as typed, here "100.10,50", so the clerk can see and
    // correct it.
    expect(await box(page, 'Amount').inputValue()).toBe(`${amount},50`)
    await box(page, 'Amount').fill(amount)
    await press(page, 'SAVE')
    await page.getByText(new RegExp(`^${series}\\d{6} Record saved\\.$`)).waitFor()
  }

  const readAging = async () => {
    await open(page, '/Reports/DebtorReports/DebtorAging')
    await choose(page, 'Debtor', debtor)
    await press(page, 'SEARCH')
    return page.locator('p', { hasText: 'Total Outstanding' }).textContent()
  }
  // The invoice of 100.10 less the credit note of 30 leaves 70.10. It also shows that the switch
  // for the tax has added nothing.
  expect(await readAging()).toBe('Total Outstanding: 70.10')
  await page.getByRole('link', { name: '70.10' }).click()
  await page.getByText(/^INV\d{6}$/).click()
  await slide.getByText('No Records').waitFor()
  await slide.getByRole('button', { name: 'Close' }).last().click()

  await open(page, '/Accounting/Transaction/ReceiptAcknowledge')
  await slide.getByRole('button', { name: 'Cash' }).click()
  await choose(page, 'Debtor', debtor)
  await box(page, 'Description').fill('Paid at the door')
  // A name that stands for nobody leads to nobody's invoices, the former debtor's neither.
  await page.getByRole('combobox', { name: 'Debtor' }).fill(`${debtor}x`)
  await press(page, 'Apply Invoice')
  await page.getByText('Data not found').first().waitFor()
  // The focus goes back to the name that has to be corrected, and the list of invoices must not
  // have opened.
  await expect.poll(() => page.getByRole('combobox', { name: 'Debtor' }).evaluate(isFocused)).toBe(true)
  expect(await slide.count()).toBe(0)
  await choose(page, 'Debtor', debtor)
  await press(page, 'Apply Invoice')
  // Both are chosen, so the receipt settles 100.10 less 30, and the sum shown must be 70.10 again.
  for (const reference of [/^INV/, /^CDN/]) await slide.getByRole('switch', { name: reference }).check({ force: true })
  await slide.getByText('70.10').waitFor()
  await slide.getByRole('button', { name: 'SAVE', exact: true }).click()
  // The question for the next receipt's type tells that this one is stored. Leaving the page
  // earlier could cut the save short.
  await slide.getByText('Select Receive Type').waitFor()

  await openReceipts(page)
  await choose(page, 'Debtor', debtor)
  await press(page, 'SEARCH')
  // One receipt settles both papers, so its row names them together.
  await page.getByText(/^INV\d{6}, CDN\d{6}$/).waitFor()
  expect(await readAging()).toBe('Total Outstanding: 0.00')
  expect(faults).toEqual([])
})

test('Enter leads through the cash book, and an incomplete entry is completed from its listing', async () => {
  const { page, faults } = await signIn('accounts')
  const reference = `Tyre ${Date.now()}`
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))
  await open(page, '/Accounting/Transaction/CashBook')
  await page.getByRole('dialog').getByRole('button', { name: 'Bank' }).click()
  // What is missing stands in the closed panel.
  await openAdvance(page)
  await press(page, 'Save')
  // Save has to lead to the box that still lacks something instead of storing the entry.
  await expect.poll(focused).toBe('Bank Account')
  await choose(page, 'Bank Account', 'Merbok')
  await box(page, 'Amount').click()
  // Enter on the empty Amount stays there. Then 108 leads to Ref No 2, the reference to
  // Description, and the text to Ref No 1. That box is left empty, and Enter returns to Amount.
  // The focus is read right after the key, so it has to move without waiting for an answer.
  const passed = []
  for (const text of ['', '108', reference, 'Front left', '']) {
    await page.keyboard.type(text)
    await page.keyboard.press('Enter')
    passed.push(await focused())
  }
  expect(passed).toEqual(['Amount', 'Ref No 2', 'Description', 'Ref No 1', 'Amount'])
  await press(page, 'Save')
  // No journal account has been chosen yet, so the entry goes to the incomplete ones.
  await page.getByText('Record Saved To Incompleted Bill.').waitFor()

  await open(page, '/Accounting/Transaction/IncompleteCashBook')
  await page.getByRole('row', { name: reference }).getByRole('button', { name: 'Edit' }).click()
  await expect.poll(() => box(page, 'Description').inputValue()).toBe('Front left')
  await openAdvance(page)
  await choose(page, 'Journal Account', 'Repairs')
  // The tax and the number below follow from answers of the service. Both are awaited, so that the
  // save doesn't run ahead of them.
  await expect.poll(() => box(page, 'GST Amount').inputValue()).toBe('0.00')
  // This box was passed over empty, and the number is given when the entry is completed.
  await expect.poll(() => box(page, 'Ref No 1').inputValue()).toMatch(/^BANK\d{6}$/)
  await press(page, 'Save')
  await page.getByText('Record Saved.').waitFor()
  await page.getByText('Select Cash Book Type').waitFor()
  expect(faults).toEqual([])
})

test('what is typed into a box of the cash book replaces what comes into it just then', async () => {
  const { page, faults } = await signIn('accounts')
  await open(page, '/Accounting/Transaction/CashBook')
  await page.getByRole('dialog').getByRole('button', { name: 'Bank' }).click()
  await openAdvance(page)
  // Both routes are set before the account is chosen, because that choice can already send the
  // requests.
  const [bringTax, bringReference] = [await hold(page, /\/api\/Account\/\d+/), await hold(page, /RefNoStat/)]
  await choose(page, 'Journal Account', 'Repairs')
  for (const [filled, bring, text] of [
    [page.getByRole('combobox', { name: 'Tax Code' }), bringTax, 'ZR'],
    [box(page, 'Ref No 1'), bringReference, 'R-77'],
  ] as const) {
    // The box has the focus before its value arrives. The value must come in marked, so that
    // typing replaces it. Otherwise "ZR" would be added to what is there and the comparison would
    // fail.
    await filled.focus()
    bring()
    await expect.poll(() => filled.inputValue()).not.toBe('')
    await page.keyboard.type(text)
    expect(await filled.inputValue()).toBe(text)
  }
  expect(faults).toEqual([])
})

test('what a finger has picked in the cash book is not left marked', async () => {
  const { page, faults } = await signIn('accounts', 'phone')
  await open(page, '/Accounting/Transaction/CashBook')
  // These are taps and not clicks, because the page can tell a finger from a mouse.
  await page.getByRole('dialog').getByRole('button', { name: 'Bank' }).tap()
  await openAdvance(page)
  const account = page.getByRole('combobox', { name: 'Journal Account' })
  await account.tap()
  await page.getByRole('option').first().tap()
  await expect.poll(() => account.inputValue()).not.toBe('')
  // Equal ends of the selection mean that nothing is marked. The value is awaited first, as an
  // empty box would pass without proving anything.
  expect(await account.evaluate((input: HTMLInputElement) => input.selectionStart !== input.selectionEnd)).toBe(false)
  expect(faults).toEqual([])
})

test('a receipt is printed as it is saved, shared as a PDF and printed again from its listing', async () => {
  const { page, faults } = await signIn('accounts')
  const reference = `C${Date.now()}`
  // The simulated device has to be in place before the page is opened.
  await simulatePrinterless(page)
  await open(page, '/Accounting/Transaction/ReceiptAcknowledge')
  await page.getByRole('dialog').getByRole('button', { name: 'Cheque' }).click()
  await choose(page, 'Debtor', 'Pandan')
  await box(page, 'Amount').fill('1234.5')
  await box(page, 'Ref No. 2 / Cheque No.').fill(reference)
  await box(page, 'Description').fill('On account')
  // No printer is connected yet: the receipt is stored all the same, and the next one begins.
  await press(page, 'SAVE & PRINT')
  await page.getByText(/^REC\d{6} Record saved\. No printer is connected\.$/).click()
  // The choice of type is there again, so the next receipt could begin although nothing was
  // printed.
  await page.getByRole('dialog').getByRole('button', { name: 'Cheque' }).click()

  // The expression is given as text because simulatedDevice exists only in the page and TypeScript
  // doesn't know it here.
  await page.evaluate('simulatedDevice.connectedPrinter = simulatedDevice.printers[0].id')
  // The device keeps what it was sent as pieces of hexadecimal text. Joined and decoded, they give
  // the printed text, and it is read anew with every call because printing takes a while.
  const paper = async () =>
    Buffer.from(await page.evaluate<string>('simulatedDevice.printed.join("")'), 'hex').toString()
  const find = async () => {
    await openReceipts(page)
    await box(page, 'Cheque No.').fill(reference)
    await press(page, 'SEARCH')
  }
  await find()
  const row = page.getByRole('row', { name: reference })
  await row.getByRole('button', { name: 'Print' }).click()
  await expect.poll(paper).toContain('Transaction No')
  // The "s" flag lets the dots run across line breaks, so the parts have to appear in this order
  // anywhere on the paper. The typed 1234.5 is printed as 1,234.50.
  expect(await paper()).toMatch(new RegExp(`Pandan.*RM 1,234.50.*${reference}.*Cheque.*Salesman: Kavitha Raman`, 's'))

  // A print leaves the search as it is.
  await expect.poll(() => page.getByRole('progressbar').count()).toBe(0)
  expect(await box(page, 'Cheque No.').inputValue()).toBe(reference)
  await row.getByRole('button', { name: 'Edit' }).click()
  await press(page, 'SAVE AS PDF')
  // Until the PDF is made there is no first file, so the expression gives undefined and the poll
  // goes on.
  await expect
    .poll(() => page.evaluate('simulatedDevice.files[0]?.name'))
    .toMatch(/M_ReceiptAcknowledgement_REC\d{6}\.pdf$/)
  expect(faults).toEqual([])
})

test('receipts that are typed one after the other, without a look at the page, are all stored as typed', async () => {
  const { page, faults } = await signIn('accounts')
  const stored: unknown[] = []
  // What is collected is the body of a request that was answered with success, so a refused
  // receipt is missing from the list.
  page.on('response', (reply) => {
    if (!reply.url().includes('/MiddleReceiptAck/Create') || !reply.ok()) return
    const { ra_receipt_amount, ra_cheque_refno2, ra_description } = reply.request().postDataJSON()
    stored.push([ra_receipt_amount, ra_cheque_refno2, ra_description])
  })
  // The delay of 400 milliseconds makes sure that the typing runs ahead of the lists that the form
  // needs.
  await page.route(/\/api\/ListItem/, async (route) => {
    // The receive types come after all else.
    await new Promise((resolve) => setTimeout(resolve, 400))
    await route.continue()
  })
  await open(page, '/Accounting/Transaction/ReceiptAcknowledge')
  await page.getByRole('dialog').getByRole('button', { name: 'Cheque' }).waitFor()
  // The first receipt becomes 11.01, 700100 and "Paid 0", the last .5, 700102 and "Paid 2". The
  // different values would show if a box had taken the text of its neighbour or of the receipt
  // before.
  const receipts = ['11.01', '1200', '.5'].map((amount, place) => [amount, `70010${place}`, `Paid ${place}`])
  // Each line break is an Enter: the first takes the type, later ones lead from box to box, and
  // the last ones save. A key too many or too few would shift whatever is typed after it.
  for (const [amount, cheque, text] of receipts)
    await page.keyboard.type(`\nPandan\n\n${amount}\n${cheque}\n\n${text}\n\n\n`, { delay: 20 })
  // The typing is over long before the last answer, so the poll gets 30 seconds. The amounts are
  // compared as text, so ".5" has to be sent just as it was typed.
  await expect.poll(() => stored, { timeout: 30_000 }).toEqual(receipts)
  expect(faults).toEqual([])
})
