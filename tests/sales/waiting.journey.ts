/*
 * Follows one invoice that exceeds its debtor's limit through three sign-ins: a salesman saves it,
 * the accounts office approves it on a phone, and a new sales session opens it from its message.
 * The number that the save returns leads the office to the request; the debtor's name leads the
 * salesman back to the invoice.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { callAs } from '../callAs.ts'
import { choose } from '../choose.ts'
import { open, signIn, useBrowser } from '../openBrowser.ts'
import { saveDocument } from './saveDocument.ts'

useBrowser()

/** Opens the bell's message that has this text. */
async function openMessage(page: Page, text: string): Promise<void> {
  await page.getByRole('button', { name: /^Messages/ }).click()
  await page.getByRole('complementary', { name: 'Messages' }).getByRole('button', { name: text }).click()
}

test('the office decides on an order over its limit from the bell, and its salesman finds it there', async () => {
  const admin = await callAs('admin')
  const [debtor, product] = ['Zaitun Waiting Room', 'ZWAIT-1']
  await admin.put('/api/Product/', { prdt_code: product, prdt_name1: 'Stools', prdt_unit: 'PCS', prdt_price: 60.05 })
  // One stool at 60.05 is already above the limit of 50, so the save asks for an Ok and yields a
  // TMP number.
  await admin.put('/api/Debtor/', { dbtr_code: 'ZWAIT', dbtr_name1: debtor, dbtr_term: 1, dbtr_limit: 50 })
  const { page, faults } = await signIn('sales')
  await open(page, '/Inventory/Transaction/TaxInvoice')
  await choose(page, 'Debtor', debtor)
  await page.getByRole('button', { name: 'ORDERS' }).click()
  await choose(page, 'Select Product', product)
  // Ok is pressed in the callback, because `saveDocument` waits for the service's answer right
  // after it.
  const { hd_refno } = await saveDocument(page, 'SAVE', () => page.getByRole('button', { name: 'Ok' }).click())
  expect(hd_refno).toMatch(/^TMP/)

  const office = await signIn('accounts', 'phone')
  await openMessage(office.page, hd_refno)
  const requests = office.page.getByRole('main').getByRole('listitem')
  await requests.getByText(hd_refno).waitFor()
  expect(await requests.count()).toBe(1)
  await office.page.getByRole('button', { name: 'Approve' }).click()
  // The salesman signs in only after this, when the approval has gone through.
  await office.page.getByText('Approved the request!').waitFor()

  const salesman = await signIn('sales')
  await openMessage(salesman.page, debtor)
  await expect.poll(() => salesman.page.url()).toMatch(/TaxInvoice\/\d+\/AR\/INV\/\d+$/)
  await salesman.page.getByRole('button', { name: /IV\d+/ }).waitFor()
  expect([...faults, ...office.faults, ...salesman.faults]).toEqual([])
})
