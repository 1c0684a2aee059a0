import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { masterData } from '../common/routes/masterData.ts'
import { open, signIn, useBrowser } from './openBrowser.ts'

useBrowser()

const focused = (page: Page) => page.evaluate(() => document.activeElement?.getAttribute('name') ?? document.activeElement?.getAttribute('aria-label'))

/** Presses Tab until the element of that name has the focus. */
async function tabTo(page: Page, name: string): Promise<void> {
  for (let step = 0; step < 60; step++) {
    if ((await focused(page)) === name) return
    await page.keyboard.press('Tab')
  }
  throw new Error(`Tab never reaches "${name}".`)
}

test('a clerk enters, finds, changes and deletes a record without a mouse, and adds the state that is missing', async () => {
  const { page, faults } = await signIn('admin')
  const code = `K${Date.now() % 1_000_000}`
  await open(page, '/Accounting/Master/AreaListing')
  await tabTo(page, 'Add')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('area_code')
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.keyboard.type('North')

  await tabTo(page, 'Add: State')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('stte_code')
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.keyboard.type('Far North')
  await tabTo(page, 'btnAdd')
  await page.keyboard.press('Enter')
  await expect.poll(() => focused(page)).toBe('area_state')
  await expect.poll(() => page.getByRole('combobox', { name: 'State' }).inputValue()).toBe(`${code} : Far North`)

  // Enter leads through the form to the button that saves.
  for (let step = 0; (await focused(page)) !== 'btnCreate' && step < 20; step++) await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.getByText('Record saved.').waitFor()

  await tabTo(page, 'listingSearch')
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await expect.poll(() => page.getByRole('row', { name: code }).count()).toBe(1)
  await expect.poll(() => page.getByRole('row').count()).toBe(2)
  await tabTo(page, 'Edit')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'UPDATE' }).waitFor()
  await tabTo(page, 'area_name1')
  await page.keyboard.type('South')
  await tabTo(page, 'btnUpdate')
  await page.keyboard.press('Enter')
  await page.getByRole('row', { name: 'South' }).waitFor()

  await tabTo(page, 'Edit')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'DELETE' }).waitFor()
  await tabTo(page, 'btnDelete')
  await page.keyboard.press('Enter')
  await expect.poll(() => page.url()).toMatch(/Area$/)
  expect(faults).toEqual([])
})
