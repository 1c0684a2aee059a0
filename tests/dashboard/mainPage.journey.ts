/*
 * Walks through the main page as its users do: by the module menus, favourites, widgets and the
 * tour for newcomers. Each change is checked where it should show up, mostly after going to
 * another page and back. Checks that something is absent first wait for a sign that the page has
 * settled, since a count answers at once.
 */
import { expect, test } from 'vitest'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test.each(['desktop', 'phone'] as const)(
  'a user finds a module menu, marks a favourite and leaves (%s)',
  async (window) => {
    const { page, faults } = await signIn('admin', window)
    await page.getByRole('button', { name: 'Skip' }).click()
    // On a phone the modules are behind a button, on a desktop they are in view.
    if (window === 'phone') await page.getByRole('button', { name: 'Show or hide the menu' }).click()
    await page.getByRole('navigation', { name: 'Modules' }).getByRole('link', { name: 'Accounting' }).click()
    await page.locator('main').getByRole('link', { name: 'Master' }).click()

    const star = page.getByRole('button', { name: 'Favorite: Currency' })
    const quickAccess = page.locator('section', { has: page.getByRole('heading', { name: 'Quick Access' }) })
    // The first round marks the favourite and expects one link on the main page, the second
    // unmarks it and expects none. This also leaves the user as he was for the other window size.
    for (const isMarked of [true, false]) {
      await star.click()
      // The button has to show its new state before the page is left for the main page, which is
      // to list the result.
      await expect.poll(() => star.getAttribute('aria-pressed')).toBe(String(isMarked))
      await page.getByRole('navigation', { name: 'You are here' }).getByRole('link', { name: 'Main' }).click()
      await expect
        .poll(() => quickAccess.getByRole('link', { name: 'Currency', exact: true }).count())
        .toBe(isMarked ? 1 : 0)
      await open(page, '/Accounting/Master')
    }

    await page.getByRole('button', { name: 'Shortcuts' }).click()
    await page.getByRole('button', { name: 'Log Out' }).click()
    await page.getByRole('button', { name: 'SIGN IN' }).waitFor()
    expect(await page.getByRole('button', { name: 'Shortcuts' }).count()).toBe(0)
    expect(faults).toEqual([])
  },
)

test('a user puts the widgets of his main page together', async () => {
  const { page, faults } = await signIn('reader')
  const heading = page.getByRole('heading', { name: 'Open Recent' })
  const row = page.getByRole('row', { name: 'Open Recent' })
  await page.getByRole('button', { name: 'Add widget' }).click()
  // A disabled Add button means that the widget is already on the page. It is then removed, so the
  // test adds it itself whatever the user started with.
  if (await row.getByRole('button', { name: 'Add' }).isDisabled()) {
    await row.getByRole('button', { name: 'Remove' }).click()
    await page.getByRole('button', { name: 'Ok' }).click()
    await expect.poll(() => heading.count()).toBe(0)
  }
  await row.getByRole('button', { name: 'Add' }).click()
  // Its settings are asked for at once.
  await page.getByRole('textbox', { name: /Total show item/ }).fill('1')
  await page.getByRole('button', { name: 'SAVE' }).click()
  await page.getByRole('dialog', { name: 'Widget Listing' }).getByRole('button', { name: 'CLOSE', exact: true }).click()
  await heading.waitFor()

  const opened = page.locator('section', { has: heading }).getByRole('listitem')
  for (const name of ['Bank', 'Area']) {
    await open(page, '/Accounting/Master')
    await page.locator('main').getByRole('link', { name, exact: true }).click()
    // Leaving before the address has changed could skip the visit that the widget is to record.
    await expect.poll(() => page.url()).toContain(name)
  }
  await open(page, '/')
  // The widget was limited to one item, so of Bank and then Area only the latter, opened last, may
  // remain.
  await expect.poll(() => opened.allTextContents()).toEqual([expect.stringContaining('Area')])
  expect(faults).toEqual([])
})

test('a newcomer is led to the Human Resource module once', async () => {
  const { page, faults } = await signIn('admin')
  const tour = page.getByRole('dialog')
  await tour.getByText('Welcome to user tutorial').waitFor()
  await page.getByRole('button', { name: 'Next' }).click()
  await tour.getByText('This menu contains Master files').waitFor()
  expect(page.url()).toContain('#/HumanResource')
  await page.getByRole('button', { name: 'Next' }).click()
  await page.getByRole('button', { name: 'Next' }).click()
  await tour.getByText('Let us start').waitFor()
  await page.getByRole('button', { name: 'Done' }).click()
  await open(page, '/')
  // The reload starts the app afresh and gives the tour every chance to return.
  await page.reload()
  await page.locator('#kv_grid_menu_HumanResource').waitFor()
  // Without this wait a count of 0 might only mean that the tour had not come up yet.
  await page.waitForLoadState('networkidle')
  expect(await tour.count()).toBe(0)
  expect(faults).toEqual([])

  // Staff has none of what the tour shows.
  const staff = await signIn('staff')
  await staff.page.locator('#kv_grid_menu_HumanResource').waitFor()
  await staff.page.waitForLoadState('networkidle')
  expect(await staff.page.getByRole('dialog').count()).toBe(0)
})
