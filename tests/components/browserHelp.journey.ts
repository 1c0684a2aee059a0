/*
 * Puts the app through what a browser does on its own account: translating the page, filling in
 * addresses, dragging text, pasting, and showing a kept page again. The tests sign in, open one
 * screen, let the browser act on it and then read what the screen has made of that. The faults
 * gathered since signing in must still be none at the end. Helpers that act inside the page run
 * after the screen has been drawn, because they work on the nodes they find there.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

// What browsers do for their users, unasked.
useBrowser([], process.env.CHROMIUM)

/** Exchanges the texts of a page, and those that come later, as a browser's translator does where a page allows it. */
const translate = (page: Page) =>
  page.evaluate(() => {
    // Runs once by hand and then after every change that the observer reports, its own
    // replacements included. It comes to rest because the second run finds only texts that it must
    // not touch.
    const exchange = () => {
      const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
      // The texts are gathered before any is replaced. A walker that stands on a node taken out of
      // the document finds no next one, so replacing on the way would end the walk at the first
      // text.
      const found: Text[] = []
      while (texts.nextNode()) found.push(texts.currentNode as Text)
      // The property also reflects what an element inherits, so anything beneath translate="no" is
      // passed over. The same test skips the font elements made below, which would otherwise be
      // wrapped again without end.
      for (const text of found.filter(({ parentElement }) => parentElement!.translate)) {
        const translated = document.createElement('font')
        translated.translate = false
        translated.textContent = `‹${text.data}›`
        // The old text node leaves the document, while a script that drew it may still hold on to
        // it. A later update or removal through that node is what can break a page here.
        text.replaceWith(translated)
      }
    }
    exchange()
    new MutationObserver(exchange).observe(document.body, { childList: true, subtree: true, characterData: true })
  })

test('an order goes on under a browser that translates pages', async () => {
  const { page, faults } = await signIn('sales')
  await open(page, '/Inventory/Transaction/SalesOrder')
  await page.getByRole('combobox', { name: 'Debtor', exact: true }).waitFor()
  await translate(page)
  await choose(page, 'Debtor', 'Cash Sales')
  // The name is matched as a part, so the button is found as "‹ORDERS›" too.
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  // The pattern is tied to the start of the name, so it would not match "‹BEV-0001 : ". The
  // product's button has to keep its name untranslated.
  await page.getByRole('button', { name: /^BEV-0001 : / }).waitFor()
  expect(faults).toEqual([])
})

test("a browser that knows its user's own address fills in no customer's", async () => {
  const { page, context, faults } = await signIn('admin')
  await open(page, '/Inventory/Master/DeliveryAddress')
  const boxOf = (name: string) => page.locator(`[name=${name}]`)
  await boxOf('dlto_name1').waitFor()

  const own = { NAME_FULL: 'Mia Clerk', ADDRESS_HOME_LINE1: '5 Jalan Rumah', ADDRESS_HOME_COUNTRY: 'MY' }
  const fields = Object.entries(own).map(([name, value]) => ({ name, value }))
  const browser = await context.newCDPSession(page)
  // The autofill command wants the browser's own number for a node, which scripts in the page
  // can't read. So the box is first fetched as a remote object, and that object is then described
  // to get the number.
  const { result } = await browser.send('Runtime.evaluate', {
    expression: 'document.querySelector("[name=dlto_name1]")',
  })
  const { node } = await browser.send('DOM.describeNode', { objectId: result.objectId })
  await browser.send('Autofill.trigger', { fieldId: node.backendNodeId, address: { fields } })
  // The box itself was asked for.
  await expect.poll(() => boxOf('dlto_name1').inputValue()).toBe('Mia Clerk')
  // These are read only after the name has arrived. Earlier, empty boxes could merely mean that
  // filling had not begun.
  const others = ['dlto_name2', 'dlto_del1', 'dlto_del2']
  expect(await Promise.all(others.map((name) => boxOf(name).inputValue()))).toEqual(['', '', ''])
  expect(faults).toEqual([])
})

test('a number that is dragged onto a figure takes its place', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Debtor')
  const [remark, limit] = [page.locator('[name=dbtr_remark]'), page.locator('[name=dbtr_limit]')]
  await remark.fill('500')
  await remark.selectText()
  const [from, to] = [(await remark.boundingBox())!, (await limit.boundingBox())!]
  // The button must go down on the selected text. Beside it, the press would drop the selection
  // and start a new one instead of a drag.
  await page.mouse.move(from.x + 16, from.y + 14)
  await page.mouse.down()
  // The cursor stands between the digits of "0.00".
  await page.mouse.move(to.x + to.width - 16, to.y + to.height / 2, { steps: 8 })
  await page.mouse.up()
  // Dropped the ordinary way, the text would land among the digits, as in "0.5000".
  await expect.poll(() => limit.inputValue()).toBe('500')
  expect(faults).toEqual([])
})

// Each row gives the box, what stands in it, what is copied, and what must stand there once the
// box is left. The Thai date counts Buddhist years: 2569 - 543 = 2026.
test.each([
  ['Start Date', '05/03/2026', '17 เม.ย. 2569', '17/04/2026'],
  ['Target', '500', '1,250.00', '1250.00'],
])('what is pasted into "%s" replaces all of it, or what is selected', async (name, before, copied, after) => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Area')
  // The Code box only serves as a place to copy from, so that the clipboard is filled by real key
  // presses.
  const [box, note] = [name, 'Code'].map((label) => page.getByRole('textbox', { name: label, exact: true }))
  const copy = async (text: string) => {
    await note!.fill(text)
    await note!.press('ControlOrMeta+a')
    await note!.press('ControlOrMeta+c')
  }
  await copy(copied)
  await box!.fill(before)
  // With the cursor at the end and nothing selected, a plain paste would append to the old value.
  await box!.press('End')
  await box!.press('ControlOrMeta+v')
  await box!.press('Tab')
  expect(await box!.inputValue()).toBe(after)
  await copy('2')
  await box!.focus()
  // Only the first character is selected now, so only that one may change: "17/04/2026" becomes
  // "27/04/2026", and "1250.00" becomes "2250.00".
  await box!.evaluate((input: HTMLInputElement) => input.setSelectionRange(0, 1))
  await page.keyboard.press('ControlOrMeta+v')
  await box!.press('Tab')
  expect(await box!.inputValue()).toBe(`2${after.slice(1)}`)
  expect(faults).toEqual([])
})

test('an amount that is pasted behind a minus stays below 0', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Area')
  const [target, code] = ['Target', 'Code'].map((name) => page.getByRole('textbox', { name, exact: true }))
  await code!.fill('1,250.50')
  await code!.press('ControlOrMeta+a')
  await code!.press('ControlOrMeta+c')
  // A lone minus is the start of a figure, not a value to replace, so here the paste goes behind
  // it. The result is read before the box is left, with its comma still in place.
  await target!.fill('-')
  await target!.press('ControlOrMeta+v')
  expect(await target!.inputValue()).toBe('-1,250.50')
  expect(faults).toEqual([])
})

test('whoever pastes more than a box holds learns that the end is missing', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Accounting/Master/Debtor')
  const [remark, code] = [page.locator('[name=dbtr_remark]'), page.locator('[name=dbtr_code]')]
  const warning = page.getByText('Only 20 characters fit here.')
  const paste = async (text: string) => {
    await remark.fill(text)
    await remark.press('ControlOrMeta+a')
    await remark.press('ControlOrMeta+c')
    await code.press('ControlOrMeta+a')
    await code.press('ControlOrMeta+v')
  }
  // Exactly 20 characters fill the box without loss, so no warning may show.
  await paste('12345678901234567890')
  await expect.poll(() => code.inputValue()).toBe('12345678901234567890')
  expect(await warning.count()).toBe(0)
  // These are 27 characters with their spaces. The first 20 end in the space after "0532", which
  // is why the expected value does too.
  await paste('DE89 3704 0044 0532 0130 00')
  await warning.waitFor()
  expect(await code.inputValue()).toBe('DE89 3704 0044 0532 ')
  expect(faults).toEqual([])
})

test('a page that "back" shows as it was belongs to nobody who has logged out meanwhile', async () => {
  const { page, context, faults } = await signIn('admin')
  await open(page, '/HumanResource/Master/EmployeeListing')
  await page.getByText('E002').first().waitFor()
  // The kept page hears nothing of it.
  await context.addInitScript(() => {
    // An init script reaches only documents that load after it is added. The tab opened next is
    // silenced, while the page already open stays as it is.
    BroadcastChannel.prototype.postMessage = () => undefined
  })
  const other = await context.newPage()
  await other.goto(page.url().replace(/#.*/, '#/'))
  await other.getByRole('button', { name: 'Shortcuts' }).click()
  await other.getByRole('button', { name: 'Log Out' }).click()
  await other.getByRole('button', { name: 'SIGN IN' }).waitFor()
  // The employee must still be on screen here, or the next step would not show that the event
  // below is what sends the page to the sign-in.
  expect(await page.getByText('E002').first().isVisible()).toBe(true)

  // A browser sets "persisted" when it shows a page from its back/forward cache instead of loading
  // it. The event is sent by hand, so no real going back is needed.
  await page.evaluate(() => dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })))
  await page.getByRole('button', { name: 'SIGN IN' }).waitFor()
  expect(faults).toEqual([])
})
