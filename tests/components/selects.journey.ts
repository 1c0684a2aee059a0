/*
 * Exercises the boxes in which a record is found by typing: what is taken, refused or marked,
 * where the focus goes, and what is sent in the end. Many tests decide themselves when the service
 * answers: a route on the search waits for the promise `held`, and `release` lets the requests go,
 * so that keys and clicks surely come first. `openStored` catches the requests that would change a
 * stored record, so their content can be compared. Results are mostly polled, as the boxes settle
 * some time after the key.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test('Tab waits for the record that was typed, and a text that names none is marked', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Debtor')
  const term = page.getByRole('combobox', { name: 'Term', exact: true })
  await term.focus()
  await page.keyboard.type('no such term')
  await page.keyboard.press('Tab')
  // Both conditions are asked of one element: the box is marked and Tab has not left it.
  await expect.poll(() => term.and(page.locator(':focus')).getAttribute('aria-invalid')).toBe('true')
  // Whoever has seen the mark may go on, and finds the text as he left it.
  await page.keyboard.press('Tab')
  // The stop after the box is the button that adds a term, so the second Tab was let through
  // despite the mark.
  await expect.poll(() => page.locator(':focus').getAttribute('aria-label')).toBe('Add: Term')
  await page.keyboard.press('Shift+Tab')
  expect(await term.and(page.locator(':focus')).inputValue()).toBe('no such term')
  // Coming back by Shift+Tab selects the text, so "cod" replaces "no such term" instead of being
  // added to it.
  await page.keyboard.type('cod')
  await page.keyboard.press('Tab')
  await expect.poll(() => term.inputValue()).toBe('COD : Cash on Delivery')
  await expect.poll(() => page.locator(':focus').getAttribute('aria-label')).toBe('Add: Term')
  // Once a record is found, the mark of the earlier text must be gone.
  expect(await term.getAttribute('aria-invalid')).toBe(null)
  expect(faults).toEqual([])
})

test('One press searches, though the box of several choices above the button gets a line less by it', async () => {
  const admin = await callAs('admin')
  // The names are long, so the box grows with them; their first four letters, "Long" and "Ware",
  // become the codes.
  const names = ['Longstanding Customers', 'Warehouse and Deliveries']
  for (const dept_deptname of names)
    await admin.put('/api/Department/', { dept_code: dept_deptname.slice(0, 4), dept_deptname })
  const { page, faults } = await signIn('admin')
  await open(page, '/Reports/HumanResource/ActualAnalysis')
  const box = page.getByRole('combobox', { name: 'Department', exact: true })
  for (const name of names) {
    await box.fill(name)
    await page.getByRole('option', { name }).click()
  }
  // If the button moved away between pressing and letting go, no click would come about and this
  // request would never be sent. The wait starts before the click so as not to miss it.
  const asked = page.waitForRequest(/TimeSheet\/ActualAnalysis/)
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  // Both choices must arrive, as two numbers joined by a comma, such as "7,8".
  expect(new URLSearchParams((await asked).postData()!).get('departmentId')).toMatch(/^\d+,\d+$/)
  expect(faults).toEqual([])
})

test('Enter searches once more after a search that failed', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Debtor')
  // The pattern asks for `search=`, so loading the list without a text is not touched, and `times`
  // lets the second search through.
  await page.route(/Term\?.*search=/, (route) => route.fulfill({ status: 500, json: {} }), { times: 1 })
  const term = page.getByRole('combobox', { name: 'Term', exact: true })
  await term.focus()
  await page.keyboard.type('cod')
  await page.keyboard.press('Enter')
  await expect.poll(() => term.getAttribute('aria-invalid')).toBe('true')
  // The text was not changed in between; Enter alone must ask the service again.
  await page.keyboard.press('Enter')
  await expect.poll(() => term.inputValue()).toBe('COD : Cash on Delivery')
  expect(faults).toEqual([])
})

test('Where several may be meant the list stays open, and the next Enter takes what an arrow key has marked', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Inventory/Master/Product')
  const box = page.getByRole('combobox', { name: 'Category', exact: true })
  const options = page.getByRole('option')
  await box.focus()
  await page.keyboard.type('fr')
  await page.keyboard.press('Enter')
  // "fr" fits two categories, so Enter decides nothing: the text stays as typed, the box is not
  // marked as wrong, and both remain on offer.
  await expect.poll(() => options.count()).toBe(2)
  expect([await box.inputValue(), await box.getAttribute('aria-invalid')]).toEqual(['fr', null])
  const [, second] = await options.allInnerTexts()
  // One press of the arrow leads to the second option, not to the first.
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  expect([await box.inputValue(), await options.count()]).toEqual([second, 0])
  expect(faults).toEqual([])
})

test('While the service is still searching, a listed option can be marked and taken, and no late answer takes its place', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Inventory/Master/Product')
  const box = page.getByRole('combobox', { name: 'Category', exact: true })
  const options = page.getByRole('option')
  // Each case is a text and the keys pressed after it while the search is held: none, Enter, Tab,
  // and Enter with further typing.
  for (const [typed, ...keys] of [['fr'], ['fr', 'Enter'], ['fr', 'Tab'], ['frs', 'Enter', 'f', 'r']]) {
    let release = () => {}
    const held = new Promise<void>((resolve) => (release = resolve))
    await page.route(/Category\?.*search=/, (route) => held.then(() => route.continue()))
    await box.click()
    // The third option shows that the whole list is loaded. It must be there before anything is
    // typed, as the search is held and the two matches can come only from what is already listed.
    await options.nth(2).waitFor()
    await page.keyboard.type(typed!)
    for (const key of keys) await page.keyboard.press(key)
    await expect.poll(() => options.count()).toBe(2)
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    // Where a key followed the text, its late answer is awaited to prove that it changes nothing;
    // without a key no answer has to come. The wait is set up before `release`, or a quick answer
    // could be missed.
    const answers = keys.length ? page.waitForResponse(/Category\?.*search=/) : undefined
    release()
    await answers
    // Handlers still running are waited for, so the next round starts with its own route alone and
    // the part after the loop with none.
    await page.unrouteAll({ behavior: 'wait' })
    // The keys serve as the message, so a failure names its round.
    expect([await box.inputValue(), await options.count()], keys.join()).toEqual(['FRZ : Frozen', 0])
    await page.getByRole('button', { name: 'Clear' }).click()
  }

  // The mark stays on its option when the answer comes beneath it.
  await box.click()
  await options.nth(2).waitFor()
  // The search is not held this time. Enter is pressed after its answer has come, so the mark has
  // to outlast the renewed list.
  const answer = page.waitForResponse(/Category\?.*search=/)
  await page.keyboard.type('fr')
  await expect.poll(() => options.count()).toBe(2)
  await page.keyboard.press('ArrowDown')
  await answer
  await page.keyboard.press('Enter')
  expect(await box.inputValue()).toBe('FRZ : Frozen')
  expect(faults).toEqual([])
})

/** Opens a stored record and answers what its "Update" sends, beside the key; the service gets nothing of it. */
async function openStored(page: Page, path: string) {
  await open(page, path)
  const update = page.getByRole('button', { name: 'UPDATE', exact: true })
  await update.waitFor()
  // For "/Accounting/Master/Debtor/2" the key is the text "2".
  const key = path.split('/').at(-1)
  // Returned while still empty and filled as requests arrive, which is why callers poll it.
  const sent: Record<string, unknown>[] = []
  await page.route(/\/api\//, (route) => {
    // `fallback` passes other methods on to earlier routes or the network, so the page still loads
    // its data. A route that a test adds later is asked before this one.
    if (route.request().method() !== 'PUT') return route.fallback()
    // Entries equal to the key are dropped, whatever their name. The comparison is strict: with
    // the key "4", a value "4" goes, while "4,3" and the number 4 stay.
    const record = Object.entries(route.request().postDataJSON() as object).filter(([, value]) => value !== key)
    sent.push(Object.fromEntries(record))
    return route.fulfill({ json: {} })
  })
  return { update, sent }
}

test('"Update" waits for a record that was typed, also when its user is about to leave', async () => {
  const { page, faults } = await signIn('admin')
  const { update, sent } = await openStored(page, '/Accounting/Master/Debtor/2')
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(/Term\?.*search=/, (route) => held.then(() => route.continue()))
  await page.getByRole('textbox', { name: 'Contact Person' }).fill('Mei')
  await page.getByRole('combobox', { name: 'Term', exact: true }).fill('COD')
  await update.click()
  // Leaving is asked for while the update still waits for the held search. Neither press may get
  // lost: once the search is released, exactly one record must be sent, with the term that was
  // found.
  await page.getByRole('button', { name: 'BACK TO LIST' }).click()
  release()
  await expect.poll(() => sent).toEqual([{ dbtr_contact_person: 'Mei', dbtr_term: 1 }])
  expect(faults).toEqual([])
})

/**
 * The last part of each path is the key that `openStored` takes out of what is sent.
 */
const product = '/Inventory/Master/Product/3'
const user = '/SetupUtilities/UserSetup/User/4'

// An object as outcome is the whole record that must be sent; a text is the message that refuses
// it. In the case of the roles `seen` carries the value from before the change: "4" was stored,
// and "4,3" is sent.
test.each([
  ['part of a name that only one has', product, 'Category', 'Froz', { prdt_category: 5 }],
  ['a code in another case', product, 'Category', 'frs', { prdt_category: 4 }],
  ['one more of several', user, 'Roles', 'Cashier', { user_roles: '4,3', seen: { user_roles: '4' } }],
  ['a name that nobody has', product, 'Category', 'Chill', 'Data not found'],
  ['a name that several have', product, 'Category', 'e', 'Please choose from the list.'],
  ['one of several that nobody has', user, 'Roles', 'Cashire', 'Data not found'],
] as const)('"Update" takes or refuses what was typed: %s', async (_, path, label, typed, outcome) => {
  const { page, faults } = await signIn('admin', 'phone')
  const { update, sent } = await openStored(page, path)
  const box = page.getByRole('combobox', { name: label, exact: true })
  await box.fill(typed)
  await update.tap()
  if (typeof outcome === 'object') await expect.poll(() => sent).toEqual([outcome])
  else {
    // The message names its field, as in "Category: Data not found".
    await page.getByText(`${label}: ${outcome}`).waitFor()
    // The mark outlives its panel, and another press leads back to it.
    await page.locator('form section h2 button').last().tap()
    // With the panel folded the box is gone from the page, so its text and mark cannot be kept in
    // the element itself.
    await box.waitFor({ state: 'detached' })
    await update.tap()
    await expect.poll(() => box.and(page.locator(':focus')).getAttribute('aria-invalid')).toBe('true')
    expect([await box.inputValue(), sent]).toEqual([typed, []])
  }
  expect(faults).toEqual([])
})

test('A document is not saved without the product whose code was mistyped', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, '/Inventory/Transaction/SalesOrder')
  await page.getByRole('combobox', { name: 'Debtor', exact: true }).fill('Cash Sales')
  await page.keyboard.press('Enter')
  // The term is filled in by the choice of the debtor, so it shows that the debtor was taken
  // before the test goes on.
  await expect.poll(() => page.getByRole('textbox', { name: 'Term' }).inputValue()).toContain('COD')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  const box = page.getByRole('combobox', { name: 'Select Product' })
  await box.fill('BEV-0001')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: /^BEV-0001/ }).waitFor()
  // No Enter follows: the mistyped code is left standing when the other tab removes the box.
  await box.fill('BEV-9999')
  await page.getByRole('button', { name: 'GENERAL' }).click()
  await box.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'SAVE', exact: true }).click()
  // Instead of saving, SAVE must lead back to the box on the other tab, with the focus and the
  // code still in it.
  await expect.poll(() => box.and(page.locator(':focus')).inputValue()).toBe('BEV-9999')
  await page.getByText('Data not found').first().waitFor()
  expect(faults).toEqual([])
})

test('A hand scanner adds a line for each code, also when it is faster than the service', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, '/Inventory/Transaction/SalesOrder')
  await page.getByRole('combobox', { name: 'Debtor', exact: true }).fill('Cash Sales')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByRole('textbox', { name: 'Term' }).inputValue()).toContain('COD')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  const box = page.getByRole('combobox', { name: 'Select Product' })
  // The barcode is not written down here but taken from the service's answer, to be scanned below
  // in place of a code.
  const found = page.waitForResponse((reply) => reply.url().includes('BEV-0002'))
  await box.fill('BEV-0002')
  const [{ prdt_barcode }] = (await (await found).json()).data
  await box.fill('')

  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(/limit=20/, (route) => held.then(() => route.continue()))
  // Four scans, each ended by Enter, are typed before any held lookup is answered: a code in small
  // letters, one that no product has, a barcode, and a plain code.
  for (const code of ['bev-0001', 'BEV-9999', prdt_barcode, 'HSE-0003']) await page.keyboard.type(`${code}\n`)
  release()
  await page.getByText('BEV-9999: Data not found').waitFor()
  const lines = page.getByRole('button', { name: /^\w{3}-\d{4} : / })
  // Sorting leaves the order of the lines open, but not their number: a lost scan or a line added
  // twice would show.
  await expect
    .poll(async () => (await lines.allInnerTexts()).map((text) => /\w{3}-\d{4}/.exec(text)?.[0] ?? '').toSorted())
    .toEqual(['BEV-0001', 'BEV-0002', 'HSE-0003'])
  expect(await box.inputValue()).toBe('')
  expect(faults).toEqual([])
})

test.each(['Tab', 'Enter'])('Who keys on by %s is in the next field, also before the record is found', async (key) => {
  const { page, faults } = await signIn('accounts')
  await open(page, '/Accounting/Transaction/DebtorJournal')
  await page.getByRole('dialog').getByRole('button', { name: 'Invoice' }).click()
  const debtor = page.getByRole('combobox', { name: 'Debtor', exact: true })
  // Keys go to whatever has the focus, so typing must not begin before the dialog has handed it to
  // this box.
  await expect.poll(() => debtor.and(page.locator(':focus')).count()).toBe(1)
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route(/limit=20/, (route) => held.then(() => route.continue()))
  // By Enter one more press lies between debtor and date: the empty text types nothing, and just
  // the key is pressed.
  for (const text of ['300-P003', ...(key === 'Enter' ? [''] : []), '2025-12-31', 'MINE']) {
    await page.keyboard.type(text)
    await page.keyboard.press(key)
  }
  release()
  // The answer comes after everything was typed. It must fill the debtor and leave alone the later
  // fields and the focus, which has moved on to "Ref No. 2".
  await expect.poll(() => debtor.inputValue()).toBe('300-P003 : Pandan Hijau Laundry')
  const typed = ['Date', 'Bill Ref.'].map((name) => page.getByRole('textbox', { name, exact: true }).inputValue())
  expect(await Promise.all(typed)).toEqual(['2025-12-31', 'MINE'])
  expect(await page.locator(':focus').getAttribute('aria-label')).toBe('Ref No. 2')
  expect(faults).toEqual([])
})

test('Tab selects what the choice has filled into the next field', async () => {
  const { page, faults } = await signIn('accounts')
  await open(page, '/Inventory/Transaction/ClaimMemo')
  await page.getByRole('dialog').getByRole('button', { name: 'Damaged Goods' }).click()
  await page.getByRole('combobox', { name: 'Product', exact: true }).focus()
  await page.keyboard.type('BEV-0001')
  await page.keyboard.press('Tab')
  const quantity = page.getByRole('textbox', { name: 'Quantity', exact: true })
  await expect.poll(() => quantity.and(page.locator(':focus')).count()).toBe(1)
  // The choice has put a quantity here already. If it were not selected, a 1 would turn into 15 or
  // 51 instead of 5.
  await page.keyboard.type('5')
  expect(await quantity.inputValue()).toBe('5')
  expect(faults).toEqual([])
})

test('The rich-text editor can be the first thing opened', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample/Component/TextArea')
  // The reload makes this the first page of a new document, with nothing left over from signing
  // in.
  await page.reload()
  const editor = page.locator('[contenteditable=true]').first()
  await editor.click()
  await page.keyboard.type('Closed on Friday')
  expect(await editor.innerText()).toContain('Closed on Friday')
  expect(faults).toEqual([])
})

test('A finger finds 44 pixels on the icons inside a field and on the cross of a chip', async () => {
  const { page } = await signIn('admin', 'phone')
  // The smaller side counts, so a button 60 wide and 30 high fails. The name is matched as the
  // beginning of the label, since "Remove:" is followed by what it removes.
  const expectRoom = async (name: string) => {
    const { width, height } = (await page.locator(`button[aria-label^="${name}"]`).first().boundingBox())!
    expect(Math.min(width, height), name).toBeGreaterThanOrEqual(44)
  }
  await open(page, '/SetupUtilities/UserSetup/User/2')
  await page.getByRole('combobox', { name: 'Employee' }).focus()
  await expectRoom('Clear')
  await expectRoom('Remove:')
  await open(page, '/Inventory/Transaction/SalesOrderListing')
  await expectRoom('Choose a date')
})
