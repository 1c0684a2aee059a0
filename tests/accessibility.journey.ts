import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { open, signIn, useBrowser, visit } from './openBrowser.ts'

useBrowser()

const axe = await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

/** What an automatic check has to say of the page, each with the first place. */
async function findBarriers(page: Page): Promise<string[]> {
  await page.evaluate(axe)
  return page.evaluate(async () => {
    const { violations } = await (window as unknown as { axe: typeof import('axe-core') }).axe.run()
    return violations.map(({ id, nodes }) => `${id}: ${nodes[0]?.html}`)
  })
}

test.each(['desktop', 'phone'] as const)('nothing bars anybody from a listing, a form, a dialog and an order (%s)', async (window) => {
  const { page } = await signIn('admin', window)
  await open(page, '/Accounting/Master/DebtorListing')
  await page.getByText('Akar Wangi Provision Store').waitFor()
  expect(await findBarriers(page)).toEqual([])

  await open(page, '/Accounting/Master/Debtor')
  await page.getByLabel('Code').first().waitFor()
  expect(await findBarriers(page)).toEqual([])

  await page.getByRole('button', { name: /^Add/ }).first().click()
  await page.getByRole('dialog').waitFor()
  await page.getByRole('dialog').getByLabel('Code').first().waitFor()
  expect(await findBarriers(page)).toEqual([])

  await open(page, '/Inventory/Transaction/SalesOrder')
  await page.getByRole('button', { name: 'ORDERS' }).waitFor()
  expect(await findBarriers(page)).toEqual([])
})

test('nothing bars anybody from the sign-in', async () => {
  const { page } = await visit('desktop', '/Login/DEMO')
  await page.getByLabel('USERNAME').waitFor()
  expect(await findBarriers(page)).toEqual([])
})
