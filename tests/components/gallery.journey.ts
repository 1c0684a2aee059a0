/*
 * Walks through the sample gallery and checks whole screens: that each page shows its content,
 * that targets are large enough, and that menus, tabs, mock-ups and reports work together. Every
 * test asks signIn or activate for its own page instead of sharing one. Where a faults array is
 * taken along, it must be empty at the end, so errors in the background fail a test whose visible
 * steps succeed. The routes come from sampleRoutes, so a new sample page is covered without a
 * change here.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { sampleRoutes } from '../../common/routes/sampleRoutes.ts'
import { choose } from '../choose.ts'
import { findBarriers } from '../findBarriers.ts'
import { open, signIn, useBrowser, windows } from '../openBrowser.ts'
import { activate, registerCompany } from '../registerCompany.ts'

useBrowser()

test('every page of the gallery shows its component', async () => {
  const { page, faults } = await signIn('admin')
  // Failed replies join the page's own faults, so a missing file or a refused request fails the
  // test even if the screen hides it.
  page.on('response', (reply) => reply.status() >= 400 && faults.push(`${reply.status()} ${reply.url()}`))
  for (const [path] of sampleRoutes) {
    await open(page, path)
    // The choice for narrow screens names the page once it can be read.
    await page.locator(`main > :not([data-waiting]) option[value="${path}"]:checked`).waitFor({ state: 'attached' })
    // Below, the XPath takes what follows the heading's parent, except a footer, or what follows
    // its grandparent, as pages nest their heading differently.
    const heading = page.locator('main h1').first()
    // What stands beneath the heading comes with the company's data.
    await heading
      .locator('xpath=../following-sibling::*[not(self::footer)] | ../../following-sibling::*')
      .first()
      .waitFor()
    const notices = await page.getByRole('alert').allInnerTexts()
    // The path is part of both sides so that a failure names the page. Only /Sample may bear the
    // general title; elsewhere it would mean that the page fell back to the gallery's start.
    expect([path, (await heading.innerText()) === 'Component Gallery', notices, faults]).toEqual([
      path,
      path === '/Sample',
      [],
      [],
    ])
  }
})

test.each([
  ['phone', 44],
  ['desktop', 32],
] as const)('on a %s tabs, menu entries and the cross of a tour are at least %i px', async (window, least) => {
  const { page, faults } = await signIn('admin', window)
  const main = page.locator('main')
  // The smaller side decides: a target of 60 by 20 counts as 20. boundingBox gives null for an
  // element that isn't visible, so targets have to be on screen before they are measured.
  const measure = async (target: Locator) => {
    const { width, height } = (await target.boundingBox())!
    return Math.min(width, height)
  }
  // The tour opens by itself after signing in, so its cross is measured before another page is
  // opened.
  const cross = page.getByRole('dialog').getByRole('button', { name: 'Skip' })
  await cross.waitFor()
  expect(await measure(cross)).toBeGreaterThanOrEqual(least)
  await open(page, '/Sample/Component/GridViewMenu')
  const entry = main.getByRole('listitem').getByRole('button').first()
  await entry.waitFor()
  expect(await measure(entry)).toBeGreaterThanOrEqual(least)
  await open(page, '/Sample/Component/MenuView')
  // The tabs belong to the code view, so that has to be opened first.
  await main.getByRole('button', { name: 'CODE' }).click()
  expect(await measure(main.getByRole('tab').first())).toBeGreaterThanOrEqual(least)
  expect(faults).toEqual([])
})

test("the top bar holds the gallery's menus on wide screens, as long as the user is in it", async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample/Component/GridTable')
  const menu = page.getByRole('banner').getByRole('button', { name: 'Component' })
  await menu.click()
  // count() doesn't wait, so the open menu must be drawn before its entries are counted.
  await page.getByRole('menu').getByRole('separator').waitFor()
  // The button carries the number of its entries, which has to agree with the menu it opens.
  expect(await menu.innerText()).toContain(String(await page.getByRole('menuitem').count()))
  expect(await menu.locator('.tabler-icon-settings').count()).toBe(1)
  await page.getByRole('menuitem', { name: 'MenuGrid' }).click()
  const tile = page.getByRole('listitem').filter({ hasText: 'Custom TimeAttendanceQR' })
  await tile.locator('svg').waitFor()
  expect(await tile.evaluate((item) => getComputedStyle(item).backgroundColor)).toBe('rgb(34, 34, 34)')
  const pictureWidth = await tile.evaluate(async (item) => {
    const picture = new Image()
    // The computed style reads url("a.png"). Cutting the first four characters and the last leaves
    // "a.png" in quotes, which JSON.parse removes.
    picture.src = JSON.parse(getComputedStyle(item).backgroundImage.slice('url('.length, -1))
    // A new image has no width until it is loaded; decode() waits for that and fails if the
    // picture can't be read.
    await picture.decode()
    return picture.width
  })
  expect(pictureWidth).toBe(360)
  await page.setViewportSize(windows.phone.viewport)
  // On a phone the menu only has to be out of sight, and it returns with the wide window.
  await menu.waitFor({ state: 'hidden' })
  await page.setViewportSize(windows.desktop.viewport)
  await menu.waitFor()
  await open(page, '/')
  // The window is wide again here, so the menu can be missing only because the user left the
  // gallery.
  await menu.waitFor({ state: 'detached' })
  expect(faults).toEqual([])
})

test('a list of menus leads down and back by its path', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample/Component/GridViewMenu')
  const path = page.getByRole('navigation', { name: "USER'S MENU" })
  const main = page.locator('main')
  await main.getByRole('button', { name: 'Accounting' }).click()
  await main.getByRole('button', { name: 'Master' }).click()
  await main.getByText('Debtor').waitFor()
  expect(await path.innerText()).toBe('ROOT / Accounting / Master')
  // The last part of the path is where the user stands, so it is text and not a button.
  expect(await path.getByRole('button').allInnerTexts()).toEqual(['ROOT', 'Accounting'])
  await path.getByRole('button', { name: 'Accounting' }).click()
  await main.getByRole('button', { name: 'Transaction' }).waitFor()
  expect(await path.innerText()).toBe('ROOT / Accounting')
  expect(faults).toEqual([])
})

test('a screen chooses a tab, also the one that it chose before the user left it', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample/Form/Tab')
  await page.getByRole('tab', { name: 'Profile' }).click()
  await page.getByText('Profile Content').waitFor()
  // The screen asks for the tab it had before the user moved on by hand. A control that reacted
  // only to a changed request would stay on Profile.
  await page.getByRole('button', { name: 'BACK TO HOME' }).click()
  await page.getByText('Home Content').waitFor()
  expect(faults).toEqual([])
})

test("the listing's mock-up wears its styles, hides columns, and leads from dialog to dialog", async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample/Component/DataListing')
  const main = page.locator('main')
  const head = main.getByRole('columnheader', { name: 'Visits' })
  // Computed colours prove that the styles are really applied, which the mere presence of a class
  // name would not.
  expect(await head.evaluate((cell) => getComputedStyle(cell).backgroundColor)).toBe('rgb(215, 238, 244)')
  const link = main.getByRole('link', { name: 'Note 1 of page 10' })
  expect(await link.evaluate((one) => getComputedStyle(one).fontStyle)).toBe('italic')
  expect(await findBarriers(page)).toEqual([])
  await main.locator('button:has(.tabler-icon-columns)').click()
  await page.getByRole('menuitemcheckbox', { name: 'Visits' }).click()
  // The hidden column leaves the document altogether, so screen readers don't meet it either.
  await head.waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')

  await main.getByRole('button', { name: '200', exact: true }).click()
  // The row's name contains the number just chosen, so it can't be found before the listing has
  // changed.
  await main.getByRole('row', { name: 'Note 2 of page 200' }).getByRole('button', { name: 'Referral' }).click()
  // Each dialog is sought by its title, since the second opens from within the first.
  await page.getByRole('dialog', { name: 'DETAIL OF #37492' }).getByRole('button', { name: 'ADVANCE' }).click()
  await page.getByRole('dialog', { name: 'ADVANCE DETAIL OF #855631' }).getByRole('cell', { name: 'C3' }).waitFor()
  expect(faults).toEqual([])
})

test.each(['phone', 'desktop'] as const)(
  'the entry mock-up fits a %s, keeps what is typed, and resets',
  async (size) => {
    const { page, faults } = await signIn('admin')
    await page.setViewportSize(windows[size].viewport)
    await open(page, '/Sample/Component/DataEntry')
    const name = page.getByRole('textbox', { name: 'NAME', exact: true })
    await name.fill('Aminah')
    // The editor must be there before the tabs are measured, because its arrival could still
    // change the layout.
    await page.locator('[contenteditable]').waitFor()
    for (const tab of ['ADDRESS', 'BILLING', 'MISC', 'COMPANY']) {
      await page.getByRole('tab', { name: tab }).click()
      const panel = page.getByRole('tabpanel', { name: tab })
      // A box whose content is wider than itself would scroll sideways. The document, the main
      // area and the form are all asked, as any of them could be the one that overflows.
      const isTooWide = await panel.evaluate((pane) =>
        [document.documentElement, pane.closest('main')!, pane.closest('form')!].some(
          (box) => box.scrollWidth > box.clientWidth,
        ),
      )
      expect([tab, isTooWide, await findBarriers(page)]).toEqual([tab, false, []])
    }
    // The name was typed before the walk through the tabs, so changing them must not discard it.
    expect(await name.inputValue()).toBe('Aminah')
    await page.getByRole('button', { name: 'RESET' }).click()
    await expect.poll(() => name.inputValue()).toBe('')
    expect(faults).toEqual([])
  },
)

test('a company without records sees fixed data', async () => {
  await registerCompany('Gallery Sdn Bhd', 'owner@gallery.example')
  // The account has to be registered before it can be activated, and the new company has no
  // records of its own.
  const { page, faults } = await activate('owner@gallery.example', 'desktop')
  await open(page, '/Sample/Component/GridTable')
  // Fifty fixed items on 5 pages make 10 a page, while the other grid shows its 20 rows without
  // pages.
  await page.locator('[data-grid=SimpleTable]').getByText('Page 1 of 5 (50 Items)').waitFor()
  await page.locator('[data-grid=notPagging]').getByText('User Address 1 - 20').waitFor()
  await open(page, '/Sample/Component/Print')
  await page.getByRole('row', { name: '7 GGG M 18' }).waitFor()
  await open(page, '/Sample/Report/MultiBarChart')
  await page.getByRole('button', { name: 'SEARCH', exact: true }).click()
  await page.getByRole('row', { name: 'Series 2' }).waitFor()
  expect(faults).toEqual([])
})

test('a leave keeps its half day only while it lasts one day', async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample/Form/Panel')
  await page.locator('[name=aprdt_objective]').click()
  await page.getByRole('listbox').getByRole('option').first().click()
  const half = page.locator('[name=aprdt_time_options]')
  // choose finds a box by its label, which is read from the element here, so the test doesn't
  // repeat that text.
  await choose(page, (await half.getAttribute('aria-label'))!, '2nd half')
  await expect.poll(() => half.inputValue()).toBe('2nd half')
  await page.locator('[name=aprdt_end_date]').fill('03/03/2026')
  // Leaving the box makes the form take the new end date. The leave then no longer lasts one day,
  // and the half day must be cleared.
  await page.keyboard.press('Tab')
  await expect.poll(() => half.inputValue()).toBe('')
  expect(faults).toEqual([])
})

test('users without the right are led to the main page', async () => {
  const { page } = await signIn('cashier')
  // The address is changed directly, as by a user who types it, because no menu would offer this
  // screen to a cashier.
  await page.evaluate(() => {
    location.hash = '/Sample/Form/Button'
  })
  await page.getByText('You do not have sufficient permission to view: /Sample/Form/Button').waitFor()
  expect(new URL(page.url()).hash).toBe('#/')
})
