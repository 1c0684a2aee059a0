import { expect, test } from 'vitest'
import { sampleRoutes } from '../../common/routes/sampleRoutes.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'

useBrowser()

test('every page of the gallery shows its component', async () => {
  const { page, faults } = await signIn('admin')
  page.on('response', (reply) => reply.status() >= 400 && faults.push(`${reply.status()} ${reply.url()}`))
  for (const [path] of sampleRoutes) {
    await open(page, path)
    // The choice for narrow screens names the page once it can be read.
    await page.locator(`main > :not([data-waiting]) option[value="${path}"]:checked`).waitFor({ state: 'attached' })
    const heading = page.locator('main h1').first()
    // What stands beneath the heading comes with the company's data.
    await heading.locator('xpath=../following-sibling::* | ../../following-sibling::*').first().waitFor()
    const notices = await page.getByRole('alert').allInnerTexts()
    expect([path, (await heading.innerText()) === 'Component Gallery', notices, faults]).toEqual([
      path,
      path === '/Sample',
      [],
      [],
    ])
  }
}, 120_000)

test("the top bar holds the gallery's menus as long as the user is in it", async () => {
  const { page, faults } = await signIn('admin')
  await open(page, '/Sample')
  const menu = page.getByRole('banner').getByRole('button', { name: 'Component' })
  await menu.click()
  await page.getByRole('menuitem', { name: 'Menu Grid' }).click()
  const tile = page.getByRole('listitem').filter({ hasText: 'Custom TimeAttendanceQR' })
  await tile.locator('svg').waitFor()
  expect(await tile.evaluate((item) => getComputedStyle(item).backgroundColor)).toBe('rgb(34, 34, 34)')
  await open(page, '/')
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
  await page.getByRole('button', { name: 'BACK TO HOME' }).click()
  await page.getByText('Home Content').waitFor()
  expect(faults).toEqual([])
})

test('users without the right are led to the main page', async () => {
  const { page } = await signIn('cashier')
  await page.evaluate(() => {
    location.hash = '/Sample/Form/Button'
  })
  await page.getByText('You do not have sufficient permission to view: /Sample/Form/Button').waitFor()
  expect(new URL(page.url()).hash).toBe('#/')
})
