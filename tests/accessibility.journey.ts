import { expect, test } from 'vitest'
import { findBarriers } from './findBarriers.ts'
import { open, signIn, useBrowser, visit } from './openBrowser.ts'

useBrowser()

test.each(['desktop', 'phone'] as const)(
  'nothing bars anybody from a listing, a form, a dialog and an order (%s)',
  async (window) => {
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
  },
)

test('nothing bars anybody from the sign-in', async () => {
  const { page } = await visit('desktop', '/Login/DEMO')
  await page.getByLabel('USERNAME').waitFor()
  expect(await findBarriers(page)).toEqual([])
})
