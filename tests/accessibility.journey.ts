/*
 * Searches pages for accessibility barriers and checks what a user without sight or mouse depends
 * on: titles, where the focus lands, and what it can reach. The first tests wait for the content
 * of a page before they hand it to findBarriers, which should return an empty list. The later ones
 * read document.activeElement in the page, polling where the focus moves with a delay.
 */
import { expect, test } from 'vitest'
import { choose } from './choose.ts'
import { findBarriers } from './findBarriers.ts'
import { open, signIn, useBrowser, visit } from './openBrowser.ts'

useBrowser()

test.each(['desktop', 'phone'] as const)(
  'nothing bars anybody from a listing, a form, a dialog and an order (%s)',
  async (window) => {
    const { page } = await signIn('admin', window)
    await open(page, '/Accounting/Master/DebtorListing')
    // The rows come after the page itself. Without this wait an empty listing would be searched.
    await page.getByText('Akar Wangi Provision Store').waitFor()
    expect(await findBarriers(page)).toEqual([])

    await open(page, '/Accounting/Master/Debtor')
    await page.getByLabel('Code').first().waitFor()
    expect(await findBarriers(page)).toEqual([])

    await page.getByRole('button', { name: /^Add/ }).first().click()
    await page.getByRole('dialog').waitFor()
    // The dialog can be there before its fields, so one of them is awaited too.
    await page.getByRole('dialog').getByLabel('Code').first().waitFor()
    expect(await findBarriers(page)).toEqual([])

    await open(page, '/Inventory/Transaction/SalesOrder')
    await page.getByRole('button', { name: 'ORDERS' }).waitFor()
    expect(await findBarriers(page)).toEqual([])
  },
)

test('nothing bars anybody from the sign-in', async () => {
  const { page } = await visit('desktop', '/Login/DEMO')
  await page.getByLabel('USERNAME').waitFor()
  expect(await findBarriers(page)).toEqual([])
})

test('each page has its own title, and who follows a link begins at its heading or first field', async () => {
  const { page, faults } = await signIn('admin')
  await expect.poll(() => page.title()).toBe('Main – Kestrova Trading – KestrovaERP')
  await page.getByRole('link', { name: 'Accounting' }).first().click()
  await page.getByRole('link', { name: 'Master', exact: true }).first().click()
  await page.getByRole('link', { name: 'Bank', exact: true }).first().click()
  await expect.poll(() => page.title()).toBe('Bank – Kestrova Trading – KestrovaERP')
  const focused = () => page.evaluate(() => document.activeElement?.tagName)
  // No field has been touched on this listing, so the focus belongs on the heading. On the invoice
  // further down it goes to the first field instead.
  await expect.poll(focused).toBe('H1')
  await open(page, '/Accounting/Master/Debtor/1')
  await expect.poll(() => page.title()).toBe('300-C000 · Cash Sales – Debtor – Kestrova Trading – KestrovaERP')
  await page.getByRole('button', { name: 'Accounts & Tax' }).click()
  // A closed panel tells its content in the name of its button, so the debtor can still be heard.
  await page.getByRole('button', { name: 'General 300-C000 · Cash Sales' }).waitFor()
  await open(page, '/Inventory/Transaction/TaxInvoice')
  await expect.poll(() => page.title()).toBe('Tax Invoice – Kestrova Trading – KestrovaERP')
  await expect.poll(focused).toBe('INPUT')
  expect(faults).toEqual([])
})

test('who hears the page finds no way from an open line, or a question about it, to what lies beneath', async () => {
  const { page, faults } = await signIn('sales', 'phone')
  // Tells whether a button accepts the focus, which one in an inert part of the page does not. The
  // text is compared exactly, as "SAVE" of the order and "Save" of the line are two buttons. A
  // missing button makes the call fail instead of answering false. The former focus is put back,
  // because the keys pressed afterwards depend on it.
  const takesFocus = (name: string) =>
    page.evaluate((name) => {
      const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name)!
      const before = document.activeElement as HTMLElement
      button.focus()
      const isTaken = document.activeElement === button
      before.focus()
      return isTaken
    }, name)
  await open(page, '/Inventory/Transaction/SalesOrder')
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  const line = page.getByRole('button', { name: 'BEV-0001' })
  await line.click()
  const slide = page.getByRole('dialog')
  await slide.getByRole('textbox', { name: 'Qty' }).fill('12')
  // With the line open, the order beneath is out of reach while the line's own button is not.
  expect([await takesFocus('SAVE'), await takesFocus('Save')]).toEqual([false, true])
  await page.keyboard.press('Escape')
  await page.getByRole('alertdialog').waitFor()
  // The question about the unsaved quantity now lies on top, so both buttons are out of reach.
  expect([await takesFocus('SAVE'), await takesFocus('Save')]).toEqual([false, false])
  // The question holds the focus, and one step back leads to the button that gives up the change,
  // so Enter closes the line as well.
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Enter')
  await slide.waitFor({ state: 'detached' })
  // The focus has to return to the line that was opened, or the user would have to start again
  // from the top of the page.
  await expect.poll(() => line.evaluate((one) => one === document.activeElement)).toBe(true)
  expect(await takesFocus('SAVE')).toBe(true)
  expect(faults).toEqual([])
})
