/*
 * Opens pages at small window sizes or in forced colours and asks the browser itself whether text
 * and controls can still be seen. The tests sign in, set the size or the colours before the page
 * opens, and wait for late content, since the measurements in the page do not wait for anything.
 * Where texts can be cut or broken, the measurement gathers the ones at fault, so a failed
 * comparison with an empty list prints them.
 */
import { expect, test } from 'vitest'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test('a list shows rows beneath its search options on a laptop enlarged by half', async () => {
  const { page } = await signIn('admin')
  // Enlarging by half leaves two thirds of the pixels: 911 by 413 corresponds to a screen of about
  // 1366 by 620.
  await page.setViewportSize({ width: 911, height: 413 })
  for (const path of ['/Inventory/Transaction/TaxInvoiceListing', '/Approval/Transaction/ApproverLeaveListing']) {
    await open(page, path)
    const rows = page.locator('tbody tr')
    // evaluateAll takes the rows as they are at that moment, so the fifth one has to be there
    // first.
    await rows.nth(4).waitFor()
    await rows.nth(4).scrollIntoViewIfNeeded()
    const seen = await rows.evaluateAll((all) =>
      all.filter((row) => {
        // A row counts as seen if the point 60 pixels from its left edge, at half its height, hits
        // something inside it. With x 20, y 300 and height 40 that is the point 80, 320. Outside
        // the window elementFromPoint gives null, which no row contains, so rows scrolled away
        // drop out just like covered ones.
        const { x, y, height } = row.getBoundingClientRect()
        return row.contains(document.elementFromPoint(x + 60, y + height / 2))
      }),
    )
    expect(seen.length).toBeGreaterThan(4)
  }
})

test('no entry of a menu covers the next one on a phone with large letters', async () => {
  const { page } = await signIn('staff', 'phone')
  await page.setViewportSize({ width: 260, height: 560 })
  await open(page, '/Approval/Transaction')
  const entries = page.getByRole('main').getByRole('listitem')
  await entries.filter({ hasText: 'Time Attendance Request By Approver' }).waitFor()
  // Content taller than its entry spills over whatever follows; equal heights pass.
  const cut = await entries.evaluateAll((all) =>
    all.filter((entry) => entry.scrollHeight > entry.clientHeight).map(({ textContent }) => textContent),
  )
  expect(cut).toEqual([])
})

test('an order cuts no figure of its goods on a phone with large letters', async () => {
  const { page } = await signIn('sales', 'phone')
  await page.setViewportSize({ width: 260, height: 560 })
  await open(page, '/Inventory/Transaction/SalesOrder')
  await choose(page, 'Debtor', 'Cash Sales')
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', 'BEV-0001')
  const cells = page.getByRole('main').locator('td')
  // The cells come with the chosen product, and without this wait an empty list would pass the
  // check below.
  await cells.last().waitFor()
  const cut = await cells.evaluateAll((all) =>
    all.filter((cell) => cell.scrollWidth > cell.clientWidth).map(({ textContent }) => textContent),
  )
  expect(cut).toEqual([])
})

test('whoever settles invoices by the keyboard sees each switch that takes the focus', async () => {
  const { page } = await signIn('accounts')
  await page.setViewportSize({ width: 911, height: 413 })
  await open(page, '/Accounting/Transaction/ReceiptAcknowledge')
  const slide = page.getByRole('dialog')
  await slide.getByRole('button', { name: 'Cheque' }).click()
  await choose(page, 'Debtor', 'Pandan')
  await page.getByRole('button', { name: 'Apply Invoice' }).click()
  const switches = slide.getByRole('switch')
  // all() does not wait either: it would return just the switches drawn so far.
  await switches.nth(3).waitFor()
  await switches.first().focus()
  // The loop and the Tab key at its end advance together, so the switches must follow each other
  // in the tab order. Anything else that took the focus between two of them would fail the next
  // round.
  for (const one of await switches.all()) {
    const isSeen = await one.evaluate((element) => {
      const { x, y, width, height } = element.getBoundingClientRect()
      // The middle of the switch may hit its track or label instead of the input, so a hit on
      // anything in the same list item counts.
      const seen = document.elementFromPoint(x + width / 2, y + height / 2)
      return element === document.activeElement && element.closest('li')!.contains(seen)
    })
    expect(isSeen, (await one.getAttribute('aria-label'))!).toBe(true)
    await page.keyboard.press('Tab')
  }
})

test('high contrast tells a switch that is on, a ticked box and a chosen day from the others', async () => {
  const { page } = await signIn('admin')
  await page.emulateMedia({ forcedColors: 'active' })
  const groundOf = (selector: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((element) => getComputedStyle(element).backgroundColor)
  await open(page, '/Accounting/Master/Debtor')
  // Both selectors point at the track that directly follows the checkbox, because the track
  // carries the colour.
  const [on, off] = [':checked + .mantine-Switch-track', ':not(:checked) + .mantine-Switch-track']
  await page.locator(on).first().waitFor()
  // The colour is read before the click, which turns that same switch off and so guarantees one
  // for the second selector.
  const ground = await groundOf(on)
  await page.locator(on).first().click()
  expect(await groundOf(off)).not.toBe(ground)
  await open(page, '/Inventory/Transaction/TaxInvoiceListing')
  await page.getByRole('button', { name: 'Yes' }).click()
  const day = page.getByRole('textbox', { name: 'Date', exact: true })
  await day.fill('15/12/2026')
  await day.click()
  await page.locator('td button[data-selected]').waitFor()
  // The colour of a switch that is on, taken from the other page, is also what a chosen day must
  // have.
  expect(await groundOf('td button[data-selected]')).toBe(ground)
  expect(await groundOf('td button:not([data-selected])')).not.toBe(ground)
})

test('larger letters on a phone break no date and no amount', async () => {
  const { page } = await signIn('admin', 'phone')
  await page.setViewportSize({ width: 360, height: 780 })
  for (const path of ['/Approval/Transaction/ApproverLeaveListing', '/Accounting/Master/DebtorListing']) {
    await open(page, path)
    const cards = page.getByRole('list').filter({ has: page.getByRole('button', { name: 'Edit' }) })
    await cards.waitFor()
    const broken = await cards.evaluate((list) => {
      // All sizes are read before the first is changed. Otherwise a child that inherits 16 pixels
      // would be read as 24 after its parent had grown, and end at 36.
      const sizes = [...list.querySelectorAll<HTMLElement>('*')].map(
        (element) => [element, parseFloat(getComputedStyle(element).fontSize)] as const,
      )
      for (const [element, size] of sizes) element.style.fontSize = `${size * 1.5}px`
      const texts = document.createTreeWalker(list, NodeFilter.SHOW_TEXT)
      const found: string[] = []
      for (let text = texts.nextNode(); text; text = texts.nextNode()) {
        const range = document.createRange()
        range.selectNodeContents(text)
        // Only a text that is a date or an amount as a whole counts, such as 15/12/2026 or
        // 1,234.50; a sentence with a date in it may wrap.
        const isFigure = /^(\d\d\/\d\d\/\d{4}|[\d,]+\.\d\d)$/.test(text.textContent!)
        // A range over a text has one rectangle for each line it takes, so a second one means that
        // the figure was broken.
        if (isFigure && range.getClientRects().length > 1) found.push(text.textContent!)
      }
      return found
    })
    expect(broken).toEqual([])
  }
})
