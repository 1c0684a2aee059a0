/*
 * Makes sure that typed changes aren't lost unasked, whichever way the user leaves. The tests
 * change a form or a slide, try to leave, and expect a question: "No" must keep both the address
 * and the text, "Yes" must let the user go. Screens are told apart by the hash of the address, and
 * typeBank prepares the form that the first two tests start from. The last test is about loading
 * instead: a page must appear although some of its texts never arrive.
 */
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

const question = (page: Page) => page.getByText('Leave without saving?')
const answer = (page: Page, text: string) => page.getByRole('button', { name: text, exact: true }).click()
const hashOf = (page: Page) => new URL(page.url()).hash

/** Opens a new bank from its listing, and types its code. */
async function typeBank(page: Page) {
  // The listing is visited first so that the history holds an entry to go back to; its heading
  // shows that it was really reached.
  await open(page, '/Accounting/Master/BankListing')
  await page.getByRole('heading', { name: 'Bank' }).first().waitFor()
  await open(page, '/Accounting/Master/Bank')
  await page.locator('[name=bank_code]').fill('TYPED')
}

test('"back" on a phone closes what lies over a form, one after the other, and then asks', async () => {
  const { page, faults } = await signIn('admin', 'phone')
  await typeBank(page)
  const drawer = page.getByRole('navigation', { name: 'Modules' }).last()
  // Each entry holds a name for failure messages, the button that opens a layer, and the layer
  // itself.
  const over = [
    ['messages', page.getByRole('button', { name: 'Messages' }), page.getByRole('complementary')],
    ['drawer', page.getByRole('button', { name: 'Show or hide the menu' }), drawer.getByText('Inventory')],
    ['shortcuts', page.getByRole('button', { name: 'Shortcuts' }), page.getByRole('button', { name: 'Log Out' })],
    ['list', page.getByRole('combobox').first(), page.getByRole('listbox')],
    ['modal page', page.getByRole('button', { name: /^Add/ }).first(), page.getByRole('dialog')],
  ] as const
  for (const [name, opener, layer] of over) {
    await opener.tap()
    await layer.waitFor()
    // "Back" must use up the open layer only: the address stays at the bank form and the typed
    // code is kept.
    await page.goBack()
    await expect.poll(() => layer.isVisible(), { message: name }).toBe(false)
    await expect.poll(() => hashOf(page), { message: name }).toBe('#/Accounting/Master/Bank')
    expect(await page.locator('[name=bank_code]').inputValue()).toBe('TYPED')
  }
  // Nothing lies over the form any more, so this step back would leave it and has to ask.
  await page.goBack()
  await question(page).waitFor()
  await answer(page, 'No')
  expect(await page.locator('[name=bank_code]').inputValue()).toBe('TYPED')
  // The browser changes the address on "back" before anyone can ask, so "No" has to bring the
  // form's address back.
  await expect.poll(() => hashOf(page)).toBe('#/Accounting/Master/Bank')
  // Asking a second time shows that one "No" doesn't switch the question off.
  await page.goBack()
  await question(page).waitFor()
  await answer(page, 'Yes')
  await expect.poll(() => hashOf(page)).toBe('#/Accounting/Master/BankListing')
  expect(faults).toEqual([])
})

test('a form with changes asks on every way out, one without or just saved on none', async () => {
  const { page, faults } = await signIn('admin')
  await typeBank(page)
  // The ways are functions, so each starts only when the loop calls it, with the form still open
  // after the former "No".
  const ways = [
    () => page.getByRole('button', { name: 'BACK TO LIST' }).click(),
    () => page.getByRole('navigation', { name: 'Modules' }).getByText('Inventory').click(),
    async () => {
      await page.getByRole('button', { name: 'Shortcuts' }).click()
      await page.getByRole('button', { name: 'Log Out' }).click()
    },
  ]
  for (const leave of ways) {
    await leave()
    await question(page).waitFor()
    await answer(page, 'No')
  }
  // A reload is guarded by the browser's own dialog, not by the question on the page. The wait
  // starts first so that the event isn't missed.
  const asked = page.waitForEvent('dialog')
  // This is not awaited yet, because the open dialog holds up the page until it is dismissed.
  const reloading = page.evaluate(() => location.reload())
  await (await asked).dismiss()
  await reloading
  // What is typed and taken back is no change.
  await page.locator('[name=bank_code]').fill('')
  // The box is empty as at the start, so leaving has to succeed without an answer.
  await page.getByRole('button', { name: 'BACK TO LIST' }).click()
  await expect.poll(() => hashOf(page)).toBe('#/Accounting/Master/BankListing')

  await open(page, '/Accounting/Master/Bank')
  // The clock's last six digits give a short code that hardly meets one of an earlier run:
  // 1700000123456 becomes L123456.
  await page.locator('[name=bank_code]').fill(`L${Date.now() % 1e6}`)
  await page.locator('[name=bank_name]').fill('Bank of the way out')
  await page.getByRole('button', { name: 'CREATE' }).click()
  await page.getByText('Record saved.').waitFor()
  await expect.poll(() => hashOf(page)).toBe('#/Accounting/Master/BankListing')
  // Saving leads back to the listing by itself, and the values just stored no longer count as
  // changes.
  expect(await question(page).count()).toBe(0)
  expect(faults).toEqual([])
})

test('slides ask before the cross, Escape or "back" closes what was typed in them', async () => {
  const { page, faults } = await signIn('admin')
  const slide = page.getByRole('dialog')
  const ways = [
    () => slide.getByRole('button', { name: 'Close', exact: true }).first().click(),
    () => page.keyboard.press('Escape'),
    () => page.goBack(),
  ]
  /** Changes a box of the slide that a button opens, and leaves it in each way; what stands unchanged closes at once. */
  const leave = async (opener: Locator, name: string, typed: string) => {
    const box = slide.getByRole('textbox', { name, exact: true }).first()
    await opener.click()
    await box.waitFor()
    // The slide is still unchanged, so the first "back" closes it without asking.
    await page.goBack()
    await expect.poll(() => slide.count()).toBe(0)
    await opener.click()
    await box.fill(typed)
    // Every way is refused once, and the slide must keep the text so that the next way can be
    // tried on it.
    for (const way of ways) {
      await way()
      await question(page).waitFor()
      await answer(page, 'No')
      expect(await box.inputValue()).toBe(typed)
    }
    // Only the last attempt is confirmed, which leaves no slide open for the next call.
    await page.goBack()
    await answer(page, 'Yes')
    await expect.poll(() => slide.count()).toBe(0)
  }
  await open(page, '/HumanResource/Transaction/TimeAttendanceAdjustment')
  await leave(page.getByRole('button', { name: 'Edit' }).first(), 'Clock-In', '07:07')

  await open(page, '/Inventory/Transaction/SalesOrder')
  // An order needs its debtor before there is an address to change.
  await choose(page, 'Debtor', 'Cash Sales')
  await leave(page.getByRole('button', { name: 'Change Address' }), 'Address 1', 'Back door')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  // The chosen article becomes a line of the order, whose button opens the slide with its
  // quantity.
  await choose(page, 'Select Product', 'BEV-0001')
  await leave(page.getByRole('button', { name: 'BEV-0001' }), 'Qty', '7')
  expect(faults).toEqual([])
})

test('requests, journals and planned days ask too', async () => {
  const { page, faults } = await signIn('admin')
  // Refuses to leave once, then agrees, so the next screen can be opened without a question in the
  // way.
  const staysAt = async (path: string) => {
    await page.getByRole('navigation', { name: 'Modules' }).getByText('Inventory').click()
    await question(page).waitFor()
    await answer(page, 'No')
    // The menu entry must not have changed the address while the question was open or after it was
    // refused.
    expect(hashOf(page)).toBe(`#${path}`)
    await page.getByRole('navigation', { name: 'Modules' }).getByText('Inventory').click()
    await answer(page, 'Yes')
    await expect.poll(() => hashOf(page)).toBe('#/Inventory')
  }
  await open(page, '/Approval/Transaction/ChangeDate')
  await page.locator('[name=aprq_objective]').fill('Moving house')
  await staysAt('/Approval/Transaction/ChangeDate')

  await open(page, '/Accounting/Transaction/DebtorJournal')
  // The journal starts with a dialog that covers the form, so one of its buttons has to be pressed
  // first.
  await page.getByRole('dialog').getByRole('button').first().click()
  await page.locator('[name=hd_amount]').fill('12.35')
  await staysAt('/Accounting/Transaction/DebtorJournal')

  await open(page, '/HumanResource/Transaction/FlexibleWorkSchedule')
  // The end is filled before the start, so the new start never stands behind an earlier end. Both
  // get the same day.
  for (const end of ['Date to', 'Date from']) await page.getByLabel(end).fill('03/03/2031')
  await choose(page, 'Department', 'Sales')
  await page.getByRole('button', { name: 'SEARCH' }).click()
  await page.getByRole('button', { name: /^Add/ }).first().waitFor()
  // Nothing is typed here: adding an entry to a planned day must count as a change by itself.
  await page.getByRole('button', { name: /^Add/ }).first().click()
  await staysAt('/HumanResource/Transaction/FlexibleWorkSchedule')
  expect(faults).toEqual([])
})

test.each(['desktop', 'phone'] as const)('a page is shown though a text never comes (%s)', async (window) => {
  const { page, faults } = await signIn('admin', window)
  await open(page, '/Accounting/Master/BankListing')
  // A handler that neither answers nor continues a request leaves it open for good, which is
  // harsher than an error that the page could react to.
  await page.route(/translations\/en\/(Frame|Grid)\.json/, () => undefined)
  // The texts were already loaded once, so a reload is needed to ask for them again. It returns as
  // soon as the new document begins to arrive, and the waits below decide whether the page
  // appears.
  await page.reload({ waitUntil: 'commit' })
  await page.getByRole('banner').getByText('Kestrova Trading').waitFor()
  await page.locator('main').getByText('Bank').first().waitFor()
  expect(faults).toEqual([])
})
