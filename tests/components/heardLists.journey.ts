/*
 * Checks what a screen reader is told while the focus stays in a select box. readMarked follows
 * the box's reference to its marked option, and isSaid waits for a text in a status region. The
 * first test filters a list and moves through it; the second adds an article to an order.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

/** The option that a screen reader reads out with the focused box. */
const readMarked = (page: Page) =>
  page.evaluate(() => {
    // The focus never moves into the list: the box names its marked option by id in this
    // attribute.
    const id = document.activeElement?.getAttribute('aria-activedescendant')
    // Without an id or a matching element the result is falsy, which the check for an empty list
    // relies on.
    return id && document.getElementById(id)?.innerText
  })
/**
 * Several status regions may stand on a page, so the first with this text counts. A plain text
 * matches any part, a pattern with ^ and $ the whole.
 */
const isSaid = (page: Page, text: string | RegExp) =>
  page.getByRole('status').filter({ hasText: text }).first().waitFor()

test('Who hears a select list is told its marked option, how many there are and that there is none', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Inventory/Master/Product')
  const box = page.getByRole('combobox', { name: 'Category', exact: true })
  await box.waitFor()
  // A list that nobody has opened says nothing.
  expect((await page.getByRole('status').allInnerTexts()).join('')).toBe('')
  await box.click()
  await isSaid(page, /^Options: \d+$/)
  await page.keyboard.type('fr')
  await isSaid(page, /^Options: 2$/)
  const texts = await page.getByRole('option').allInnerTexts()
  // The first match is marked without an arrow key, so Enter could take it at once.
  expect(await readMarked(page)).toBe(texts[0])
  await page.keyboard.press('ArrowDown')
  expect(await readMarked(page)).toBe(texts[1])

  // High contrast leaves out all grounds that it isn't told to keep.
  await page.emulateMedia({ forcedColors: 'active' })
  const grounds = await page
    .getByRole('option')
    .evaluateAll((all) => all.map((one) => getComputedStyle(one).backgroundColor))
  // ArrowDown marked the second option, so its ground has to differ from that of the first.
  expect(grounds[0]).not.toBe(grounds[1])
  await page.emulateMedia({ forcedColors: 'none' })

  // The letters join the former ones to "frzz", which fits nothing; no old option may stay marked.
  await page.keyboard.type('zz')
  await isSaid(page, 'Data not found')
  expect(await readMarked(page)).toBeFalsy()
  // The list finds its own text, also after its last letters were deleted.
  await box.fill('')
  // The last two letters are left off, yet the option is found and Enter completes its text.
  await page.keyboard.type(texts[0]!.slice(0, -2))
  await page.keyboard.press('Enter')
  await expect.poll(() => box.inputValue()).toBe(texts[0])
  expect(faults).toEqual([])
})

test('Who hears an order is told which article was added', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, '/Inventory/Transaction/SalesOrder')
  await page.getByRole('combobox', { name: 'Debtor', exact: true }).fill('Cash Sales')
  await page.keyboard.press('Enter')
  // The term comes with the debtor, so waiting for it ensures that the choice is complete before
  // the orders are opened.
  await expect.poll(() => page.getByRole('textbox', { name: 'Term' }).inputValue()).toContain('COD')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await page.getByRole('combobox', { name: 'Select Product' }).focus()
  // The line break in the typed text is sent as Enter. The code is typed in small letters and
  // announced in capitals.
  await page.keyboard.type('bev-0001\n')
  await isSaid(page, /^BEV-0001 : .+ added$/)
  expect(faults).toEqual([])
})
